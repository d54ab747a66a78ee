#include "fight/retelling.hpp"

#include "base/layer.hpp"
#include "fight/fight_objects.hpp"
#include "script/base/sc_skill.hpp"
#include "settings/Host/Npc.hpp"

#include <cmath>

namespace kx::test {
namespace {

using namespace egame;
using namespace fight;
using enum PlayerFightAttr;
using platform::Skill, platform::ValuePair;

constexpr double kFullGauge = 10000;
constexpr int kLastRound = 99;

// The formulas

double speedOf(double fly) { return (20 - 80000 / (fly + 5000)) * 1.5; }
double hpPerSecond(double regeneracy) { return regeneracy * 0.1; }
double mpPerSecond(double regeneracy) { return regeneracy * 0.07; }
double caromChance(double carom) { return carom / (carom + 17600) * 0.4 * 1000 + 30; }
double critChance(double crit) { return crit / (crit + 30000) * 0.7 * 1000 + 40; }

double hitChance(double hit, double dodge, Fighter::Rate ofHit, Fighter::Rate ofDodge) {
  const double p = hit / (dodge == 0 ? 1 : dodge);
  const double curve = p < 1     ? 33.33 * p - 33.33
                       : p < 1.2 ? 50 * p - 50
                       : p < 1.3 ? 150 * p - 170
                                 : 200 * p - 235;
  const double states = ofHit.buff + std::max(ofHit.debuff, -600.0) - (std::min(ofDodge.buff, 600.0) + ofDodge.debuff);
  return 950 + std::clamp(curve, -20.0, 45.0) * 10 + std::max(states, -650.0);
}

struct Masteries {
  double pointA = 0, pointB = 0;
  double practiceA = 0, practiceB = 0;
};

double damageOf(Fighter& a, Fighter& b, double power, const Masteries& masteries,
                const std::optional<ValuePair>& resistance) {
  const double def = b.getAttr(Def) == 0 ? 1 : b.getAttr(Def);
  double damage = std::max((a.getAttr(Attk) - def) * 0.5, 50.0);
  if (resistance && resistance->ratio) power = power * (1000 - *resistance->ratio) / 1000;
  if (resistance && resistance->value) power -= *resistance->value;
  if (power > 0) {
    const double practice = std::clamp(masteries.practiceA - masteries.practiceB, -500.0, 500.0);
    damage += std::max((power + masteries.pointA - masteries.pointB) * (1 + practice / 1000), 0.0);
  }
  if (masteries.pointA == 999999 || masteries.pointB == 999999) damage = 0;
  const double chance = static_cast<double>(Layer::current().random().between(95, 105));
  damage = std::min(damage, 3 * a.getBaseAttr(Attk));

  double shield = 0;  // a full MP bar keeps off three tenths
  if (b.getAttr(Mp) != 0) {
    const double q = std::min(b.getAttr(Mp) / b.getAttr(MaxMp), 1.0);
    shield = q > 0.8 ? 0.6 * q - 0.3 : q > 0.5 ? 0.3 * q - 0.06 : 0.1 * q + 0.04;
  }
  return damage * chance / 100 * (1 - shield);
}

double lead(double a, double b, double whole) { return std::clamp((a - b) / whole, -0.5, 0.5); }

// The battle

struct Side {
  ObjInfo& info;
  std::unique_ptr<Fighter> fighter{};
  Fighter* operator->() const { return fighter.get(); }
};

enum class End { No, Revived, Over };

/// A list that has been begun stands in the report.
SkillRecords& begun(std::optional<SkillRecords>& list) { return list ? *list : list.emplace(); }
void dropEmpty(std::optional<SkillRecords>& list) {
  if (list && list->empty()) list.reset();
}

class Retelling {
 public:
  Retelling(ObjInfo& infoA, FightInfo fightInfoA, ObjInfo& infoB, FightInfo fightInfoB) : mA{infoA}, mB{infoB} {
    setUp(mA, fightInfoA, ObjType::Attker);
    setUp(mB, fightInfoB, ObjType::Defer);
    mA->face(*mB.fighter);
    mB->face(*mA.fighter);
    for (const auto& [side, other] : {std::pair(&mA, &mB), std::pair(&mB, &mA)}) {
      side->info.maxHp = (*side)->getAttr(MaxHp);
      side->info.maxMp = (*side)->getAttr(MaxMp);
      const auto sect = other->info.class_;
      if (sect && (*side)->getAcupointBuff(BufferPlasterType::ExMenpai, *sect)) side->info.buffSign = true;
    }
  }

  Retold tell() {
    while (passRound()) {}
    const Side& winner = mTold.isWin ? mA : mB;
    const auto left = [&](PlayerFightAttr attr, std::optional<double> max, std::optional<double> rate) {
      return *max == 0 ? 0 : std::ceil(winner->getAttr(attr) / *max * 10000) / 10000 * rate.value_or(1);
    };
    mTold.rateHp = left(Hp, winner.info.maxHp, winner.info.rateHp);
    mTold.rateMp = left(Mp, winner.info.maxMp, winner.info.rateMp);
    for (ObjInfo* info : {&mA.info, &mB.info}) info->fight = info->rateHp = info->rateMp = {};
    return std::move(mTold);
  }

 private:
  // Who fights

  void setUp(Side& side, const FightInfo& fightInfo, ObjType idx) {
    const auto* player = std::get_if<const PlayerFightInfo*>(&fightInfo);
    platform::FighterRecord record = player != nullptr ? ofPlayer(side.info, **player)
                                                       : ofNpc(side.info, settings::Npc[std::get<int>(fightInfo)]);
    record.attrs[code(Hp)] = std::ceil(record.attrs[code(Hp)] * side.info.rateHp.value_or(1));
    record.attrs[code(Mp)] = std::ceil(record.attrs[code(Mp)] * side.info.rateMp.value_or(1));
    for (const auto& kongfu : record.kongfuUse)
      for (const int needed : kongfu->activeId)
        if (std::ranges::none_of(record.kongfuUse, [&](const auto& other) { return other->typeId == needed; }))
          kongfu->isActive = false;
    side.fighter = fightObjects().newFighter(std::move(record), idx);
  }

  static platform::FighterRecord ofPlayer(ObjInfo& info, const PlayerFightInfo& player) {
    platform::FighterRecord record{.practice = player.practice,
                                   .acupointBuff = common_fun::getMeridianBuffs(player.factionLv, player.meridianInfo),
                                   .buffList = player.buffList,
                                   .class_ = player.class_};
    for (const auto& [attr, value] : player.attrs) record.attrs[code(attr)] = value;
    const platform::FightObjects::Wielder wielder{record.acupointBuff, player.weaponType};
    for (const auto& [slot, learned] : player.kongfuUse) {
      auto kongfu = fightObjects().newKongfu(learned, &wielder);
      if (kongfu == nullptr) continue;
      KongfuInfo& shown = info.kongfuList[slot] = {.typeId = learned.typeId, .lv = learned.lv,
                                                   .skillLv = learned.skillLv, .damage = kongfu->damage,
                                                   .breakTimes = learned.breakTimes, .powerLv = learned.powerLv,
                                                   .isBuffUp = kongfu->isBuffUp};
      if (!learned.breakSlots.empty()) shown.breakSlots = learned.breakSlots;
      record.kongfuUse.push_back(std::move(kongfu));
    }
    return record;
  }

  static platform::FighterRecord ofNpc(ObjInfo& info, const settings::NpcRow& npc) {
    platform::FighterRecord record{.practice = npc.practice, .acupointBuff = {}, .buffList = {}, .class_ = {}};
    for (const auto& [attr, value] : npc.attrs) record.attrs[code(attr)] = value;
    for (std::size_t at = 0; at < npc.kongfu.size(); ++at) {
      const auto& [typeId, lv, skillLv] = npc.kongfu[at];
      auto kongfu = fightObjects().newKongfu(
          {.typeId = typeId, .lv = lv, .skillLv = skillLv}, nullptr);
      if (kongfu == nullptr) continue;
      info.kongfuList[static_cast<int>(at) + 1] = {.typeId = typeId, .lv = lv, .skillLv = skillLv,
                                                   .damage = kongfu->damage};
      record.kongfuUse.push_back(std::move(kongfu));
    }
    return record;
  }

  // Rounds

  bool passRound() {
    ++mRound;
    SkillRecords risen;  // it is told with the round before
    const End end = isEnd(risen);
    if (!risen.empty() && !mTold.rounds.empty())
      for (const SkillEffectRecord& record : risen) begun(mTold.rounds.back().clearSkill).push_back(record);
    if (end == End::Over) return false;

    RoundReport report;
    const bool acts = gather(report.ready);
    mReady = report.ready;
    Side& actor = report.ready.idx == ObjType::Defer ? mB : mA;
    Side& other = &actor == &mA ? mB : mA;
    bool goesOn;
    if (acts) {
      actor->setAttr(AttkValue, 0);
      goesOn = fire(report, actor, other);
    } else {
      goesOn = doContinueSkill(actor, other, report.continueSkill.emplace());
      clearSkill(actor, other, report.clearSkill.emplace());
    }
    mTold.rounds.push_back(std::move(report));
    return goesOn;
  }

  bool gather(ReadyEvent& ready) {
    struct Gauge {
      Side& side;
      double remaining = 0, speed = 0;
      std::optional<SkillRecords> effects{};
      bool isPaused() const { return speed == 0; }
      double time() const { return remaining / speed; }
    };
    const bool isBFirst = mReady.idx == ObjType::Attker;
    Gauge first{isBFirst ? mB : mA}, second{isBFirst ? mA : mB};
    ready.time = mTime;
    for (Gauge* gauge : {&first, &second}) {
      Side& side = gauge->side;
      gauge->remaining = kFullGauge - side->getAttr(AttkValue);
      if (gauge->remaining <= 0) {
        ready.idx = side->getIdx();
        return true;
      }
      SkillRecords records;
      const ValuePair change = side->getSpeedInfo(records);
      gauge->speed = speedOf(side->getAttr(Fly));
      if (change.ratio || change.value) {
        gauge->speed = gauge->speed * (1000 + change.ratio.value_or(0)) / 1000 + change.value.value_or(0);
        gauge->speed = std::max(gauge->speed, 0.0);
        gauge->effects = records;
      }
    }

    ready.objs.emplace();
    const auto stateOf = [&](const Gauge& gauge) -> GatherState& {
      GatherState& state = (*ready.objs)[code(gauge.side->getIdx()) - 1];
      state.speed = gauge.speed;
      state.effectSkill = gauge.effects;
      return state;
    };
    if (first.isPaused() && second.isPaused()) {
      stateOf(first), stateOf(second);
      ready.idx = mReady.idx;
      return false;
    }
    const bool isFirst = second.isPaused() || (!first.isPaused() && first.time() <= second.time());
    const Gauge& actor = isFirst ? first : second;
    const double time = actor.time();
    ready.time = mTime += time;
    ready.idx = actor.side->getIdx();

    bool isOneFull = false;
    for (const Gauge* gauge : {&first, &second}) {
      Side& side = gauge->side;
      GatherState& state = stateOf(*gauge);
      double value = side->getAttr(AttkValue) + std::ceil(time * gauge->speed);
      if (value >= kFullGauge && std::exchange(isOneFull, true)) value = kFullGauge - 1;
      side->setAttr(AttkValue, value);
      state.value = value;
      state.hpSpeed = hpPerSecond(side->getAttr(HpRegeneracy)) / 1000;
      side->changeAttr(Hp, std::floor(time * *state.hpSpeed));
      state.hp = side->getAttr(Hp);
      state.mpSpeed = mpPerSecond(side->getAttr(MpRegeneracy)) / 1000;
      side->changeAttr(Mp, std::floor(time * *state.mpSpeed));
      state.mp = side->getAttr(Mp);
    }
    return true;
  }

  // An action

  bool fire(RoundReport& report, Side& actor, Side& other) {
    for (const auto& [self, enemy] : {std::pair(&actor, &other), std::pair(&other, &actor)})
      for (const auto& [skillId, lv] : (*self)->getBufferSkill())
        doSkill(skillId, lv, *self, *enemy, {.isBuff = true}, begun(report.beforeSkill));
    dropEmpty(report.beforeSkill);

    if (!doContinueSkill(actor, other, report.continueSkill.emplace())) return false;
    dropEmpty(report.continueSkill);

    ActionReport& action = report.action.emplace();
    FightKongfu* kongfu = actor->getKongfu();
    if (kongfu != nullptr) {
      if (const Skill* seal = sealOf(actor, *kongfu)) {
        SkillRecords& once = action.attk.emplace_back().onceSkill.emplace();
        once.push_back({.idx = actor->getIdx(), .id = seal->id, .typeId = seal->row().id});
        kongfu = nullptr;
      } else if (kongfu->mp > actor->getAttr(Mp)) {
        kongfu = nullptr;
      } else {
        actor->changeAttr(Mp, -kongfu->mp);
        action.mp = -kongfu->mp;
        action.kongfuId = kongfu->typeId;
        AttackEntry& entry = action.attk.emplace_back();
        if (!doUseMp(actor, kongfu->mp, entry.onceSkill.emplace())) {
          entry.beforeDie = true;
          return false;
        }
      }
    }
    if (kongfu != nullptr) {
      kongfu->isDoAction();
      action.actionId = kongfu->actionId;
    }
    const bool isStrike = kongfu == nullptr || kongfu->attrType <= KongfuAttrType::Qimen;
    if (!(isStrike ? strike(report, actor, other, kongfu) : cast(action.attk.front(), actor, other, *kongfu)))
      return false;
    actor->clearOnceSkill(false);
    other->clearOnceSkill(false);

    clearSkill(actor, other, report.clearSkill.emplace());
    dropEmpty(report.clearSkill);
    return true;
  }

  static const Skill* sealOf(Side& actor, const FightKongfu& kongfu) {
    if (const Skill* seal = actor->getForbidInfo(BufferKongfuType::All)) return seal;
    if (kongfu.attrType <= KongfuAttrType::Qimen)
      if (const Skill* seal = actor->getForbidInfo(BufferKongfuType::Body)) return seal;
    return actor->getForbidInfo(BufferKongfuType(code(kongfu.attrType)));
  }

  bool strike(RoundReport& report, Side& actor, Side& other, const FightKongfu* kongfu) {
    ActionReport& action = *report.action;
    const auto [goesOn, hasHit] = attk(actor, other, kongfu, action.attk, false);
    if (!goesOn) return false;
    if (!hasHit) return true;
    Skill* counter = other->getAttkBackInfo();
    if (counter == nullptr || !counter->of->script->attkBack(*counter)) return true;
    report.attkBack = {.idx = other->getIdx(), .typeId = counter->row().id, .kongfuId = action.kongfuId,
                       .actionId = action.actionId, .attk = {}};
    return attk(other, actor, kongfu, report.attkBack->attk, true).first;
  }

  bool cast(AttackEntry& entry, Side& actor, Side& other, const FightKongfu& kongfu) {
    for (const auto& skills : {kongfu.beforeSkills, kongfu.doingSkills})
      if (!doSkillTable(skills, kongfu.lv, actor, other, begun(entry.onceSkill))) return false;
    dropEmpty(entry.onceSkill);
    if (!doSkillTable(kongfu.continueSkills, kongfu.lv, actor, other, begun(entry.doSkill))) return false;
    dropEmpty(entry.doSkill);
    return true;
  }

  // A strike: whether the battle goes on, and whether the first hit landed

  std::pair<bool, bool> attk(Side& a, Side& b, const FightKongfu* kongfu, AttackEntries& entries, bool isAttkBack) {
    const int lv = kongfu == nullptr ? 0 : kongfu->lv;
    for (const bool isCombo : {false, true}) {
      if (isCombo || entries.empty()) entries.emplace_back();
      AttackEntry& entry = entries.back();
      SkillRecords& once = begun(entry.onceSkill);
      SkillRecords& lasting = begun(entry.doSkill);
      const auto finish = [&] {
        dropEmpty(entry.onceSkill);
        dropEmpty(entry.doSkill);
        a->clearOnceSkill(true);
        b->clearOnceSkill(true);
      };

      if (kongfu != nullptr && !doSkillTable(kongfu->beforeSkills, lv, a, b, once)) return {false, true};
      if (!isCombo && !isAttkBack) {
        Fighter::Rate hit = a->getStateRate(SkillRateType::Hit, b->getClass(), once);
        if (kongfu != nullptr) hit.buff += a->getBaseRate(SkillRateType::Hit, *kongfu);
        const Fighter::Rate dodge = b->getStateRate(SkillRateType::Dodge, a->getClass(), once);
        if (!roll(hitChance(a->getAttr(Hit), b->getAttr(Dodge), hit, dodge))) {
          entry.sign.add(FightValType::Dodge);
          finish();
          return {true, false};
        }
      }

      Masteries masteries;
      double power = 0;
      if (kongfu != nullptr) {
        masteries = masteriesOf(*a.fighter, *b.fighter, kongfu->attrType);
        power = kongfu->damage + (kongfu->actionId ? kongfu->actionDamage : 0);
        if (!doSkillTable(kongfu->doingSkills, lv, a, b, once)) return {false, true};
      }
      double crit = critChance(a->getAttr(Crit));
      if (kongfu != nullptr) crit += a->getBaseRate(SkillRateType::Crit, *kongfu);
      const bool isCrit = roll(crit + a->getStateRate(SkillRateType::Crit, b->getClass(), once).sum());

      std::optional<ValuePair> resistance;
      if (kongfu != nullptr) {
        const ValuePair change = a->getWeiliInfo(once);
        power = std::max(power * change.ratio.value_or(1) + change.value.value_or(0), 0.0);
        resistance = b->getAcupointBuff(BufferPlasterType::KongfuDef, code(kongfu->attrType));
      }
      double damage = std::ceil(damageOf(*a.fighter, *b.fighter, power, masteries, resistance));
      if (isCombo) {
        const double more = lead(a->getAttr(Carom), b->getAttr(Carom), 30000);
        damage *= 0.7 + more;
        entry.sign.add(FightValType::Carom);
        if (more > 0) entry.sign.add(FightValType::CaromBomb);
      }
      if (isCrit) {
        const double more = lead(a->getAttr(Crit), b->getAttr(Crit), 45000);
        damage *= 1.5 + more;
        entry.sign.add(FightValType::Crit);
        if (more > 0) entry.sign.add(FightValType::CritBomb);
      }
      const double ofA = damageBefore(a, DamageAttkType::Attk, damage, once);
      const double ofB = damageBefore(b, DamageAttkType::Def, damage, once);
      const double acupoints = acupointRatio(a, BufferPlasterType::ExMenpai, b->getClass(), PlasterMenpaiAttr::Damage) -
                               acupointRatio(b, BufferPlasterType::ExMenpai, a->getClass(), PlasterMenpaiAttr::Dadef) +
                               acupointRatio(a, BufferPlasterType::Damage, code(PlasterDamage::Attk)) -
                               acupointRatio(b, BufferPlasterType::Damage, code(PlasterDamage::Def));
      damage = std::max(std::ceil(damage * ofA * ofB * (1000 + acupoints) / 1000), 0.0);  // no hit heals
      entry.damage = -damage;
      b->changeAttr(Hp, -damage);

      const End end = isEnd(once);
      if (end == End::Over) return {false, true};
      if (!damageAfter(a, DamageAttkType::Attk, damage, entry)) return {false, true};
      if (!damageAfter(b, DamageAttkType::Def, damage, entry)) return {false, true};
      if (kongfu != nullptr && !doSkillTable(kongfu->continueSkills, lv, a, b, lasting)) return {false, true};
      if (!doSkillTable(b->takeTouchSkill(), lv, b, a, lasting)) return {false, true};
      if (!doSkillTable(a->takeTouchSkill(), lv, a, b, lasting)) return {false, true};

      bool goesOn = false;
      if (!isCombo && end != End::Revived) {
        double chance = caromChance(a->getAttr(Carom));
        if (kongfu != nullptr) chance += a->getBaseRate(SkillRateType::Carom, *kongfu);
        goesOn = a->getCaromResult(chance + a->getStateRate(SkillRateType::Carom, b->getClass(), once).sum());
      }
      finish();
      if (!goesOn) break;
    }
    return {true, true};
  }

  static Masteries masteriesOf(const Fighter& a, const Fighter& b, KongfuAttrType kind) {
    const std::map<KongfuAttrType, PlayerFightAttr> attrs = {{KongfuAttrType::Hand, Hand},
                                                             {KongfuAttrType::Sword, Sword},
                                                             {KongfuAttrType::Knife, Knife},
                                                             {KongfuAttrType::Qimen, Qimen}};
    const PlayerFightAttr attr = attrs.at(kind);
    return {a.getAttr(attr), b.getAttr(attr), a.getPracticeLv(kind), b.getPracticeLv(kind)};
  }

  static double acupointRatio(Side& side, BufferPlasterType kind, std::optional<int> key,
                              std::optional<PlasterMenpaiAttr> what = {}) {
    if (!key) return 0;
    const auto found = what ? side->getAcupointBuff(kind, *key, code(*what)) : side->getAcupointBuff(kind, *key);
    return found ? found->ratio.value_or(0) : 0;
  }

  static double damageBefore(Side& side, DamageAttkType role, double damage, SkillRecords& records) {
    double factor = 1;
    for (Skill* skill : side->getDamageInfo(DamageType::Before, role)) {
      const double v = skill->of->script->beforeDamage(*skill, *skill->holder, *skill->opponent, damage, records);
      factor = factor * (1000 + v) / 1000;
    }
    return factor;
  }

  bool damageAfter(Side& side, DamageAttkType role, double damage, AttackEntry& entry) {
    sc_skill::ChainedRecords chained;
    End end = End::No;
    for (Skill* skill : side->getDamageInfo(DamageType::After, role)) {
      if (!skill->isRunning) continue;
      skill->of->script->afterDamage(*skill, *skill->holder, *skill->opponent, damage, *entry.onceSkill, chained);
      end = isEnd(*entry.onceSkill);
      if (end != End::No) break;
    }
    entry.onceSkill->insert(entry.onceSkill->end(), chained.once.begin(), chained.once.end());
    entry.doSkill->insert(entry.doSkill->end(), chained.lasting.begin(), chained.lasting.end());
    return end != End::Over;
  }

  // Skills

  /// What is certain needs no draw.
  static bool roll(double chance) {
    return chance >= 1000 || static_cast<double>(Layer::current().random().between(1, 1000)) <= chance;
  }

  static void doSkill(int id, int lv, Side& self, Side& other, Fighter::Start how, SkillRecords& records) {
    if (roll(settings::Skill[id].rate)) self->startSkill(sc_skill::leveled(id, lv), *other.fighter, how, records);
  }

  /// This and the following tell whether the battle goes on.
  bool doSkillTable(std::span<const int> ids, int lv, Side& self, Side& other, SkillRecords& records) {
    for (const int id : ids) {
      doSkill(id, lv, self, other, {}, records);
      if (isEnd(records) == End::Over) return false;
    }
    return true;
  }

  bool doContinueSkill(Side& actor, Side& other, SkillRecords& records) {
    for (Side* side : {&other, &actor})
      for (Skill* skill : (*side)->getBufferList()) {
        if (sc_skill::isDue(*skill)) skill->of->script->execute(*skill, *skill->holder, *skill->opponent, records);
        if (isEnd(records) == End::Over) return false;
      }
    return true;
  }

  bool doUseMp(Side& actor, double mp, SkillRecords& records) {
    for (Skill* skill : actor->getUseMpInfo()) {
      skill->of->script->afterUseMp(*skill, *skill->holder, *skill->opponent, mp, records);
      const End end = isEnd(records);
      if (end != End::No) return end == End::Revived;
    }
    return true;
  }

  static void clearSkill(Side& actor, Side& other, SkillRecords& records) {
    actor->clearContinueSkill(records);
    other->clearContinueSkill(records);
  }

  // The end

  End isEnd(SkillRecords& records) {
    for (Side* side : {&mA, &mB}) {
      if ((*side)->getAttr(Hp) > 0) continue;
      Skill* revival = (*side)->getDieInfo();
      const auto risen = revival == nullptr ? std::nullopt : revival->of->script->afterDie(
                                                                 *revival, *revival->holder, *revival->opponent);
      if (!risen) {
        mTold.isWin = side == &mB;
        return End::Over;
      }
      records.push_back(*risen);
      if (side->info.type == FightObjType::Plr)
        Layer::current().services().playerEvents->insertPlr(
            side->info.id.value_or(0),
            record({{"UpdateTitleInfo", record({{"titleType", code(TitleType::Revive)}, {"val", 1}})}}));
      if (mRound <= kLastRound) return End::Revived;
      break;
    }
    if (mRound <= kLastRound) return End::No;

    mTold.isWin = false;  // nobody waits an opponent out
    if (mA.info.type == FightObjType::Plr && mB.info.type == FightObjType::Plr) {
      const double ofA = mA->getAttr(Hp) / mA->getAttr(MaxHp), ofB = mB->getAttr(Hp) / mB->getAttr(MaxHp);
      mTold.isWin = ofA == ofB ? mA.info.fight > mB.info.fight : ofA > ofB;
    }
    return End::Over;
  }

  Side mA, mB;
  ReadyEvent mReady;  // of the last round
  double mTime = 0;   // milliseconds
  int mRound = 0;
  Retold mTold;
};

}  // namespace

Retold retell(ObjInfo& a, FightInfo fightInfoA, ObjInfo& b, FightInfo fightInfoB) {
  return Retelling(a, fightInfoA, b, fightInfoB).tell();
}

}  // namespace kx::test
