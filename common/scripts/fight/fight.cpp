/*
 * Plays a battle between two sides to its end and records it round by round. The constructor
 * builds both fighters from player data or an NPC row; start() then repeats doAction(), which
 * fills the gauges, picks who acts, runs lasting effects, and strikes or casts. Skills can bring a
 * side to 0 HP at many points, so isEnd() is called after such steps: it revives the side or sets
 * mIsOver and mIsWin, and the callers test mIsOver before going on. A CFight is good for one
 * start(), which moves the report out.
 */
#include "fight/fight.hpp"

#include "base/log.hpp"
#include "common_fun/chance.hpp"
#include "fight/fight_objects.hpp"
#include "global/Fight.hpp"
#include "script/base/sc_skill.hpp"
#include "settings/Host/Npc.hpp"

#include <cmath>

namespace kx::fight {

using namespace egame;
using enum PlayerFightAttr;
using global::Fight;
using platform::FighterRecord;
using platform::Skill;
using platform::ValuePair;

// An absent list and an empty one differ in the report. Run this only when nothing more will be
// added, because code such as rateOf() dereferences the list and needs it present.
static void leaveOutEmpty(std::optional<SkillRecords>& list) {
  if (list && list->empty()) list.reset();
}

// Set-up

struct Side {
  FighterRecord record;
  std::map<int, KongfuInfo> kongfuList{};
};

/// Scales HP and MP by the shares with which the side starts.
static void takeAttrs(FighterRecord& record, const auto& attrs, const ObjInfo& info) {
  for (const auto& [attr, value] : attrs) record.attrs[attr] = value;
  double& hp = record.attrs[Hp];
  double& mp = record.attrs[Mp];
  // A missing share counts as 1. Rounding up keeps a small positive share alive: 1000 HP at 0.0004
  // start as 1, whereas 0 would count as down in isEnd().
  hp = std::ceil(hp * info.rateHp.value_or(1));
  mp = std::ceil(mp * info.rateMp.value_or(1));
}

/// Activates each kung fu whose required kung fu are all in use.
static void kongfuUpdate(FighterRecord& record) {
  const auto isThere = [&](int typeId) {
    return std::ranges::any_of(record.kongfuUse, [&](const auto& kongfu) { return kongfu->typeId == typeId; });
  };
  // Needs the complete list, since a kung fu may require one that was added after it. A kung fu
  // without requirements becomes active, because all_of() holds for an empty list.
  for (auto& kongfu : record.kongfuUse) kongfu->isActive = std::ranges::all_of(kongfu->activeId, isThere);
}

static Side initPlr(const PlayerFightInfo& player, const ObjInfo& info) {
  Side side{.record = {.practice = player.practice,
                       .acupointBuff = common_fun::getMeridianBuffs(player.factionLv, player.meridianInfo),
                       .buffList = player.buffList,
                       .class_ = player.class_}};
  takeAttrs(side.record, player.attrs, info);
  const platform::FightObjects::Wielder wielder{side.record.acupointBuff, player.weaponType};
  for (const auto& [slot, learned] : player.kongfuUse) {
    auto kongfu = fightObjects().newKongfu(learned, &wielder);
    if (kongfu == nullptr) continue;
    KongfuInfo& shown = side.kongfuList[slot];
    // These values are copied before the kung fu is moved into the record at the end of the pass;
    // after that the pointer is empty.
    shown = {.typeId = learned.typeId, .lv = learned.lv, .skillLv = learned.skillLv, .damage = kongfu->damage,
             .breakTimes = learned.breakTimes, .powerLv = learned.powerLv, .isBuffUp = kongfu->isBuffUp,
             .breakSlots = {}};
    if (!learned.breakSlots.empty()) shown.breakSlots = learned.breakSlots;
    side.record.kongfuUse.push_back(std::move(kongfu));
  }
  kongfuUpdate(side.record);
  return side;
}

static Side initNpc(int npcId, const ObjInfo& info) {
  const settings::NpcRow* row = settings::Npc.find(npcId);
  if (row == nullptr) {
    log::error("找不到NPCId:%d!请检查表格!", npcId);
    throw Error("unknown opponent " + std::to_string(npcId));
  }
  Side side{.record = {.practice = row->practice, .acupointBuff = {}, .buffList = {}, .class_ = {}}};
  takeAttrs(side.record, row->attrs, info);
  for (std::size_t at = 0; at < row->kongfu.size(); ++at) {
    const auto& [typeId, lv, skillLv] = row->kongfu[at];
    auto kongfu = fightObjects().newKongfu({.typeId = typeId, .lv = lv, .skillLv = skillLv}, nullptr);
    if (kongfu == nullptr) continue;
    // Slots count from 1 by position in the row, so a skipped kung fu leaves a gap: if the second
    // of three can't be created, the keys are 1 and 3.
    side.kongfuList[static_cast<int>(at) + 1] = {.typeId = typeId, .lv = lv, .skillLv = skillLv,
                                                 .damage = kongfu->damage};
    side.record.kongfuUse.push_back(std::move(kongfu));
  }
  kongfuUpdate(side.record);
  return side;
}

// The type in `info` must match what `fightInfo` holds: a player pointer, which must not be null,
// or an NPC id. On a mismatch std::get throws.
static Side init(FightInfo fightInfo, const ObjInfo& info) {
  if (info.type == FightObjType::Plr) return initPlr(*std::get<const PlayerFightInfo*>(fightInfo), info);
  return initNpc(std::get<int>(fightInfo), info);
}

// Keeps pointers to both ObjInfo, which must outlive start(): it reads them during the battle and
// resets parts of them at the end. The fighters can face each other only once both exist, and the
// maxima filled in afterwards are what start() divides by.
CFight::CFight(ObjInfo& objInfoA, FightInfo fightInfoA, ObjInfo& objInfoB, FightInfo fightInfoB)
    : mObjA(&objInfoA), mObjB(&objInfoB) {
  Side a = init(fightInfoA, objInfoA);
  Side b = init(fightInfoB, objInfoB);
  mFightInfoA = fightObjects().newFighter(std::move(a.record), ObjType::Attker);
  mFightInfoB = fightObjects().newFighter(std::move(b.record), ObjType::Defer);
  mFightInfoA->face(*mFightInfoB);
  mFightInfoB->face(*mFightInfoA);

  const auto fillIn = [](ObjInfo& info, Side& side, const Fighter& fighter, const ObjInfo& enemy) {
    info.kongfuList = std::move(side.kongfuList);
    info.maxHp = fighter.getAttr(MaxHp);
    info.maxMp = fighter.getAttr(MaxMp);
    info.buffSign.reset();
    if (enemy.class_ && fighter.getAcupointBuff(BufferPlasterType::ExMenpai, *enemy.class_)) info.buffSign = true;
  };
  fillIn(objInfoA, a, *mFightInfoA, objInfoB);
  fillIn(objInfoB, b, *mFightInfoB, objInfoA);
}

// The loop

FightOutcome CFight::start() {
  while (!mIsOver) doAction();
  const Fighter& winner = mIsWin ? *mFightInfoA : *mFightInfoB;
  const ObjInfo& info = mIsWin ? *mObjA : *mObjB;
  const auto share = [&](PlayerFightAttr attr, double max, const std::optional<double>& rate) {
    // The remaining share is rounded up to four decimals and multiplied by the share the side
    // started with: 1 of 3 HP gives 0.3334, and with a starting share of 0.5 the result is 0.1667.
    // A maximum of 0 gives 0 instead of a division by zero.
    return max == 0 ? 0 : std::ceil(winner.getAttr(attr) / max * 10000) / 10000 * rate.value_or(1);
  };
  FightOutcome outcome{mIsWin, std::move(mFightResult), share(Hp, *info.maxHp, info.rateHp),
                       share(Mp, *info.maxMp, info.rateMp)};
  // Cleared only after the shares above have used the rates. If an ObjInfo is used again without
  // new rates, its side starts the next battle with full shares.
  for (ObjInfo* side : {mObjA, mObjB}) side->fight = side->rateHp = side->rateMp = std::nullopt;
  return outcome;
}

void CFight::doAction() {
  // Counting comes before the check, so exactly Fight::endTime rounds can be played: if the limit
  // were 50, the 51st call would end the battle in isEnd() without adding a report.
  ++mRound;
  SkillRecords risen(mFightResult.memory());
  isEnd(risen);
  if (!risen.empty()) {  // revived after falling in the last round, to which the records belong
    auto& ended = mFightResult.last().clearSkill;
    // The list was dropped if it was empty when the last round finished, so it may have to be
    // opened again.
    if (!ended) begin(ended);
    ended->insert(ended->end(), risen.begin(), risen.end());
  }
  if (mIsOver) return;
  RoundReport& report = mFightResult.add();
  const bool isReady = nextRound(report.ready);
  mLastActor = report.ready.idx;
  const Pair fighters = getFightObject(report.ready);
  if (isReady) {
    // Emptied before the action rather than after it, so that a gauge change made by a skill
    // during the action isn't wiped out.
    fighters.actor.setAttr(AttkValue, 0);
    fire(report, fighters);
  } else {
    // Nobody can gather, so nobody acts, but lasting effects still run and expire. An effect that
    // holds a side at speed 0 can thus wear off, and the round still counts towards the limit.
    doContinueSkill(fighters, begin(report.continueSkill));
    clearSkill(fighters, begin(report.clearSkill));
  }
}

/// Regenerates HP and MP, in whole points.
static void regenerate(Fighter& fighter, double passed, GatherState& state) {
  // The speeds are per unit of battle time and fractions are lost: 2.5 units at a speed of 1.5
  // restore 3 points, not 3.75. The new value is read back from the fighter, so the report shows
  // what changeAttr() left.
  state.hpSpeed = Fight::hpRegeneracy(fighter.getAttr(HpRegeneracy)) / 1000;
  fighter.changeAttr(Hp, std::floor(passed * *state.hpSpeed));
  state.hp = fighter.getAttr(Hp);
  state.mpSpeed = Fight::mpRegeneracy(fighter.getAttr(MpRegeneracy)) / 1000;
  fighter.changeAttr(Mp, std::floor(passed * *state.mpSpeed));
  state.mp = fighter.getAttr(Mp);
}

/// Fills both gauges until one is full. False if neither side can gather.
bool CFight::nextRound(ReadyEvent& ready) {
  struct Gathering {
    Fighter& fighter;
    GatherState& state;
    double time = 0;  // until the gauge is full; infinite if the side can't gather
  };
  ready.time = mTime;
  auto& [stateA, stateB] = ready.objs.emplace();
  Gathering a{*mFightInfoA, stateA}, b{*mFightInfoB, stateB};
  // The side that didn't act last comes first, and side A comes first at the start of the battle.
  // This order settles ties between full gauges and between equal filling times.
  const std::array order = mLastActor == ObjType::Attker ? std::array{&b, &a} : std::array{&a, &b};

  for (Gathering* side : order) {
    auto& [fighter, state, time] = *side;
    const double remaining = Fight::MaxAttkValue - fighter.getAttr(AttkValue);
    // A gauge that is already full gives its owner the turn at once. No time passes and neither
    // side regenerates, so the gathering states are taken out of the report, including one already
    // computed for the first side.
    if (remaining <= 0) {
      ready.idx = fighter.getIdx();
      ready.objs.reset();
      return true;
    }
    state.speed = Fight::speed(fighter.getAttr(Fly));
    const ValuePair effect = fighter.getSpeedInfo(begin(state.effectSkill));
    // The ratio is per mille and applies before the flat value: speed 20 with a ratio of -300 and
    // a value of 5 becomes 20 * 700 / 1000 + 5 = 19. The lower bound of 0 stops a strong slow from
    // draining the gauge.
    if (effect.ratio || effect.value)
      state.speed = std::max(state.speed * (1000 + effect.ratio.value_or(0)) / 1000 + effect.value.value_or(0), 0.0);
    else
      state.effectSkill.reset();
    // The remainder is positive here, so a speed of 0 gives infinity and never 0 / 0, which would
    // break the comparison of times below.
    time = remaining / state.speed;
  }
  // With two infinite times there is no moment to advance to. The last actor is named again;
  // before anyone has acted there is none, and getFightObject() then falls back to side A.
  if (stateA.speed == 0 && stateB.speed == 0) {
    ready.idx = mLastActor;
    return false;
  }

  const Gathering& actor = order[0]->time <= order[1]->time ? *order[0] : *order[1];
  const double passed = actor.time;
  ready.time = mTime += passed;
  ready.idx = actor.fighter.getIdx();
  bool isFull = false;
  for (Gathering* side : order) {
    auto& [fighter, state, time] = *side;
    // Rounding up makes sure that the actor's gauge isn't left just short of full by an inexact
    // product of time and speed.
    double gain = std::ceil(passed * state.speed);
    const double gauge = fighter.getAttr(AttkValue);
    // At most one gauge may end up full. With a gauge of 1000 and equal speeds of 100, both sides
    // would reach 1000 after 10 units; the first in the order gets 1000 and the second stops at
    // 999. The exchange runs only for a gauge that would be full, so a first side that falls short
    // doesn't limit the second.
    if (gauge + gain >= Fight::MaxAttkValue && std::exchange(isFull, true)) gain = Fight::MaxAttkValue - gauge - 1;
    fighter.setAttr(AttkValue, gauge + gain);
    state.value = gauge + gain;
    regenerate(fighter, passed, state);
  }
  return true;
}

CFight::Pair CFight::getFightObject(const ReadyEvent& ready) {
  if (!ready.idx) log::error("本轮没有找到出手索引！");
  if (ready.idx == ObjType::Defer) return {*mFightInfoB, *mFightInfoA};
  return {*mFightInfoA, *mFightInfoB};
}

// One action

/// The skill that prevents the fighter from using this kung fu, or null.
static const Skill* sealOf(Fighter& fighter, const FightKongfu& kongfu) {
  // Goes from the widest seal to the narrowest, and the first one found is the one reported. The
  // cast in the last step relies on both enums sharing the codes 1 to 7.
  const Skill* seal = fighter.getForbidInfo(BufferKongfuType::All);
  if (seal == nullptr && strikes(kongfu.attrType)) seal = fighter.getForbidInfo(BufferKongfuType::Body);
  if (seal == nullptr) seal = fighter.getForbidInfo(static_cast<BufferKongfuType>(kongfu.attrType));
  return seal;
}

/// The kung fu for this action, or null if it is sealed, which is reported, or too expensive, which isn't.
static FightKongfu* usableKongfu(Fighter& actor, SkillRecords& records) {
  FightKongfu* kongfu = actor.getKongfu();
  if (kongfu == nullptr) return nullptr;
  // Checked before the cost, so a kung fu that is both sealed and too expensive is reported as
  // sealed. Null from this function doesn't cost the fighter the turn: fire() then strikes without
  // kung fu.
  if (const Skill* seal = sealOf(actor, *kongfu)) {
    records.push_back({.idx = actor.getIdx(), .id = seal->id, .typeId = seal->row().id});
    return nullptr;
  }
  return kongfu->mp <= actor.getAttr(Mp) ? kongfu : nullptr;
}

void CFight::fire(RoundReport& report, const Pair& fighters) {
  const auto& [actor, other] = fighters;
  SkillRecords& beforeSkill = begin(report.beforeSkill);
  startBufferSkill(actor, other, beforeSkill);
  startBufferSkill(other, actor, beforeSkill);
  leaveOutEmpty(report.beforeSkill);
  doContinueSkill(fighters, begin(report.continueSkill));
  if (mIsOver) return;
  leaveOutEmpty(report.continueSkill);

  ActionReport& action = report.action.emplace(ActionReport{{}, {}, {}, AttackEntries(mFightResult.memory())});
  // Opened before the kung fu is chosen, because a seal and the effects of spending MP already
  // write to it. The first hit in attk() continues this entry instead of adding another.
  AttackEntry& entry = newEntry(action.attk);
  FightKongfu* kongfu = usableKongfu(actor, *entry.onceSkill);
  if (kongfu != nullptr) {
    actor.changeAttr(Mp, -kongfu->mp);
    action.mp = -kongfu->mp;
    action.kongfuId = kongfu->typeId;
    doUseMpInfo(actor, kongfu->mp, *entry.onceSkill);
    // Spending MP can end the battle before the move is made. The report then has the cost and the
    // kung fu, but no action id.
    if (mIsOver) {
      entry.beforeDie = true;
      return;
    }
    kongfu->isDoAction();
    action.actionId = kongfu->actionId;
    combatLog("%d方使出武学%d招式%d", code(actor.getIdx()), kongfu->typeId, kongfu->actionId.value_or(0));
  }

  // Without a kung fu the actor still attacks, with none of the skills or masteries that a kung fu
  // would bring.
  if (kongfu == nullptr || strikes(kongfu->attrType))
    strike(report, fighters, kongfu);
  else
    cast(entry, fighters, *kongfu);
  if (mIsOver) return;
  actor.clearOnceSkill(false);
  other.clearOnceSkill(false);
  clearSkill(fighters, begin(report.clearSkill));
  leaveOutEmpty(report.clearSkill);
}

void CFight::startBufferSkill(Fighter& holder, Fighter& other, SkillRecords& records) {
  for (const auto& [skillId, lv] : holder.getBufferSkill())
    doSkill(skillId, lv, holder, other, {.isBuff = true}, records);
}

/// Runs the lasting effects of the other side, then those of the actor.
void CFight::doContinueSkill(const Pair& fighters, SkillRecords& records) {
  // The order can decide the battle: if a lasting effect brings the other side to 0 HP without
  // revival, the actor's own effects no longer run. The check follows each effect, whether or not
  // it was due.
  for (Fighter* fighter : {&fighters.other, &fighters.actor})
    for (Skill* skill : fighter->getBufferList()) {
      if (sc_skill::isDue(*skill)) skill->of->script->execute(*skill, *skill->holder, *skill->opponent, records);
      isEnd(records);
      if (mIsOver) return;
    }
}

/// Ends expired effects.
void CFight::clearSkill(const Pair& fighters, SkillRecords& records) {
  fighters.actor.clearContinueSkill(records);
  fighters.other.clearContinueSkill(records);
}

void CFight::doUseMpInfo(Fighter& fighter, double mp, SkillRecords& records) {
  for (Skill* skill : fighter.getUseMpInfo()) {
    skill->of->script->afterUseMp(*skill, *skill->holder, *skill->opponent, mp, records);
    // True also after a revival, so a side that falls and rises here skips its remaining effects
    // although the battle goes on.
    if (isEnd(records)) return;
  }
}

/// The actor's attack, and a possible counter-attack.
void CFight::strike(RoundReport& report, const Pair& fighters, const FightKongfu* kongfu) {
  const auto& [actor, other] = fighters;
  const bool isHit = attk(actor, other, kongfu, report.action->attk, false);
  // Only a first hit that landed can be answered, so a dodge rules out a counter-attack.
  if (!isHit || mIsOver) return;
  Skill* counter = other.getAttkBackInfo();
  if (counter == nullptr || !counter->of->script->attkBack(*counter)) return;
  AttkBackReport& back = report.attkBack.emplace(
      AttkBackReport{other.getIdx(), counter->row().id, report.action->kongfuId, report.action->actionId,
                     AttackEntries(mFightResult.memory())});
  // The counter-attack uses the actor's kung fu, not one of the defender's, at no MP cost. It
  // can't be dodged but can have a combo, and it isn't countered in turn because attk() never
  // calls strike().
  attk(other, actor, kongfu, back.attk, true);
}

/// Starts the skills of a kung fu that doesn't strike.
void CFight::cast(AttackEntry& entry, const Pair& fighters, const FightKongfu& kongfu) {
  const auto& [actor, other] = fighters;
  // Casting has no hit, so there is no dodge roll and no damage from the kung fu itself. Skills
  // from before and during the move go to one list and the continuing ones to the other, as they
  // do for a strike.
  for (const auto* skills : {&kongfu.beforeSkills, &kongfu.doingSkills})
    doSkillTable(*skills, *entry.onceSkill, kongfu.lv, actor, other);
  if (mIsOver) return;
  leaveOutEmpty(entry.onceSkill);
  doSkillTable(kongfu.continueSkills, begin(entry.doSkill), kongfu.lv, actor, other);
  if (mIsOver) return;
  leaveOutEmpty(entry.doSkill);
}

// An attack: a hit, and possibly a second one, the combo

AttackEntry& CFight::newEntry(AttackEntries& entries) {
  // An attack has at most two entries, the first hit and its combo. Reserving both at once keeps
  // references to the first entry valid when the second is added.
  entries.reserve(2);
  AttackEntry& entry = entries.emplace_back();
  begin(entry.onceSkill);
  return entry;
}

/// Returns whether the first hit landed.
bool CFight::attk(Fighter& attacker, Fighter& defender, const FightKongfu* kongfu, AttackEntries& entries,
                  bool isAttkBack) {
  // Runs at most twice, since a combo hit can't lead to another. The skills that precede the hit
  // start on both passes.
  for (bool isCarom = false;; isCarom = true) {
    AttackEntry& entry = entries.empty() || isCarom ? newEntry(entries) : entries.front();
    const Hit hit{attacker, defender, kongfu, entry, isCarom};
    begin(entry.doSkill);
    if (kongfu != nullptr) doSkillTable(kongfu->beforeSkills, *entry.onceSkill, hit.lv(), attacker, defender);
    if (mIsOver) return false;
    // The dodge roll comes after those skills, so they can still affect it. Combo hits and
    // counter-attacks skip it.
    if (!isCarom && !isAttkBack && isDodged(hit)) {
      entry.sign.add(FightValType::Dodge);
      finish(hit);
      return false;
    }
    const bool hasFelled = land(hit);
    if (mIsOver) return true;
    const auto chance = [&] { return rateOf(hit, SkillRateType::Carom, Fight::carom(attacker.getAttr(Carom))); };
    // The chance is computed only if a combo is still possible, because computing it can add
    // records to the entry. A hit that felled either side gets no combo, even after a revival.
    const bool isMore = !isCarom && !hasFelled && attacker.getCaromResult(chance());
    // Has to follow the combo roll: it ends the effects of this hit and may drop the list that
    // rateOf() writes to.
    finish(hit);
    if (!isMore) return true;
  }
}

void CFight::finish(const Hit& hit) {
  leaveOutEmpty(hit.entry.onceSkill);
  leaveOutEmpty(hit.entry.doSkill);
  hit.attacker.clearOnceSkill(true);
  hit.defender.clearOnceSkill(true);
}

/// The attacker's chance of a combo or a critical hit, from `base` (the attribute), buffs for this kung fu, and skills.
double CFight::rateOf(const Hit& hit, SkillRateType rate, double base) {
  if (hit.kongfu != nullptr) base += hit.attacker.getBaseRate(rate, *hit.kongfu);
  return base + hit.attacker.getStateRate(rate, hit.defender.getClass(), *hit.entry.onceSkill).sum();
}

bool CFight::isDodged(const Hit& hit) {
  const auto& [attacker, defender, kongfu, entry, isCarom] = hit;
  const auto hits = attacker.getStateRate(SkillRateType::Hit, defender.getClass(), *entry.onceSkill);
  const auto dodges = defender.getStateRate(SkillRateType::Dodge, attacker.getClass(), *entry.onceSkill);
  const double base = kongfu == nullptr ? 0 : attacker.getBaseRate(SkillRateType::Hit, *kongfu);
  // Buffs and debuffs go in separately, unlike in rateOf(), which adds them up. The bonus for this
  // kung fu counts as a hit buff. The result is a chance per mille to hit, so at 850 the attack is
  // dodged 15 times in 100.
  const double chance =
      Fight::hit(attacker.getAttr(PlayerFightAttr::Hit), defender.getAttr(Dodge),
                 {.hitBuffA = hits.buff + base, .dodgeBuffB = dodges.buff, .hitDebuffA = hits.debuff,
                  .dodgeDebuffB = dodges.debuff});
  combatLog("%d方命中率%s", code(attacker.getIdx()), chance);
  return !common_fun::randomResult(chance, 1000);
}

/// The masteries of both sides in this kind of kung fu, read before the skills of the hit start.
static Fight::Strike masteries(const Fighter& attacker, const Fighter& defender, KongfuAttrType kind) {
  // Both sides are measured in the attacker's kind: against a sword attack the defender's Sword
  // counts. The last branch takes whatever is left as Qimen, which holds because only the four
  // striking kinds get here.
  const PlayerFightAttr mastery = kind == KongfuAttrType::Hand    ? Hand
                                  : kind == KongfuAttrType::Knife ? Knife
                                  : kind == KongfuAttrType::Sword ? Sword
                                                                  : Qimen;
  return {.kongfuPointA = attacker.getAttr(mastery), .kongfuPointB = defender.getAttr(mastery),
          .practiceA = attacker.getPracticeLv(kind), .practiceB = defender.getPracticeLv(kind)};
}

/// Returns whether the damage brought a side to 0 HP, even if it was revived.
bool CFight::land(const Hit& hit) {
  const auto& [attacker, defender, kongfu, entry, isCarom] = hit;
  SkillRecords& once = *entry.onceSkill;
  Fight::Strike strike = kongfu == nullptr ? Fight::Strike() : masteries(attacker, defender, kongfu->attrType);
  if (kongfu != nullptr) doSkillTable(kongfu->doingSkills, once, hit.lv(), attacker, defender);
  if (mIsOver) return false;
  const bool isCrit = sc_skill::roll(rateOf(hit, SkillRateType::Crit, Fight::crit(attacker.getAttr(Crit))));
  const double damage = damageOf(hit, strike, isCrit);
  combatLog("%d方造成伤害%s", code(attacker.getIdx()), damage);
  entry.damage = -damage;
  defender.changeAttr(Hp, -damage);
  // Checked right after the damage, so a revival is recorded ahead of the effects that follow. The
  // result is kept for the combo roll; falls caused by those later effects aren't part of it.
  const bool hasFelled = isEnd(once);
  doDamageAfter(attacker, DamageAttkType::Attk, damage, entry);
  doDamageAfter(defender, DamageAttkType::Def, damage, entry);
  if (kongfu != nullptr) doSkillTable(kongfu->continueSkills, *entry.doSkill, hit.lv(), attacker, defender);
  // The defender's triggered skills start before the attacker's, and doSkillTable() starts none
  // once the battle is over.
  doSkillTable(defender.takeTouchSkill(), *entry.doSkill, hit.lv(), defender, attacker);
  doSkillTable(attacker.takeTouchSkill(), *entry.doSkill, hit.lv(), attacker, defender);
  return hasFelled;
}

/// The factor of both sides' acupoint effects on the damage, per mille.
static double acupointShare(const Fighter& attacker, const Fighter& defender) {
  const auto ratio = [](const Fighter& fighter, BufferPlasterType kind, int key, int subKey = -1) {
    const auto found = fighter.getAcupointBuff(kind, key, subKey);
    return found ? found->ratio.value_or(0) : 0;
  };
  const auto against = [&](const Fighter& fighter, const Fighter& enemy, PlasterMenpaiAttr what) {
    return enemy.getClass() ? ratio(fighter, BufferPlasterType::ExMenpai, *enemy.getClass(), code(what)) : 0;
  };
  // The four effects add up instead of multiplying: 100 and 30 for the attacker against 50 and 20
  // for the defender give 1000 + 100 - 50 + 30 - 20 = 1060, a factor of 1.06. Effects against a
  // sect count only if the enemy has one, and an absent effect counts as 0.
  return 1000 + against(attacker, defender, PlasterMenpaiAttr::Damage) -
         against(defender, attacker, PlasterMenpaiAttr::Dadef) +
         ratio(attacker, BufferPlasterType::Damage, code(PlasterDamage::Attk)) -
         ratio(defender, BufferPlasterType::Damage, code(PlasterDamage::Def));
}

/// `strike` contains the masteries; the rest is filled in here.
double CFight::damageOf(const Hit& hit, Fight::Strike& strike, bool isCrit) {
  const auto& [attacker, defender, kongfu, entry, isCarom] = hit;
  SkillRecords& once = *entry.onceSkill;
  if (kongfu != nullptr) {
    const ValuePair power = attacker.getWeiliInfo(once);
    const double own = kongfu->damage + kongfu->actionDamage;
    // The ratio is a plain factor here, not per mille, and the flat part is weighted by the kung
    // fu's share: 200 of its own damage, a ratio of 1.2, a value of 50 and a share of 0.5 give 240
    // + 25 = 265.
    strike.kongfuDamage = std::max(own * power.ratio.value_or(1) + power.value.value_or(0) * kongfu->share, 0.0);
    if (const auto resistance = defender.getAcupointBuff(BufferPlasterType::KongfuDef, code(kongfu->attrType)))
      strike.weiliDefInfo = {resistance->ratio, resistance->value};
  }
  // Unlike the masteries, these are read after the skills of the hit have started, so changes made
  // by those skills already count.
  strike.attkA = attacker.getAttr(Attk);
  strike.baseAttk = attacker.getBaseAttr(Attk);
  strike.defB = defender.getAttr(Def);
  strike.MpB = defender.getAttr(Mp);
  strike.MpMaxB = defender.getAttr(MaxMp);
  double damage = std::ceil(Fight::damage(strike, Layer::current().random()));

  const auto raise = [&](const Fight::Raised& raised, FightValType sign, FightValType bomb) {
    damage = raised.damage;
    entry.sign.add(sign);
    if (raised.isBomb) entry.sign.add(bomb);
  };
  // A combo hit that is also critical is raised twice, and the critical raise starts from the
  // damage already raised by the combo.
  if (isCarom)
    raise(Fight::damageCarom(damage, attacker.getAttr(Carom), defender.getAttr(Carom)), FightValType::Carom,
          FightValType::CaromBomb);
  if (isCrit)
    raise(Fight::damageCrit(damage, attacker.getAttr(Crit), defender.getAttr(Crit)), FightValType::Crit,
          FightValType::CritBomb);

  // Both sides' effects see the same damage; neither sees the other's factor. With damage 100,
  // factors 1.2 and 0.5 and an acupoint share of 1060, the result is 63.6, rounded up to 64.
  const double ofAttacker = doDamageBefore(attacker, DamageAttkType::Attk, damage, once);
  const double ofDefender = doDamageBefore(defender, DamageAttkType::Def, damage, once);
  return std::max(std::ceil(damage * ofAttacker * ofDefender * acupointShare(attacker, defender) / 1000), 0.0);
}

/// The factor of a fighter's effects on the damage.
double CFight::doDamageBefore(Fighter& fighter, DamageAttkType role, double damage, SkillRecords& records) {
  double factor = 1;
  for (Skill* skill : fighter.getDamageInfo(DamageType::Before, role)) {
    const double change = skill->of->script->beforeDamage(*skill, *skill->holder, *skill->opponent, damage, records);
    // Effects multiply: changes of 200 and -100 per mille give 1.2 * 0.9 = 1.08.
    factor = factor * (1000 + change) / 1000;
  }
  return factor;
}

void CFight::doDamageAfter(Fighter& fighter, DamageAttkType role, double damage, AttackEntry& entry) {
  if (mIsOver) return;
  const auto skills = fighter.getDamageInfo(DamageType::After, role);
  if (skills.empty()) return;
  // Records of skills set off by these effects are collected apart and appended after the loop, so
  // they follow the records of the effects that caused them.
  sc_skill::ChainedRecords chained{SkillRecords(mFightResult.memory()), SkillRecords(mFightResult.memory())};
  for (Skill* skill : skills) {
    // An earlier effect in this loop may have stopped this one.
    if (!skill->isRunning) continue;
    skill->of->script->afterDamage(*skill, *skill->holder, *skill->opponent, damage, *entry.onceSkill, chained);
    // Leaves only the loop, so that the chained records gathered so far still reach the report.
    if (isEnd(*entry.onceSkill)) break;
  }
  entry.onceSkill->insert(entry.onceSkill->end(), chained.once.begin(), chained.once.end());
  entry.doSkill->insert(entry.doSkill->end(), chained.lasting.begin(), chained.lasting.end());
}

/// Starts a skill, with the chance in its row.
void CFight::doSkill(int typeId, int lv, Fighter& self, Fighter& other, Fighter::Start how, SkillRecords& records) {
  const platform::LeveledSkill& skill = sc_skill::leveled(typeId, lv);
  if (!sc_skill::roll(skill.row->rate)) return;
  combatLog("%d方发动技能%s(%d)", code(self.getIdx()), skill.row->name.shown, typeId);
  self.startSkill(skill, other, how, records);
}

void CFight::doSkillTable(std::span<const int> skills, SkillRecords& records, int lv, Fighter& self, Fighter& other) {
  for (const int typeId : skills) {
    if (mIsOver) return;
    doSkill(typeId, lv, self, other, {}, records);
    // A fall ends the battle or is followed by a revival before the next skill starts. The test at
    // the top of the loop then stops the rest only if the battle is over.
    isEnd(records);
  }
}

// The end

/// Whether a side is at 0 HP or the battle has ended. A side at 0 HP loses unless it is revived; after the last round,
/// `isAhead` decides.
bool CFight::isEnd(SkillRecords& records) {
  const bool isADown = mFightInfoA->getAttr(Hp) <= 0;
  const bool isDown = isADown || mFightInfoB->getAttr(Hp) <= 0;
  // Side A is looked at first. If both are at 0 HP and A isn't revived, A loses; if A is revived,
  // B's fall is dealt with by the next call.
  if (isDown && !(isADown ? revive(*mFightInfoA, *mObjA, records) : revive(*mFightInfoB, *mObjB, records))) {
    mIsOver = true;
    mIsWin = !isADown;
  } else if (mRound > Fight::endTime) {  // also if a side is revived again and again
    mIsOver = true;
    mIsWin = isAhead();
  }
  // True after a revival as well, so a caller that wants to know whether the battle is over has to
  // test mIsOver.
  return isDown || mIsOver;
}

bool CFight::revive(Fighter& fighter, const ObjInfo& info, SkillRecords& records) {
  Skill* revival = fighter.getDieInfo();
  if (revival == nullptr) return false;
  const auto risen = revival->of->script->afterDie(*revival, *revival->holder, *revival->opponent);
  // Having a revival skill isn't enough: its script can decline, and the side then loses.
  if (!risen) return false;
  records.push_back(*risen);
  platform::PlayerEvents* events = Layer::current().services().playerEvents;
  // Only a player with an id gets the revival counted towards a title, and only where the host
  // provides player events.
  if (info.type == FightObjType::Plr && info.id && events != nullptr)
    events->insertPlr(
        *info.id, record({{"UpdateTitleInfo", record({{"titleType", code(TitleType::Revive)}, {"val", 1}})}}));
  return true;
}

/// Whether side A wins when time runs out. Between players, the greater share of remaining HP wins; against others,
/// side A loses.
bool CFight::isAhead() const {
  if (mObjA->type != FightObjType::Plr || mObjB->type != FightObjType::Plr) return false;
  const double a = mFightInfoA->getAttr(Hp) / mFightInfoA->getAttr(MaxHp);
  const double b = mFightInfoB->getAttr(Hp) / mFightInfoB->getAttr(MaxHp);
  // Shares count, not points: 300 of 1000 HP lose to 200 of 500. With equal shares the higher
  // `fight` wins, and if those are equal too, side A loses.
  return a == b ? mObjA->fight > mObjB->fight : a > b;
}

}  // namespace kx::fight
