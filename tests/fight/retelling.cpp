/*
 * Plays a battle between two fighters round by round and collects a report of each round. One
 * object holds both fighters, the clock and the round counter. Its loop fills the gauges until a
 * side may act, lets that side cast or strike, and then ends the turn unless it was a cast. Steps
 * that can kill are followed by an end check, whose result travels back as a bool and stops the
 * outer steps. Random numbers are drawn in a fixed order, so moving a roll or a check can change
 * all later ones.
 */
#include "fight/retelling.hpp"

#include "fight/retold_fighter.hpp"

namespace kx::retelling {
namespace {

constexpr int kLastRound = 99;

// The formulas

double speedOf(double fly) { return (20 - 80000 / (fly + 5000)) * 1.5; }
// Chances are per mille. A carom of 17600 gives 0.5 * 400 + 30 = 230, and the result stays below
// 430 however high the attribute is.
double caromChance(double carom) { return carom / (carom + 17600) * 0.4 * 1000 + 30; }
double critChance(double crit) { return crit / (crit + 30000) * 0.7 * 1000 + 40; }

// Per mille. The pieces of the curve meet at their borders: a ratio of 1.2 gives 10 from both
// sides, and 1.3 gives 25. The lower limits of -20 for the curve and -650 for the states keep the
// result at 100 or more.
double hitChance(double hit, double dodge, RetoldFighter::Chance ofHit, RetoldFighter::Chance ofDodge) {
  const double p = hit / (dodge == 0 ? 1 : dodge);
  const double curve = p < 1     ? 33.33 * p - 33.33
                       : p < 1.2 ? 50 * p - 50
                       : p < 1.3 ? 150 * p - 170
                                 : 200 * p - 235;
  // Lowered parts are zero or negative. A lowered hit and a raised dodge count up to 600 each,
  // while a raised hit and a lowered dodge count in full.
  const double states =
      ofHit.raised + std::max(ofHit.lowered, -600.0) - (std::min(ofDodge.raised, 600.0) + ofDodge.lowered);
  return 950 + std::clamp(curve, -20.0, 45.0) * 10 + std::max(states, -650.0);
}

/// The masteries of both sides in the kind of kung fu, read before the skills of the hit start.
struct Masteries {
  double pointA = 0, pointB = 0;
  double practiceA = 0, practiceB = 0;
};

double damageOf(const RetoldFighter& a, const RetoldFighter& b, double power, const Masteries& masteries,
                const std::optional<ValuePair>& resistance) {
  const double def = b.get(Def) == 0 ? 1 : b.get(Def);
  double damage = std::max((a.get(Attk) - def) * 0.5, 50.0);
  if (resistance) power = power * (1000 - *resistance->ratio) / 1000 - *resistance->value;
  if (power > 0) {
    const double practice = std::clamp(masteries.practiceA - masteries.practiceB, -500.0, 500.0);
    damage += std::max((power + masteries.pointA - masteries.pointB) * (1 + practice / 1000), 0.0);
  }
  if (masteries.pointA == 999999 || masteries.pointB == 999999) damage = 0;
  // Drawn even if the damage is already 0, so the sequence of random numbers doesn't depend on it.
  const double percent = static_cast<double>(Layer::current().random().between(95, 105));
  damage = std::min(damage, 3 * a.base(Attk));

  double shield = 0;  // full MP reduce the damage by three tenths
  if (b.get(Mp) != 0) {
    // The pieces meet: 0.18 at q = 0.8 and 0.09 at q = 0.5. Even MP close to zero still give about
    // 0.04.
    const double q = std::min(b.get(Mp) / b.get(MaxMp), 1.0);
    shield = q > 0.8 ? 0.6 * q - 0.3 : q > 0.5 ? 0.3 * q - 0.06 : 0.1 * q + 0.04;
  }
  return damage * percent / 100 * (1 - shield);
}

/// The bonus for the greater attribute on a combo or a critical hit.
double lead(const RetoldFighter& a, const RetoldFighter& b, PlayerFightAttr attr, double whole) {
  return std::clamp((a.get(attr) - b.get(attr)) / whole, -0.5, 0.5);
}

// The battle

enum class End { No, Revived, Over };

/// Adds an empty list to the report.
SkillRecords& begun(std::optional<SkillRecords>& list) { return list ? *list : list.emplace(); }
// Lists are created in advance so that functions can append through a reference. This removes the
// unused ones, after which such a reference must not be used any more.
void dropEmpty(std::optional<SkillRecords>& list) {
  if (list && list->empty()) list.reset();
}

// Runs one battle and is used up by it, since `tell` moves the report out. The fighters point to
// each other, so the object must stay where it was built.
class Retelling {
 public:
  Retelling(ObjInfo& infoA, const FightInfo& fightInfoA, ObjInfo& infoB, const FightInfo& fightInfoB)
      : mA(ObjType::Attker, infoA, fightInfoA), mB(ObjType::Defer, infoB, fightInfoB) {
    mA.enemy = &mB;
    mB.enemy = &mA;
    for (RetoldFighter* side : {&mA, &mB})
      if (const auto sect = side->enemy->info.class_; sect && side->acupoints(BufferPlasterType::ExMenpai, *sect))
        side->info.buffSign = true;
  }

  Retold tell() {
    while (passRound()) {}
    const RetoldFighter& winner = mTold.isWin ? mA : mB;
    // `max` already includes the rate the fighter came with, so the share is multiplied by it
    // again: 2500 of 5000 HP after a start at 0.5 is 0.25. The share is rounded up to four
    // decimals before that.
    const auto left = [&](PlayerFightAttr attr, double max, std::optional<double> rate) {
      return max == 0 ? 0 : std::ceil(winner.get(attr) / max * 10000) / 10000 * rate.value_or(1);
    };
    mTold.rateHp = left(Hp, *winner.info.maxHp, winner.info.rateHp);
    mTold.rateMp = left(Mp, *winner.info.maxMp, winner.info.rateMp);
    for (RetoldFighter* side : {&mA, &mB}) side->info.fight = side->info.rateHp = side->info.rateMp = {};
    return std::move(mTold);
  }

 private:
  // Rounds. These functions return whether the battle continues.

  bool passRound() {
    ++mRound;
    SkillRecords risen;  // reported in the previous round
    // The counter must have risen before this check, which also ends the battle when time runs
    // out. Records of a revival before the first round have no report to go to and are dropped.
    const End end = isEnd(risen);
    if (!risen.empty() && !mTold.rounds.empty())
      for (const SkillEffectRecord& record : risen) begun(mTold.rounds.back().clearSkill).push_back(record);
    if (end == End::Over) return false;

    RoundReport& report = mTold.rounds.emplace_back();
    const bool acts = gather(report.ready);
    mLast = report.ready.idx;
    RetoldFighter& actor = mLast == ObjType::Defer ? mB : mA;
    if (acts) {
      actor.gauge = 0;
      return fire(report, actor, *actor.enemy);
    }
    // Neither side can gather, so only a turn passes, which lets the skills that hold them back
    // run out. Unlike in `fire`, empty lists stay in the report.
    const bool goesOn = doLastingSkills(actor, begun(report.continueSkill));
    endTurn(actor, begun(report.clearSkill));
    mIsTurnOver = true;
    return goesOn;
  }

  /// Fills both gauges until one is full. False if neither side can gather. The last actor comes second.
  bool gather(ReadyEvent& ready) {
    RetoldFighter& first = mLast == ObjType::Attker ? mB : mA;
    std::array<GatherState, 2> states;
    std::map<RetoldFighter*, double> times;
    ready.time = mTime;
    for (RetoldFighter* side : {&first, first.enemy}) {
      // A gauge can still be full after a cast or after a skill that raised it. No time passes
      // then. If both are full, the side that didn't act last goes ahead.
      if (side->gauge >= kFullGauge) {
        ready.idx = side->idx;
        return true;
      }
      GatherState& state = states[code(side->idx) - 1];
      state.speed = speedOf(side->get(Fly));
      SkillRecords records;
      if (const auto change = side->speedChange(records)) {
        state.speed = std::max(state.speed * (1000 + *change->ratio) / 1000 + *change->value, 0.0);
        state.effectSkill = records;
      }
      times[side] = state.speed == 0 ? INFINITY : (kFullGauge - side->gauge) / state.speed;
    }
    const RetoldFighter& actor = times[&first] <= times[first.enemy] ? first : *first.enemy;
    const double time = std::min(times[&first], times[first.enemy]);
    const bool acts = time != INFINITY;
    ready.idx = acts ? actor.idx : mLast;
    if (acts) ready.time = mTime += time;

    bool isOneFull = false;
    for (RetoldFighter* side : {&first, first.enemy}) {
      if (!acts) break;
      GatherState& state = states[code(side->idx) - 1];
      // Rounding up covers the small error of the division above, so that the actor's gauge does
      // reach 10000.
      side->gauge += std::ceil(time * state.speed);
      // `exchange` remembers the first full gauge. A second one stops at 9999, so that one gather
      // doesn't fill both.
      if (side->gauge >= kFullGauge && std::exchange(isOneFull, true)) side->gauge = kFullGauge - 1;
      state.value = side->gauge;
      state.hpSpeed = side->get(HpRegeneracy) * 0.1 / 1000;
      side->change(Hp, std::floor(time * *state.hpSpeed));
      state.hp = side->get(Hp);
      state.mpSpeed = side->get(MpRegeneracy) * 0.07 / 1000;
      side->change(Mp, std::floor(time * *state.mpSpeed));
      state.mp = side->get(Mp);
    }
    ready.objs = states;
    return acts;
  }

  bool fire(RoundReport& report, RetoldFighter& actor, RetoldFighter& other) {
    for (RetoldFighter* side : {&actor, &other}) side->offerSkillsOfBuffs(begun(report.beforeSkill));
    dropEmpty(report.beforeSkill);
    if (!doLastingSkills(actor, begun(report.continueSkill))) return false;
    dropEmpty(report.continueSkill);

    ActionReport& action = report.action.emplace();
    // This entry is made before the hit, so that a seal and the skills of the payment are reported
    // in it. `attack` then continues in the same one.
    SkillRecords& once = begun(action.attk.emplace_back().onceSkill);
    Art* art = actor.nextArt();
    // A sealed kung fu is replaced by a blow with bare hands, which costs no MP. `nextArt` has
    // still moved past it.
    if (const Running* seal = art == nullptr ? nullptr : actor.sealOf(*art)) {
      once.push_back(actor.recordOf(*seal));
      art = nullptr;
    }
    if (art != nullptr) {
      actor.change(Mp, -art->mp);
      action.mp = -art->mp;
      action.kongfuId = art->row->id;
      if (!pay(actor, art->mp, once)) {
        action.attk.front().beforeDie = true;
        return false;
      }
      // Goes from the last learned move back to the first and then starts again: with three moves
      // the indices are 2, 1, 0, 2.
      if (!art->moves.empty()) action.actionId = art->moves[art->moves.size() - 1 - art->uses++ % art->moves.size()];
    }
    const bool isCast = art != nullptr && !art->strikes();
    if (!(isCast ? cast(action.attk.front(), actor, *art) : strike(report, actor, other, art))) return false;
    actor.endOneOffs(false);
    other.endOneOffs(false);
    if (isCast)
      actor.endCast();
    else
      endTurn(actor, begun(report.clearSkill));
    mIsTurnOver = !isCast;
    dropEmpty(report.clearSkill);
    return true;
  }

  /// Lasting effects run once per turn, regardless of casts.
  bool doLastingSkills(RetoldFighter& actor, SkillRecords& records) {
    if (!mIsTurnOver) return true;
    // The enemy's skills run first. The pointers were collected before the loop, so a skill that
    // an earlier one has ended must be skipped, as must one started in this turn.
    for (RetoldFighter* side : {actor.enemy, &actor})
      for (Running* skill : side->lasting()) {
        if (!skill->isOver && !skill->isNew && skill->row->type == SkillType::ContinuePerRound)
          side->work(*skill, records);
        if (isEnd(records) == End::Over) return false;
      }
    return true;
  }

  void endTurn(RetoldFighter& actor, SkillRecords& records) {
    actor.endTurn(records);
    actor.enemy->endTurn(records);
  }

  bool pay(RetoldFighter& actor, double mp, SkillRecords& records) {
    for (const Running* skill : actor.running({18})) {
      actor.afterPayment(*skill, mp, records);
      if (const End end = isEnd(records); end != End::No) return end == End::Revived;
    }
    return true;
  }

  bool cast(AttackEntry& entry, RetoldFighter& actor, const Art& art) {
    for (const auto& skills : {art.beforeHit, art.onHit})
      if (!offer(skills, art.lv, actor, begun(entry.onceSkill))) return false;
    dropEmpty(entry.onceSkill);
    if (!offer(art.lasting, art.lv, actor, begun(entry.doSkill))) return false;
    dropEmpty(entry.doSkill);
    return true;
  }

  bool offer(const std::vector<int>& skills, int lv, RetoldFighter& user, SkillRecords& records) {
    for (const int id : skills) {
      user.offer(id, lv, records);
      if (isEnd(records) == End::Over) return false;
    }
    return true;
  }

  bool strike(RoundReport& report, RetoldFighter& actor, RetoldFighter& other, const Art* art) {
    ActionReport& action = *report.action;
    const double moveDamage = action.actionId ? settings::Action[*action.actionId].damage : 0;
    bool hasHit = true;
    if (!attack(actor, other, art, moveDamage, action.attk, &hasHit)) return false;
    const Running* counter = hasHit ? other.counterattack() : nullptr;
    if (counter == nullptr) return true;
    // The enemy answers with the actor's kung fu and move, at the actor's level, but with its own
    // attributes and running skills.
    report.attkBack = {.idx = other.idx, .typeId = counter->row->id, .kongfuId = action.kongfuId,
                       .actionId = action.actionId, .attk = {}};
    return attack(other, actor, art, moveDamage, report.attkBack->attk, nullptr);
  }

  /// A hit, and possibly a second one. The first can miss, unless it is a counter-attack.
  bool attack(RetoldFighter& a, RetoldFighter& b, const Art* art, double moveDamage, AttackEntries& entries,
              bool* hasHit) {
    // Its level is 0 and its lists are empty, so it offers no skills of its own. Its row is null,
    // so code that needs the row must test `art` first.
    static const Art kBareHands{};
    const Art& used = art == nullptr ? kBareHands : *art;
    const auto bonus = [&](BufferAddType what) { return art == nullptr ? 0 : a.buffsOf(art->row->attrType, what); };
    for (const bool isCombo : {false, true}) {
      // The first hit continues the entry from `fire`. A counter-attack begins with an empty list,
      // and a combo gets an entry of its own.
      if (isCombo || entries.empty()) entries.emplace_back();
      AttackEntry& entry = entries.back();
      SkillRecords& once = begun(entry.onceSkill);
      SkillRecords& lasting = begun(entry.doSkill);
      // Runs on each way out that lets the battle continue. It must come after the last use of
      // `once` and `lasting`, as it may remove both lists.
      const auto finish = [&] {
        dropEmpty(entry.onceSkill);
        dropEmpty(entry.doSkill);
        a.endOneOffs(true);
        b.endOneOffs(true);
      };

      if (!offer(used.beforeHit, used.lv, a, once)) return false;
      if (!isCombo && hasHit != nullptr) {
        RetoldFighter::Chance hit = a.chanceOf(SkillRateType::Hit, once);
        hit.raised += bonus(BufferAddType::Hit);
        const RetoldFighter::Chance dodge = b.chanceOf(SkillRateType::Dodge, once);
        *hasHit = roll(hitChance(a.get(PlayerFightAttr::Hit), b.get(Dodge), hit, dodge));
        if (!*hasHit) {
          entry.sign.add(FightValType::Dodge);
          finish();
          return true;
        }
      }
      // Read between the two groups of skills: those of `beforeHit` can still change the
      // masteries, those of `onHit` come too late.
      const Masteries masteries = art == nullptr ? Masteries() : masteriesOf(a, b, art->row->attrType);
      if (!offer(used.onHit, used.lv, a, once)) return false;
      const auto chance = [&](SkillRateType rate, BufferAddType ofBuffs, double ofAttribute) {
        const auto ofSkills = a.chanceOf(rate, once);
        return ofAttribute + bonus(ofBuffs) + (ofSkills.raised + ofSkills.lowered);
      };
      const bool isCrit = roll(chance(SkillRateType::Crit, BufferAddType::Crit, critChance(a.get(Crit))));

      double power = 0;
      std::optional<ValuePair> resistance;
      if (art != nullptr) {
        power = a.powerWithSkills(*art, moveDamage, once);
        resistance = b.acupoints(BufferPlasterType::KongfuDef, code(art->row->attrType));
      }
      double damage = std::ceil(damageOf(a, b, power, masteries, resistance));
      if (isCombo) {
        // A combo deals 0.2 to 1.2 times the damage: 9000 more carom than the enemy gives 0.3, and
        // thus the full damage.
        const double more = lead(a, b, Carom, 30000);
        damage *= 0.7 + more;
        entry.sign.add(FightValType::Carom);
        if (more > 0) entry.sign.add(FightValType::CaromBomb);
      }
      if (isCrit) {
        const double more = lead(a, b, Crit, 45000);
        damage *= 1.5 + more;
        entry.sign.add(FightValType::Crit);
        if (more > 0) entry.sign.add(FightValType::CritBomb);
      }
      const double dealt = a.damageFactor(16, once);
      const double taken = b.damageFactor(2, once);
      // Acupoints add up per mille: 100 and 40 of the attacker against 50 and 30 of the defender
      // give a factor of 1.06.
      const double ofAcupoints = a.againstEnemy(PlasterMenpaiAttr::Damage) - b.againstEnemy(PlasterMenpaiAttr::Dadef) +
                                 a.ratioOf(BufferPlasterType::Damage, code(PlasterDamage::Attk)) -
                                 b.ratioOf(BufferPlasterType::Damage, code(PlasterDamage::Def));
      damage = std::max(std::ceil(damage * dealt * taken * (1000 + ofAcupoints) / 1000), 0.0);  // never negative
      entry.damage = -damage;
      b.change(Hp, -damage);

      const End end = isEnd(once);
      if (end == End::Over) return false;
      if (!afterDamage(a, {3, 20}, damage, once, lasting)) return false;
      if (!afterDamage(b, {6, 15}, damage, once, lasting)) return false;
      if (!offer(used.lasting, used.lv, a, lasting)) return false;
      for (RetoldFighter* side : {&b, &a})
        if (!offer(std::exchange(side->answers, {}), used.lv, *side, lasting)) return false;
      // `hasCombo` draws random numbers and counts tries, so it must not be asked after a combo or
      // a revival. The one-off skills still have to run for its chance, hence `finish` comes only
      // afterwards.
      const bool goesOn = !isCombo && end != End::Revived &&
                          a.hasCombo(chance(SkillRateType::Carom, BufferAddType::Carom, caromChance(a.get(Carom))));
      finish();
      if (!goesOn) break;
    }
    return true;
  }

  static Masteries masteriesOf(const RetoldFighter& a, const RetoldFighter& b, KongfuAttrType kind) {
    const std::map<KongfuAttrType, PlayerFightAttr> attrs = {{KongfuAttrType::Hand, Hand},
                                                             {KongfuAttrType::Sword, Sword},
                                                             {KongfuAttrType::Knife, Knife},
                                                             {KongfuAttrType::Qimen, Qimen}};
    return {a.get(attrs.at(kind)), b.get(attrs.at(kind)), a.practiceOf(kind), b.practiceOf(kind)};
  }

  bool afterDamage(RetoldFighter& side, std::initializer_list<int> scripts, double damage, SkillRecords& once,
                   SkillRecords& lasting) {
    // Records of started skills are collected apart, so that they follow those of all the
    // reactions.
    SkillRecords moreOnce, moreLasting;
    End end = End::No;
    for (const Running* skill : side.running(scripts)) {
      if (skill->isOver) continue;
      side.afterDamage(*skill, damage, once, moreOnce, moreLasting);
      end = isEnd(once);
      if (end != End::No) break;
    }
    once.insert(once.end(), moreOnce.begin(), moreOnce.end());
    lasting.insert(lasting.end(), moreLasting.begin(), moreLasting.end());
    return end != End::Over;
  }

  // The end

  End isEnd(SkillRecords& records) {
    // The attacker is looked at first: if both have fallen and he doesn't rise, he has lost. If he
    // rises in time, the defender is left for the next check.
    for (RetoldFighter* side : {&mA, &mB}) {
      if (side->get(Hp) > 0) continue;
      if (!side->rises(records)) {
        mTold.isWin = side == &mB;
        return End::Over;
      }
      if (side->info.type == FightObjType::Plr)
        Layer::current().services().playerEvents->insertPlr(
            side->info.id.value_or(0),
            record({{"UpdateTitleInfo", record({{"titleType", code(TitleType::Revive)}, {"val", 1}})}}));
      if (mRound <= kLastRound) return End::Revived;
      break;
    }
    if (mRound <= kLastRound) return End::No;

    mTold.isWin = false;  // players lose against opponents when time runs out
    if (mA.info.type == FightObjType::Plr && mB.info.type == FightObjType::Plr) {
      const double ofA = mA.get(Hp) / mA.get(MaxHp), ofB = mB.get(Hp) / mB.get(MaxHp);
      mTold.isWin = ofA == ofB ? mA.info.fight > mB.info.fight : ofA > ofB;
    }
    return End::Over;
  }

  RetoldFighter mA, mB;
  std::optional<ObjType> mLast;  // the last actor
  double mTime = 0;              // milliseconds
  int mRound = 0;
  // False from a cast until the next strike or idle round.
  bool mIsTurnOver = true;
  Retold mTold;
};

}  // namespace

// Fills in the report fields of both infos and clears their `fight` and rates at the end, so a
// caller who still needs those must keep a copy.
Retold retell(ObjInfo& a, FightInfo fightInfoA, ObjInfo& b, FightInfo fightInfoB) {
  return Retelling(a, fightInfoA, b, fightInfoB).tell();
}

}  // namespace kx::retelling
