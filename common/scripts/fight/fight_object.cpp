/*
 * Holds one side of a battle: its attributes, its rotation of kung fu and the skills running on
 * it. The constructor folds buffs, kung fu shares and acupoint effects into base values in
 * `mAttrs`, and the battle then changes the copy in `mValues`. A skill enters through
 * `startSkill`, lands on its target in `take`, and lets its script set effects, whose bits and
 * counters the queries near the end read. Ended skills move from `mSkills` to `mEnded`, and return
 * to the shared pool when `clearContinueSkill` closes a turn or the fighter is destroyed. That
 * method also consumes what `getKongfu` notes about casting, so the two have to alternate.
 */
#include "fight/fight_object.hpp"

#include "base/log.hpp"
#include "script/base/sc_skill.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <set>

namespace kx::fight {

using namespace egame;
using platform::AttrChanges;
using platform::LeveledSkill;
using platform::Skill;
using platform::SkillEffectRecord;
using platform::SkillRecords;
using platform::Skills;
using platform::ValuePair;

constexpr int kSealRest = 20;  // turns without a seal after each seal

/// A pool of ended skills for reuse: a battle starts hundreds.
struct SpareSkills {
  static constexpr bool kIsCache = true;
  std::list<CSkill> list;
};

// The order matters: buffs change the attributes and the kung fu damage, `takePower` scales that
// damage, and only then are HP and MP copied as their own maximum. So a fighter starts with full
// HP and MP, whatever the record held. `mValues` is copied last to include all of this.
CFightObject::CFightObject(platform::FighterRecord record, ObjType idx) : Fighter(idx, record.class_) {
  mAttrs = record.attrs;
  mKongfu = std::move(record.kongfuUse);
  for (const auto& [kind, lv] : record.practice) mPractice[kind] = lv;
  wearBuffs(record);
  takePower();
  takeAcupoints(record.acupointBuff);
  mAttrs[PlayerFightAttr::MaxHp] = mAttrs[PlayerFightAttr::Hp];
  mAttrs[PlayerFightAttr::MaxMp] = mAttrs[PlayerFightAttr::Mp];
  mValues = mAttrs;
}

// Splicing hands over the list nodes without copying or allocating, so the next fighter can reuse
// them.
CFightObject::~CFightObject() {
  auto& spare = state<SpareSkills>().list;
  spare.splice(spare.end(), mSkills);
  spare.splice(spare.end(), mEnded);
}

// Construction

void CFightObject::wearBuffs(const platform::FighterRecord& record) {
  // Without buffs, the rounding and the lower limit of 0 below are skipped too, so the attributes
  // stay exactly as recorded.
  if (record.buffList.empty()) return;
  // Skills that buffs bring run at the level of the best kung fu, or at 1 if there is none higher.
  int lv = 1;
  for (const auto& kongfu : mKongfu) lv = std::max(lv, kongfu->lv);

  ByCode<PlayerFightAttr, double> ratios{}, values{};
  // The set makes a buff that is listed twice count once.
  for (const int id : std::set<int>(record.buffList.begin(), record.buffList.end())) {
    const settings::BufferRow* row = settings::Buffer.find(id);
    if (row == nullptr) {
      log::error("找不到BuffId:%d!请检查表格!", id);
      continue;
    }
    for (const auto& [attr, change] : row->changeAttr)
      (change.valType == ValType::Ratio ? ratios : values)[inFight(attr)] += change.val;
    for (const int skillId : row->touchInfo) mBufferSkills.push_back({skillId, lv});
    // `All` reaches each kind from `Hand` to `Else`, `Body` those that strike, and other values
    // just the kind with the same code. Bonuses from several buffs add up.
    for (const auto& [kinds, bonuses] : row->elseInfo)
      for (int kind = code(KongfuAttrType::Hand); kind <= code(KongfuAttrType::Else); ++kind)
        if (kinds == BufferKongfuType::All || kind == code(kinds) ||
            (kinds == BufferKongfuType::Body && strikes(KongfuAttrType(kind))))
          for (const auto& [what, val] : bonuses) mKongfuBonus[kind][what] += val[0];
  }
  // Ratios are per mille and are summed before they apply, so they don't compound: 1000 with
  // ratios of 100 and 50 and a value of 20 becomes 1000 * 1150 / 1000 + 20 = 1170.
  for (std::size_t attr = 0; attr < mAttrs.size(); ++attr)
    mAttrs[attr] = std::max(std::floor(mAttrs[attr] * (1000 + ratios[attr]) / 1000 + values[attr]), 0.0);
  for (auto& kongfu : mKongfu) {
    const auto& bonus = mKongfuBonus[kongfu->attrType];
    // Damage rounds down and the MP cost up, both against the fighter: with a damage bonus of 100,
    // 15 becomes 16, and with an MP bonus of -100, a cost of 15 becomes 14.
    kongfu->damage = std::floor(kongfu->damage * (1000 + bonus[BufferAddType::Damage]) / 1000);
    kongfu->mp = std::max(std::ceil(kongfu->mp * (1000 + bonus[BufferAddType::Mp]) / 1000), 0.0);
  }
}

/// A hit deals three times the attack at most. So that all that is learned counts, a better kung fu brings a smaller
/// share of its power into a hit. Each further kung fu that strikes adds a quarter to what all of them bring. So
/// every slot is worth filling for players who climb, but not always between equally good and trained sets.
void CFightObject::takePower() {
  constexpr std::array kShares{0.375, 0.3, 0.231, 0.169, 0.119, 0.084};  // by quality, of one that strikes alone
  const auto strikers =
      std::ranges::count_if(mKongfu, [](const auto& kongfu) { return kongfu->isActive && strikes(kongfu->attrType); });
  for (auto& kongfu : mKongfu) {
    // The quality code serves as an index from 1, so it must lie between 1 and 6. One striking
    // kung fu gives a factor of (1 + 3) / 4 = 1, five give 2, so the lowest quality then brings
    // 0.375 * 2 = 0.75 of its damage. Kung fu that don't strike are scaled too, but don't raise
    // the factor.
    kongfu->share = kShares[code(settings::Kongfu[kongfu->typeId].quality) - 1] * static_cast<double>(strikers + 3) / 4;
    kongfu->damage = std::floor(kongfu->damage * kongfu->share);
  }
}

/// The sum for an acupoint effect. Null for invalid keys, and for kinds that are already included in the kung fu and
/// the player's attributes.
template <class Sums>
static auto find(Sums& sums, BufferPlasterType kind, int attrOne, int attrTwo) -> decltype(&sums.damage[0]) {
  const auto in = [](auto& some, int key) {
    return key >= 0 && key < static_cast<int>(some.size()) ? &some[key] : nullptr;
  };
  switch (kind) {
    case BufferPlasterType::KongfuDef: return in(sums.kongfuDef, attrOne);
    case BufferPlasterType::Damage: return in(sums.damage, attrOne);
    case BufferPlasterType::StateDef: return in(sums.stateDef, attrOne);
    case BufferPlasterType::StateAttk: return in(sums.stateAttk, attrOne);
    case BufferPlasterType::ExMenpai:
      // A negative `attrTwo` leads to slot 0, where `takeAcupoints` collects the amounts for a
      // class regardless of their second key.
      if (auto* sect = in(sums.exMenpai, attrOne)) return in(*sect, std::max(attrTwo, 0));
      return nullptr;
    default: return nullptr;
  }
}

void CFightObject::takeAcupoints(const platform::AcupointBuffs& buffs) {
  for (const auto& [id, amount] : buffs) {
    const settings::PlasterRow* row = settings::Plaster.find(id);
    if (row == nullptr) continue;
    const auto add = [&](int attrTwo) {
      AcupointSum* sum = find(mAcupoints, row->bufferType, row->attrOne, attrTwo);
      if (sum == nullptr) return;
      (row->valType == ValType::Ratio ? sum->ratio : sum->value) += amount;
      // Tells an effect whose amounts add up to 0 from no effect at all; `getAcupointBuff` returns
      // nothing only for the latter.
      sum->isThere = true;
    };
    add(row->attrTwo);
    if (row->bufferType == BufferPlasterType::ExMenpai) add(-1);
  }
}

std::optional<ValuePair> CFightObject::getAcupointBuff(BufferPlasterType kind, int attrOne, int attrTwo) const {
  const AcupointSum* sum = find(mAcupoints, kind, attrOne, attrTwo);
  if (sum == nullptr || !sum->isThere) return {};
  return ValuePair{sum->ratio, sum->value};
}

double CFightObject::acupointRatio(BufferPlasterType kind, int attrOne, int attrTwo) const {
  const AcupointSum* sum = find(mAcupoints, kind, attrOne, attrTwo);
  return sum == nullptr ? 0 : sum->ratio;
}

// Kung fu

/// The next usable kung fu. Each is tried once until the fighter strikes.
platform::FightKongfu* CFightObject::nextKongfu() {
  // `mTried` limits the attempts, while `mFireTimes` runs on and keeps the place in the rotation.
  // With three kung fu and `mFireTimes` at 4, slot 1 is tried first; if it is unusable, slot 2 is
  // returned and the next search begins at slot 0. An empty list never reaches the modulo.
  while (mTried < mKongfu.size()) {
    ++mTried;
    platform::FightKongfu& next = *mKongfu[mFireTimes++ % mKongfu.size()];
    if (next.isActive && !next.isIdle && next.mp <= getAttr(PlayerFightAttr::Mp)) return &next;
  }
  return nullptr;
}

// A forbidden kung fu doesn't count as a cast, so `getKongfu` treats that action like a strike and
// doesn't refill the gauge.
bool CFightObject::isCast(const platform::FightKongfu* kongfu) {
  return kongfu != nullptr && !strikes(kongfu->attrType) && !getForbidInfo(BufferKongfuType::All) &&
         !getForbidInfo(BufferKongfuType(kongfu->attrType));
}

/// Casting takes no time: it refills the gauge, and gains from skills meanwhile are added after the strike.
platform::FightKongfu* CFightObject::getKongfu() {
  platform::FightKongfu* next = nextKongfu();
  const bool casts = isCast(next);
  // During a chain of casts the count is kept, so each kung fu gets one attempt and the chain must
  // end.
  if (!casts) mTried = 0;
  // `clearContinueSkill` raises this to 0 at the end of the same turn, so the count of waiting
  // starts with the next one.
  mWaited = -1;
  // Both sides need the mark, because each takes its own copy in `clearContinueSkill` to learn
  // that no turn has passed.
  for (CFightObject* fighter : {this, mOpponent})
    if (fighter != nullptr) fighter->mCaster = casts ? std::optional(getIdx()) : std::nullopt;
  // The exchange pays out the carried gauge once. Writing to `mValues` directly avoids the checks
  // in `changeAttr`, by which an immunity to `Gather` or a waiting opponent would block the
  // refill.
  mValues[PlayerFightAttr::AttkValue] += std::exchange(mCarried, 0) + (casts ? global::Fight::MaxAttkValue : 0);
  return next;
}

double CFightObject::getBaseRate(SkillRateType rate, const platform::FightKongfu& kongfu) const {
  const auto& bonus = mKongfuBonus[kongfu.attrType];
  switch (rate) {
    case SkillRateType::Carom: return bonus[BufferAddType::Carom];
    case SkillRateType::Crit: return bonus[BufferAddType::Crit];
    case SkillRateType::Hit: return bonus[BufferAddType::Hit];
    case SkillRateType::Dodge: return 0;
  }
  return 0;
}

// Each distinct chance keeps its own entry in `mCaroms`, so later checks with the same chance go
// on with the same object. Clamping comes first, so 1200 and 1000 share one entry.
bool CFightObject::getCaromResult(double chance) {
  const double p = std::clamp(chance, 0.0, 1000.0);
  const auto [rolls, isNew] = mCaroms.try_emplace(p, p);
  if (isNew) rolls->second.beginAnywhere();
  return rolls->second.getResult().hit;
}

// Attributes

/// While a fighter waits, skills can neither slow it down nor speed up its opponent.
bool CFightObject::mayChangeGauge(double change) const {
  // A loss delays this fighter, while a gain puts the opponent behind. The one who would be
  // delayed must not be waiting.
  const CFightObject* delayed = change < 0 ? this : mOpponent;
  return delayed == nullptr || !delayed->isWaiting();
}

// Returns the change that really took place, after blocking and limits, which is what gets
// reported.
double CFightObject::changeAttr(PlayerFightAttr attr, double change) {
  if (attr == PlayerFightAttr::AttkValue) {
    // Level 0 is within every level limit, since `addImmunoState` stores only positive ones.
    const bool isBlocked = change > 0 && isImmune(SkillEffectState::Gather, 0);
    if (isBlocked || !mayChangeGauge(change)) return 0;
  }
  double& value = mValues[attr];
  const double before = value;
  value += change;
  if (change > 0 && attr <= PlayerFightAttr::Mp) {
    const double max = getAttr(attr == PlayerFightAttr::Hp ? PlayerFightAttr::MaxHp : PlayerFightAttr::MaxMp);
    // A gain stops at the maximum but never lowers a value already above it. With a maximum of
    // 1000, adding 100 to 950 gives 1000 and returns 50; adding it to 1100 changes nothing and
    // returns 0.
    value = std::min(value, std::max(max, before));
  }
  // HP alone may fall below 0.
  if (attr != PlayerFightAttr::Hp) value = std::max(value, 0.0);
  return value - before;
}

// Recomputes the value from the base and all running changes instead of undoing one, so rounding
// errors can't build up. A base of 200 with a ratio of 100 and a value of 5 gives 225, and 200
// again once the skill has ended. Direct changes to `mValues` of such an attribute would be lost
// here.
void CFightObject::updateAttr(PlayerFightAttr attr) {
  double ratio = 0, value = 0;
  each(kAttr, [&](const CSkill& skill) {
    for (const CSkill::AttrChange& change : skill.attrs) {
      if (change.attr != attr) continue;
      ratio += change.ratio;
      value += change.value;
    }
  });
  mValues[attr] = std::max(std::floor(mAttrs[attr] * (1000 + ratio) / 1000 + value), 0.0);
}

/// HP, MP and gauge change immediately and permanently, other attributes while the skill runs.
AttrChanges CFightObject::setAttrInfo(Skill& running, PlayerFightAttr attr, ValType valType, double value) {
  const auto changed = [&](double change) { return change == 0 ? AttrChanges() : AttrChanges(attr, change); };
  const double before = getAttr(attr);
  if (sc_skill::isStock(code(attr))) {
    // The ratio applies to the current value, not to the maximum: at 850 HP, -100 takes 85.
    // Negative HP counts as 0, so that a loss can't turn into a gain.
    if (valType == ValType::Ratio) value = std::trunc(std::max(before, 0.0) * value / 1000);
    return changed(changeAttr(attr, sc_skill::adjusted(value, running)));
  }
  auto& skill = static_cast<CSkill&>(running);
  auto known = std::ranges::find(skill.attrs, attr, &CSkill::AttrChange::attr);
  if (known == skill.attrs.end()) known = skill.attrs.insert(known, {.attr = attr});
  (valType == ValType::Ratio ? known->ratio : known->value) += sc_skill::adjusted(value, running);
  // Must come before `updateAttr`, which looks only at skills marked with `kAttr`.
  setEffect(skill, kAttr);
  updateAttr(attr);
  return changed(getAttr(attr) - before);
}

// Running skills

void CFightObject::startSkill(const LeveledSkill& skill, Fighter& otherSide, Start how, SkillRecords& records) {
  auto& other = static_cast<CFightObject&>(otherSide);
  if (skill.row->target == TargetType::Self)
    take(skill, other, how, records);
  else
    other.take(skill, *this, how, records);
}

static int roundsOf(const LeveledSkill& of) {
  return of.maxRounds == 0 ? 0 : static_cast<int>(Layer::current().random().between(of.minRounds, of.maxRounds));
}

/// Whether the skill stops a fighter from gathering or from using its weapon.
static bool isSeal(const settings::SkillRow& row) {
  return row.state == SkillEffectState::Stop || row.state == SkillEffectState::Disarm;
}

// Runs on the fighter who will hold the skill; `opponent` is the other side, which for a skill
// aimed at the enemy is the one who used it. An immune fighter only gets a record with a fresh id,
// and no skill is placed.
void CFightObject::take(const LeveledSkill& of, CFightObject& opponent, Start how, SkillRecords& records) {
  if (isImmune(of)) {
    records.push_back({.idx = getIdx(), .id = newId(), .typeId = of.row->id, .actionType = SkillState::Immuno});
    return;
  }
  CSkill& skill = place(of, how.isBuff);
  skill.opponent = &opponent;
  skill.isBuff = how.isBuff;
  skill.exRatio = strengthOf(*of.row, opponent);
  skill.duration = how.duration ? *how.duration : roundsOf(of);
  // `clearContinueSkill` counts this down and stops the skill at 0. With a duration of 2, a
  // `ContinueOnce` skill starts at 3 and ends in the third countdown, others in the second.
  skill.roundsLeft = skill.duration + (of.row->type == SkillType::ContinueOnce ? 1 : 0);
  if (isSeal(*of.row)) {
    mSealedIn = mTurn;
    // A seal of 2 turns in turn 5 gives 5 + 2 + 20 + 1 = 28: turns 6 to 27 refuse new seals, and
    // 28 is the first to accept one. A second seal within turn 5 is still accepted, and the
    // maximum keeps it from shortening the rest.
    mSealableFrom = std::max(mSealableFrom, mTurn + skill.duration + kSealRest + 1);
  }

  // Remembers where this skill's records begin, so that `markStart` doesn't relabel an earlier
  // one.
  const std::size_t before = records.size();
  of.script->add(skill, *this, opponent, records);
  // `place` sets `isDone` on a per-round skill that was already running, which would otherwise act
  // twice in one turn.
  if (!skill.isDone) of.script->execute(skill, *this, opponent, records);
  if (of.touchId != 0) mTouchSkills.push_back(of.touchId);
  if (sc_skill::isLasting(*of.row))
    markStart(skill, records, before);
  else if (skill.effects == 0)
    stopSkill(skill);
}

/// A skill can run only once per fighter, so starting it again resets it. Its changed attributes are kept until it
/// changes them again, so that only the difference is reported.
CSkill& CFightObject::place(const LeveledSkill& of, bool isBuff) {
  // Skills are matched by row, so the same skill at another level replaces the running one and
  // keeps its id.
  auto known = std::ranges::find(mSkills, of.row, [](const CSkill& skill) { return skill.of->row; });
  const int id = known != mSkills.end() ? known->id : newId();
  if (known != mSkills.end()) {
    // Moving it to the end keeps the list in order of the latest start, on which `lastWith`
    // relies.
    mSkills.splice(mSkills.end(), mSkills, known);
    if (of.row->type == SkillType::ContinuePerRound && !isBuff) {  // it has already acted in this turn
      known->of = &of;
      known->isDone = true;
      return *known;
    }
    // Has to happen before the reset below, which clears the effect bits; the counters would
    // otherwise stay too high.
    dropEffects(*known);
  } else {
    auto& spare = state<SpareSkills>().list;
    if (spare.empty()) spare.emplace_back();
    mSkills.splice(mSkills.end(), spare, spare.begin());
    known = std::prev(mSkills.end());
    // A recycled skill still carries the attributes of its former use.
    known->attrs.clear();
  }
  // By now the amounts are zero and only the attribute names remain. They let `stopSkill`
  // recompute an attribute that the restarted skill doesn't change again.
  const auto attrs = known->attrs;
  *known = CSkill();
  known->attrs = attrs;
  known->of = &of;
  known->id = id;
  known->isRunning = true;
  known->holder = this;
  return *known;
}

/// The bonus of acupoint effects on a status effect that the opponent causes, per mille.
double CFightObject::strengthOf(const settings::SkillRow& row, const CFightObject& opponent) const {
  if (!row.state || row.target != TargetType::Enemy) return 0;
  return opponent.acupointRatio(BufferPlasterType::StateAttk, code(*row.state)) -
         acupointRatio(BufferPlasterType::StateDef, code(*row.state));
}

/// Marks the first record of a lasting skill with its start and duration.
void CFightObject::markStart(const CSkill& skill, SkillRecords& records, std::size_t from) const {
  // If the script has recorded nothing for this skill, a record is added, so the start is reported
  // in any case.
  auto own = std::ranges::find(records.begin() + from, records.end(), skill.id, &SkillEffectRecord::id);
  if (own == records.end()) own = records.insert(own, recordOf(skill));
  own->actionType = SkillState::Start;
  own->lv = skill.of->lv;
  own->rounds = skill.duration;
  if (skill.isBuff) own->buffEffect = 1;
}

bool CFightObject::isImmune(const LeveledSkill& of) const {
  // The turn of the seal itself is not part of the rest, which lets several seals land in one
  // turn.
  const bool isResting = mSealedIn < mTurn && mTurn < mSealableFrom;
  const int worksIn = of.row->state == SkillEffectState::Stop ? 1 : 0;  // turns
  if (isSeal(*of.row) && (isResting || isWaiting(worksIn))) return true;
  return of.row->state && isImmune(*of.row->state, of.stateLv);
}

bool CFightObject::isImmune(SkillEffectState state, int lv) const {
  if (mCounts[kImmuno] == 0) return false;
  return std::ranges::any_of(mSkills, [&](const CSkill& skill) {
    // Without a level the immunity covers all levels; with level 3 it blocks 3 but not 4.
    return (skill.immunoStates >> code(state) & 1) != 0 && (!skill.immunoLv || lv <= *skill.immunoLv);
  });
}

void CFightObject::setEffect(Skill& running, int effect) {
  auto& skill = static_cast<CSkill&>(running);
  // `mCounts` holds the number of running skills with an effect, not the number of calls, so only
  // the first call for a skill may raise it. `dropEffects` lowers it once per set bit.
  if ((skill.effects >> effect & 1) == 0) ++mCounts[effect];
  skill.effects |= 1u << effect;
}

void CFightObject::dropEffects(CSkill& skill) {
  // Each step clears the lowest set bit: for effects 0b1010, counter 1 is lowered, then counter 3.
  for (; skill.effects != 0; skill.effects &= skill.effects - 1) --mCounts[std::countr_zero(skill.effects)];
  for (CSkill::AttrChange& change : skill.attrs) change = {.attr = change.attr};
}

void CFightObject::stopSkill(Skill& running) {
  auto& skill = static_cast<CSkill&>(running);
  if (!skill.isRunning) return;
  // The amounts must be gone before the attributes are recomputed, or the ended skill would still
  // count.
  dropEffects(skill);
  for (const CSkill::AttrChange& change : skill.attrs) updateAttr(change.attr);
  skill.isRunning = false;
  const auto place = std::ranges::find_if(mSkills, [&](const CSkill& held) { return &held == &skill; });
  // The node is parked rather than reused at once, so references to the skill stay valid for the
  // rest of the turn.
  mEnded.splice(mEnded.end(), mSkills, place);
}

void CFightObject::clearOnceSkill(bool isHit) {
  for (auto next = mSkills.begin(); next != mSkills.end();) {
    // The iterator advances first, because `stopSkill` moves the node to another list. After a
    // hit, skills from buffs are spared.
    CSkill& skill = *next++;
    if (!sc_skill::isLasting(skill.row()) && !(isHit && skill.isBuff)) stopSkill(skill);
  }
}

void CFightObject::clearContinueSkill(SkillRecords& records) {
  const std::optional<ObjType> caster = std::exchange(mCaster, {});
  // Only the caster's own gauge is set aside; the next `getKongfu` adds it back.
  if (caster == getIdx()) mCarried = carriedFrom(getAttr(PlayerFightAttr::AttkValue));
  mHasCast = caster.has_value();
  // A cast takes no time, so turns, waiting and durations stand still, and ended skills aren't
  // recycled yet.
  if (mHasCast) return;
  ++mTurn;
  ++mWaited;
  for (auto next = mSkills.begin(); next != mSkills.end();) {
    CSkill& skill = *next++;
    if (!sc_skill::isLasting(skill.row())) continue;
    skill.isNew = false;
    if (--skill.roundsLeft <= 0) sc_skill::stop(skill, records);
  }
  auto& spare = state<SpareSkills>().list;
  spare.splice(spare.end(), mEnded);
}

// Queries of the battle

Skills CFightObject::withEffect(int effect) {
  // The result is a separate list of pointers, so the caller can stop skills while going through
  // it.
  Skills found;
  each(effect, [&](CSkill& skill) { found.push_back(&skill); });
  return found;
}

Skill* CFightObject::lastWith(int effect) {
  Skill* last = nullptr;
  each(effect, [&](CSkill& skill) { last = &skill; });
  return last;
}

Skills CFightObject::getAllSkill() {
  Skills found;
  for (CSkill& skill : mSkills) found.push_back(&skill);
  return found;
}

/// The lasting skills, which run once per turn.
Skills CFightObject::getBufferList() {
  Skills found;
  // After a cast no turn has passed, so the lasting skills must not act again.
  if (mHasCast) return found;
  for (CSkill& skill : mSkills)
    if (sc_skill::isLasting(skill.row())) found.push_back(&skill);
  return found;
}

Skills CFightObject::getToxicosis(double strength) {
  Skills found;
  each(kToxicosis, [&](CSkill& skill) {
    // Strictly weaker: a poison as strong as `strength` is left out.
    if (skill.toxicosis < strength) found.push_back(&skill);
  });
  return found;
}

// Matches the exact kind, so a ban on `All` has to be asked for separately, as `isCast` does.
Skill* CFightObject::getForbidInfo(BufferKongfuType kind) {
  Skill* first = nullptr;
  each(kForbid, [&](CSkill& skill) {
    if (skill.forbids == kind && first == nullptr) first = &skill;
  });
  return first;
}

ValuePair CFightObject::getSpeedInfo(SkillRecords& records) {
  ValuePair sum;
  each(kSpeed, [&](const CSkill& skill) {
    // A change that waiting forbids is left out of both the sum and the records.
    if (!mayChangeGauge(skill.speedRatio + skill.speedValue)) return;
    sum = {sum.ratio.value_or(0) + skill.speedRatio, sum.value.value_or(0) + skill.speedValue};
    records.push_back(recordOf(skill));
  });
  return sum;
}

ValuePair CFightObject::getWeiliInfo(SkillRecords& records) {
  if (mCounts[kWeili] == 0) return {};
  double ratio = 0, value = 0;
  each(kWeili, [&](const CSkill& skill) {
    ratio += skill.weiliRatio;
    value += skill.weiliValue;
    records.push_back(recordOf(skill));
  });
  // The ratio becomes a factor, unlike in `getSpeedInfo`: -200 and 50 give 1 - 0.15 = 0.85. It
  // can't become negative, and both fields stay empty if no skill has this effect.
  return {std::max(1 + ratio / 1000, 0.0), value};
}

CFightObject::Rate CFightObject::getStateRate(SkillRateType rate, std::optional<int> enemyClass,
                                              SkillRecords& records) {
  Rate sum;
  each(rateEffect(rate), [&](const CSkill& skill) {
    const double value = skill.rates[rate];
    (value > 0 ? sum.buff : sum.debuff) += value;
    records.push_back(recordOf(skill));
  });
  const auto against = [&](PlasterMenpaiAttr what) {
    return enemyClass ? acupointRatio(BufferPlasterType::ExMenpai, *enemyClass, code(what)) : 0;
  };
  if (rate == SkillRateType::Hit) sum.buff += against(PlasterMenpaiAttr::Hit);
  if (rate == SkillRateType::Dodge) sum.buff += against(PlasterMenpaiAttr::Dodge);
  return sum;
}

// Effects set by scripts

void CFightObject::setDamageInfo(Skill& skill, DamageType when, DamageAttkType role) {
  setEffect(skill, damageEffect(when, role));
}

void CFightObject::setStateRate(Skill& skill, SkillRateType rate, double value) {
  // Repeated calls for one skill add up, whereas `setForbidInfo` and `setToxicosis` overwrite the
  // earlier value.
  static_cast<CSkill&>(skill).rates[rate] += value;
  setEffect(skill, rateEffect(rate));
}

void CFightObject::setWeiliInfo(Skill& skill, ValType valType, double value) {
  auto& own = static_cast<CSkill&>(skill);
  (valType == ValType::Ratio ? own.weiliRatio : own.weiliValue) += value;
  setEffect(skill, kWeili);
}

void CFightObject::setSpeedInfo(Skill& skill, ValType valType, double value) {
  auto& own = static_cast<CSkill&>(skill);
  (valType == ValType::Ratio ? own.speedRatio : own.speedValue) += sc_skill::adjusted(value, skill);
  setEffect(skill, kSpeed);
}

void CFightObject::setForbidInfo(Skill& skill, BufferKongfuType kind) {
  static_cast<CSkill&>(skill).forbids = kind;
  setEffect(skill, kForbid);
}

void CFightObject::setUseMpInfo(Skill& skill) { setEffect(skill, kUseMp); }
void CFightObject::setDieInfo(Skill& skill) { setEffect(skill, kDie); }
void CFightObject::setAttkBackInfo(Skill& skill) { setEffect(skill, kAttkBack); }

void CFightObject::setToxicosis(Skill& skill, double degree) {
  static_cast<CSkill&>(skill).toxicosis = degree;
  setEffect(skill, kToxicosis);
}

void CFightObject::addImmunoState(Skill& skill, SkillEffectState state, std::optional<double> level) {
  auto& own = static_cast<CSkill&>(skill);
  own.immunoStates |= 1u << code(state);
  // An empty level compares as less than 0, so it leaves the immunity unlimited, as do 0 and
  // negative levels. The limit applies to all states of the skill, and the last positive one
  // counts.
  if (level > 0) own.immunoLv = level;
  setEffect(skill, kImmuno);
}

}  // namespace kx::fight
