/*
 * Models one side of a battle: its attributes, its kung fu and the skills running on it.
 * Construction turns the data of a player or NPC into base attributes and arts; the owner must
 * then set `enemy` before skills start. A skill passes from `offer`, which rolls, through `start`,
 * which picks the side, to `take`, which tests immunity and adds it to the list. `work` applies
 * direct effects, while other scripts count only when a query walks through the list. Ended skills
 * move to a second list instead of being deleted, so pointers held by callers stay usable.
 */
#pragma once

#include "base/layer.hpp"
#include "fight/fight.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/Meridian.hpp"

#include <fmt/core.h>

#include <cmath>
#include <list>
#include <set>

/// The fighters of the second implementation, including the scripts of their skills. A fighter stores only its running
/// skills, and recomputes their effects from the rows on every query.
namespace kx::retelling {

using namespace egame;
using namespace fight;
using enum PlayerFightAttr;
using platform::ValuePair, settings::SkillRow;

// The figures of README.md

constexpr double kFullGauge = 10000;
// A fighter whose last action is more than this many turns ago can't be delayed any further; see
// `isWaiting`.
constexpr int kMaxWaited = 2;  // turns
constexpr int kSealRest = 20;  // turns
// Indexed by the code of the quality less one, so the codes must run from 1 to 6.
constexpr std::array kPowerInHit{0.375, 0.3, 0.231, 0.169, 0.119, 0.084};  // by quality
constexpr double kMoreInCompany = 0.25;  // of it, for each further kung fu that strikes

constexpr int kLastScript = 22;  // of the skill scripts that are implemented here

/// Certain outcomes take no random number.
inline bool roll(double chance) {
  // An impossible outcome does take one: the lowest number is 1, so a chance of 0 draws and fails.
  return chance >= 1000 || static_cast<double>(Layer::current().random().between(1, 1000)) <= chance;
}

/// A kung fu with its learned moves and all their skills.
struct Art {
  const settings::KongfuRow* row;
  int lv;
  double power, mp;
  double share = 0;         // of its power that counts in a hit
  bool isStronger = false;  // due to acupoints
  bool isActive = true;
  std::vector<int> moves{}, beforeHit{}, onHit{}, lasting{};
  std::size_t uses = 0;

  // Relies on the order of the enum: the kinds up to `Qimen` strike, and later ones are only cast.
  bool strikes() const { return row->attrType <= KongfuAttrType::Qimen; }
  bool isIdle() const { return !strikes() && beforeHit.empty() && onHit.empty() && lasting.empty(); }
};

/// The values of a skill's row at a level.
struct Told {
  std::array<double, 9> params{};  // by position, from 1; 0 if missing
  int fewestTurns = 0, mostTurns = 0;
};
struct ToldSkills {
  std::map<std::pair<int, int>, Told> byLevel;
};
inline const Told& toldOf(const SkillRow& row, int lv) {
  // References into a `std::map` stay valid when more entries are added, so callers may keep the
  // result.
  const auto [known, isNew] = state<ToldSkills>().byLevel.try_emplace({row.id, lv});
  if (isNew) {
    if (row.scriptId > kLastScript)
      throw Error(fmt::format("tests/fight/retold_fighter.hpp lacks the skill script {}", row.scriptId.id));
    const auto at = [&](const std::string& text) { return settings::getFormulaVal(text, {{"lv", double(lv)}}); };
    for (std::size_t position = 1; position <= 8; ++position)
      known->second.params[position] = at(row.scriptParam[position - 1].text);
    if (row.duration) known->second.fewestTurns = static_cast<int>(at(row.duration->text));
    if (row.durationEnd) known->second.mostTurns = static_cast<int>(at(row.durationEnd->text));
  }
  return known->second;
}

struct Running {
  const SkillRow* row = nullptr;
  int lv = 0;
  std::array<double, 9> told{};
  int id = 0;
  double strength = 0;          // per mille, due to acupoints
  std::array<double, 2> was{};  // the changed attributes before its start
  int turns = 0;
  int turnsLeft = 0;  // including the current one
  bool isOfBuff = false;
  bool isNew = true;  // started in this turn
  bool isOver = false;

  bool isOf(int script) const { return row->scriptId == script; }
  // Relies on the order of the enum: from `ContinuePerRound` on, skills last for turns, while the
  // others end with the hit or the action at the latest.
  bool isLasting() const { return row->type >= SkillType::ContinuePerRound; }
};

class RetoldFighter {
 public:
  /// Fills in the fighter's part of the report.
  RetoldFighter(ObjType side, ObjInfo& objInfo, const FightInfo& fightInfo)
      : idx(side), info(objInfo), mLastId(code(side) % 2) {
    info.kongfuList.clear();
    if (const auto* player = std::get_if<const PlayerFightInfo*>(&fightInfo))
      comeAsPlayer(**player);
    else
      comeAsNpc(settings::Npc[std::get<int>(fightInfo)]);
    // Requirements can be tested only once all kung fu are known. One without requirements is
    // active.
    for (Art& art : mArts)
      art.isActive = std::ranges::all_of(art.row->activeId, [&](int needed) {
        return std::ranges::any_of(mArts, [&](const Art& other) { return other.row->id == needed; });
      });
    // Buffs come before the shares. Each step rounds down, so another order could give other
    // figures.
    wearBuffs();
    // One striking kung fu brings this to 1. With two, a kung fu of quality 1 gets a share of
    // 0.375 * 1.25 = 0.46875, so a power of 1000 becomes 468. Inactive ones don't count.
    double company = 1 - kMoreInCompany;
    for (const Art& art : mArts)
      if (art.strikes() && art.isActive) company += kMoreInCompany;
    for (Art& art : mArts) {
      art.share = kPowerInHit[code(art.row->quality) - 1] * company;
      art.power = std::floor(art.power * art.share);
    }
    // The maximum is what the fighter enters with, after rates and buffs, so one who comes in
    // wounded isn't healed up to his former maximum.
    mBase[MaxHp] = mHp = mBase[Hp];
    mBase[MaxMp] = mMp = mBase[Mp];
    info.maxHp = mHp;
    info.maxMp = mMp;
  }

  const ObjType idx;
  ObjInfo& info;
  RetoldFighter* enemy = nullptr;
  double gauge = 0;
  std::vector<int> answers;  // skills triggered by the next hit

  // Attributes

  double base(PlayerFightAttr attr) const { return mBase[attr]; }

  /// First all ratios, relative to the initial value, then all flat amounts.
  double get(PlayerFightAttr attr) const {
    // Changes of stocks are applied once by `change` and kept, so running skills must not be added
    // to them again.
    if (isStock(attr)) return attr == Hp ? mHp : attr == Mp ? mMp : gauge;
    // Ratios add up instead of multiplying: 1000 with +200, -100 and a flat 50 becomes 1150. Each
    // skill of script 1 can hold two changes, at positions 1 and 4.
    double ratio = 0, value = 0;
    for (const Running& skill : mRunning)
      for (const std::size_t at : {1, 4})
        if (skill.isOf(1) && skill.told[at] == code(attr))
          (ValType(skill.told[at + 1]) == ValType::Ratio ? ratio : value) += strengthened(skill.told[at + 2], skill);
    return std::max(std::floor(base(attr) * (1000 + ratio) / 1000 + value), 0.0);
  }

  /// Changes HP, MP or gauge permanently, and returns the actual change.
  double change(PlayerFightAttr attr, double amount) {
    // Anything other than HP and MP ends up at the gauge, so only stocks may be passed here.
    double& value = attr == Hp ? mHp : attr == Mp ? mMp : gauge;
    const double before = value;
    if (attr == AttkValue && !mayChangeGauge(amount)) return 0;
    if (attr == AttkValue && amount > 0 && isImmuneTo(SkillEffectState::Gather)) return 0;
    value += amount;
    // A skill can lower the maximum below the current value. A gain then adds nothing, but takes
    // nothing away either: 900 HP with a maximum of 800 stay 900.
    if (attr != AttkValue && amount > 0) value = std::min(value, std::max(before, get(greatest(attr))));
    // HP may go below zero, and a revival then starts from there. MP and gauge stop at 0.
    if (attr != Hp) value = std::max(value, 0.0);
    return value - before;
  }

  // Acupoints: the sum of the effects of a kind, if any

  std::optional<ValuePair> acupoints(BufferPlasterType kind, int key, int secondKey = 0) const {
    // An unset result means that no row matches, as opposed to a sum of zero. A second key of 0
    // stands for any.
    std::optional<ValuePair> sum;
    for (const auto& [id, amount] : mAcupoints) {
      const settings::PlasterRow& row = settings::Plaster[id];
      if (row.bufferType != kind || row.attrOne != key || (secondKey != 0 && row.attrTwo != secondKey)) continue;
      if (!sum) sum = {0, 0};
      *(row.valType == ValType::Ratio ? sum->ratio : sum->value) += amount;
    }
    return sum;
  }
  double ratioOf(BufferPlasterType kind, int key, int secondKey = 0) const {
    const auto sum = acupoints(kind, key, secondKey);
    return sum ? *sum->ratio : 0;
  }
  double againstEnemy(PlasterMenpaiAttr what) const {
    return enemy->mSect ? ratioOf(BufferPlasterType::ExMenpai, *enemy->mSect, code(what)) : 0;
  }

  // Kung fu

  /// The next kung fu. The fighter casts until it strikes, and tries each kung fu once until then.
  Art* nextArt() {
    mActedIn = mTurn;
    Art* next = nullptr;
    // Goes round the list from where it stopped last time, and skips what is inactive, idle or too
    // expensive. `mTried` survives a cast, so after a cast with the first of three kung fu only
    // the other two are tried before the strike.
    while (next == nullptr && mTried < mArts.size()) {
      ++mTried;
      Art& art = mArts[mNextArt++ % mArts.size()];
      if (art.isActive && !art.isIdle() && art.mp <= mMp) next = &art;
    }
    gauge += std::exchange(mCarried, 0);
    // A cast that isn't sealed refills the gauge at once, which gives the fighter his next action.
    // A strike, a sealed kung fu or none at all starts a new count of tries.
    if (next != nullptr && !next->strikes() && sealOf(*next) == nullptr)
      gauge += kFullGauge;
    else
      mTried = 0;
    return next;
  }
  // Keeps what exceeds the refilled gauge, because the next action empties it: 11500 after a cast
  // carries over 1500.
  void endCast() { mCarried = std::max(gauge - kFullGauge, 0.0); }

  const Running* sealOf(const Art& art) {
    // A seal on everything is found first, then one on all kinds that strike, then one on this
    // kind. Only the first one found is returned and reported.
    for (const auto kind : {BufferKongfuType::All, BufferKongfuType::Body, BufferKongfuType(art.row->attrType)})
      for (const Running* seal : running({17}))
        if (seal->told[1] == code(kind) && (kind != BufferKongfuType::Body || art.strikes())) return seal;
    return nullptr;
  }

  double practiceOf(KongfuAttrType kind) const { return mPractice.contains(kind) ? mPractice.at(kind) : 0; }

  /// The bonus of buffs for a kind of kung fu.
  double buffsOf(KongfuAttrType kind, BufferAddType what) const {
    double sum = 0;
    for (const int id : mBuffs)
      for (const auto& [kinds, amounts] : settings::Buffer[id].elseInfo)
        if (kinds == BufferKongfuType::All || code(kinds) == code(kind) ||
            (kinds == BufferKongfuType::Body && kind <= KongfuAttrType::Qimen))
          if (const auto found = amounts.find(what); found != amounts.end()) sum += found->second[0];
    return sum;
  }

  /// The chance increases with each failure and is reset by a combo. Different chances are counted apart.
  bool hasCombo(double chance) {
    // The step is the chance of a first try, and each failure adds it again. A chance of 230 has a
    // step of 72, so the tries succeed with 72, 144, 216 per mille and so on.
    const double perMille = std::clamp(chance, 0.0, 1000.0);
    const double p = perMille / 1000;
    const double c = p <= 0.67 ? -0.4 * p * p * p + 1.372 * p * p + 0.02144 * p - 0.0004831
                               : 2.097 * p * p * p - 7.03 * p * p + 8.787 * p - 2.854;
    const double step = std::floor(c * 1000 + 1e-9);
    auto& random = Layer::current().random();
    const auto [known, isNew] = mTriesForCombo.try_emplace(perMille, 1);
    int& tries = known->second;
    // A chance seen for the first time starts somewhere within its row of tries: for 230 between 1
    // and lround(460 / 72) - 1 = 5. A step of 0 would divide by zero, and one of 0 or less never
    // succeeds, though the roll below still takes a number.
    if (isNew && step > 0) tries = static_cast<int>(random.between(1, std::lround(2 * perMille / step) - 1));
    const bool isCombo = static_cast<double>(random.between(1, 1000)) <= tries * step;
    tries = isCombo ? 1 : tries + 1;
    return isCombo;
  }

  // Starting and ending skills

  void offerSkillsOfBuffs(SkillRecords& records) {
    // Skills of buffs have no level of their own here, so they take the highest one of the
    // fighter's kung fu, or 1 without any.
    int lv = 1;
    for (const Art& art : mArts) lv = std::max(lv, art.lv);
    for (const int buff : mBuffs)
      for (const int skillId : settings::Buffer[buff].touchInfo) offer(skillId, lv, records, true);
  }

  void offer(int skillId, int lv, SkillRecords& records, bool isOfBuff = false) {
    const SkillRow& row = settings::Skill[skillId];
    if (roll(row.rate)) start(row, lv, records, isOfBuff);
  }

  // The target in a row is relative to the one who starts the skill. From here on the skill
  // belongs to the fighter who receives it, also if that is the enemy.
  void start(const SkillRow& row, int lv, SkillRecords& records, bool isOfBuff = false, std::optional<int> turns = {}) {
    (row.target == TargetType::Self ? *this : *enemy).take(row, lv, records, isOfBuff, turns);
  }

  /// The skills of some scripts, in the order of their start. A copy, since skills can end during iteration.
  std::vector<Running*> running(std::initializer_list<int> scripts) {
    std::vector<Running*> found;
    for (Running& skill : mRunning)
      if (std::ranges::count(scripts, skill.row->scriptId.id) != 0) found.push_back(&skill);
    return found;
  }
  std::vector<Running*> lasting() {
    std::vector<Running*> found;
    for (Running& skill : mRunning)
      if (skill.isLasting()) found.push_back(&skill);
    return found;
  }

  /// A hit ends its one-off skills; the end of the action also those of buffs.
  void endOneOffs(bool isHit) {
    endAll([&](const Running& skill) { return !skill.isLasting() && !(isHit && skill.isOfBuff); });
  }

  void endTurn(SkillRecords& records) {
    // Called for both fighters after a strike or an idle round, but not after a cast. `mTurn` is
    // therefore the same on both sides, which `mayChangeGauge` relies on.
    ++mTurn;
    for (Running* skill : lasting()) {
      skill->isNew = false;
      --skill->turnsLeft;
    }
    endAll([](const Running& skill) { return skill.isLasting() && skill.turnsLeft <= 0; }, &records);
  }

  // Scripts

  /// Runs when a skill starts, and if its row says so, once in every turn. Other scripts only react to queries.
  void work(Running& skill, SkillRecords& records) {
    const auto& told = skill.told;
    const auto attr = PlayerFightAttr(told[1]);
    SkillEffectRecord record = recordOf(skill);
    switch (skill.row->scriptId) {
      case 1:  // attributes
        // Up to two attributes. Stocks are changed here, while other attributes change by the mere
        // presence of the skill and are only reported.
        for (const std::size_t at : {1, 4})
          if (told[at] != 0)
            if (const double by = changeAttr(skill, at); by != 0) record.changeAttr.add(PlayerFightAttr(told[at]), by);
        if (record.changeAttr.empty()) return;
        break;
      case 9:  // a share of the maximum, and a flat amount
        record.changeAttr.add(attr, change(attr, strengthened(shareOf(get(greatest(attr)), told[2]), skill)));
        if (told[3] != 0) {
          const double amount = std::floor(told[4] * std::max(1000 + skill.strength, 0.0) / 1000);
          record.changeAttr.add(PlayerFightAttr(told[3]), change(PlayerFightAttr(told[3]), amount));
        }
        break;
      case 10: {  // drained from the enemy
        double amount = told[3];
        // A ratio is limited by what the enemy has left, whereas a flat amount isn't.
        if (ValType(told[2]) == ValType::Ratio)
          amount = std::min(shareOf(enemy->get(greatest(attr)), amount), std::max(enemy->get(attr), 0.0));
        record.changeAttr.add(attr, change(attr, amount));
        record.changeAttrElse.add(attr, enemy->change(attr, -amount));
        break;
      }
      case 13:  // poison
        // With 10000 maximum HP, 30 per mille and a strength of 100, the share of 300 grows to a
        // loss of 330.
        record.changeAttr.add(Hp, change(Hp, -strengthened(shareOf(get(MaxHp), told[1]), skill)));
        break;
      case 19:  // shares of the current values
        for (const std::size_t at : {1, 3}) {
          const auto stock = PlayerFightAttr(told[at]);
          const double amount = told[at] == 0 ? 0 : shareOf(get(stock), told[at + 1]);
          if (amount != 0) record.changeAttr.add(stock, change(stock, amount));
        }
        break;
      // This script and the ones below return early, since the records of the skills they end are
      // their only trace.
      case 12:  // ends harmful effects,
        return endAll([](const Running& other) { return other.row->add == SkillEffactType::Sub; }, &records);
      case 14:  // weaker poisons,
        return endAll([&](const Running& other) { return other.isOf(13) && other.told[1] < told[1]; }, &records);
      case 21:  // and kinds of status
        return endAll([&](const Running& other) { return names(told, other.row->state); }, &records);
      case 22:  // immunity replaces a weaker one
        return endAll(
            [&](const Running& other) {
              // Both must name the same three statuses, and the new skill must not end itself. A
              // grade of 0 means no limit in `isImmuneTo`, so such an immunity is neither replaced
              // here nor does it replace a limited one.
              return &other != &skill && other.isOf(22) && other.told[4] > 0 && other.told[4] <= told[4] &&
                     std::equal(&told[1], &told[4], &other.told[1]);
            },
            &records);
      default: return;
    }
    records.push_back(record);
  }

  /// The change of the gather speed, per mille and flat; nothing if no skill changes it.
  std::optional<ValuePair> speedChange(SkillRecords& records) {
    std::optional<ValuePair> sum;
    for (const Running* skill : running({11})) {
      const double amount = strengthened(skill->told[2], *skill);
      if (!mayChangeGauge(amount)) continue;
      if (!sum) sum = {0, 0};
      *(ValType(skill->told[1]) == ValType::Ratio ? sum->ratio : sum->value) += amount;
      records.push_back(recordOf(*skill));
    }
    return sum;
  }

  double powerWithSkills(const Art& art, double moveDamage, SkillRecords& records) {
    // The ratio applies to power and move together, while a flat amount counts only by the share
    // of the kung fu: (400 + 100) * 1.2 + 100 * 0.375 = 637.5.
    double ratio = 0, value = 0;
    for (const Running* skill : running({5})) {
      (ValType(skill->told[1]) == ValType::Ratio ? ratio : value) += skill->told[2];
      records.push_back(recordOf(*skill));
    }
    return std::max((art.power + moveDamage) * std::max(1 + ratio / 1000, 0.0) + value * art.share, 0.0);
  }

  /// The skills' total increase and total decrease of a chance.
  struct Chance {
    // Kept apart because `hitChance` limits them separately. The lowered part is zero or negative.
    double raised = 0, lowered = 0;
  };
  Chance chanceOf(SkillRateType rate, SkillRecords& records) {
    Chance sum;
    for (const Running* skill : running({4})) {
      // A row holds two pairs of rate and amount. Only one pair counts per query, the first if
      // both name the same rate.
      const std::size_t at = skill->told[1] == code(rate) ? 1 : 3;
      if (skill->told[at] != code(rate)) continue;
      const double amount = skill->told[at + 1];
      (amount > 0 ? sum.raised : sum.lowered) += amount;
      records.push_back(recordOf(*skill));
    }
    if (rate == SkillRateType::Hit) sum.raised += againstEnemy(PlasterMenpaiAttr::Hit);
    if (rate == SkillRateType::Dodge) sum.raised += againstEnemy(PlasterMenpaiAttr::Dodge);
    return sum;
  }

  /// Changes of the damage dealt (16) or taken (2) multiply.
  double damageFactor(int script, SkillRecords& records) {
    double factor = 1;
    for (const Running* skill : running({script})) {
      // Changes of 200 and -100 per mille give 1.2 * 0.9 = 1.08, not 1.1.
      factor = factor * (1000 + skill->told[1]) / 1000;
      records.push_back(recordOf(*skill));
    }
    return factor;
  }

  /// Skills that start others add the records to the immediate or the lasting ones of the hit.
  void afterDamage(const Running& skill, double damage, SkillRecords& records, SkillRecords& once,
                   SkillRecords& lasting) {
    const auto& told = skill.told;
    const auto share = [&](RetoldFighter& fighter, std::size_t at, double most = INFINITY) {
      const double amount = std::min(std::ceil(damage * (std::abs(told[at + 1]) / 1000)), most);
      SkillEffectRecord record = fighter.recordOf(skill);
      const auto attr = PlayerFightAttr(told[at]);
      record.changeAttr.add(attr, fighter.change(attr, told[at + 1] < 0 ? -amount : amount));
      records.push_back(record);
    };
    if (skill.isOf(3)) return share(*this, 1);
    if (skill.isOf(6)) {  // targets are relative to the skill's user, as in its row
      // The row's target is seen from the user, but this runs on the fighter who carries the
      // skill. A part with the same target as the row therefore concerns the carrier.
      const auto isCarrier = [&](std::size_t at) { return told[at] == code(skill.row->target); };
      RetoldFighter& first = told[3] == 0 || isCarrier(3) ? *this : *enemy;
      RetoldFighter& second = told[6] != 0 && isCarrier(6) ? *this : *enemy;
      const bool isPaid = &first == &second && told[2] > 0 && told[5] < 0;  // the first part by the second
      // The first part grants no more than the second can pay: with a gain of 300 per mille, a
      // price of 600 and 100 left in the stock, the gain is at most 50.
      const double most = isPaid ? std::floor(second.get(PlayerFightAttr(told[4])) * told[2] / -told[5]) : INFINITY;
      if (told[1] != 0) share(first, 1, most);
      if (told[4] != 0) share(second, 4);
      return;
    }
    if (!roll(told[1])) return;
    records.push_back(recordOf(skill));
    for (const std::size_t at : {2, 4}) {
      if (told[at] <= 0) continue;
      const SkillRow& next = settings::Skill[static_cast<int>(told[at])];
      const bool isSameDuration = told[at + 1] == code(Duration::Base);
      start(next, skill.lv, next.type >= SkillType::ContinuePerRound ? lasting : once, false,
            isSameDuration ? std::optional(skill.turns) : std::nullopt);
    }
  }

  void afterPayment(const Running& skill, double mp, SkillRecords& records) {
    const auto attr = PlayerFightAttr(skill.told[1]);
    const double amount = std::ceil(mp * (skill.told[2] / 1000) + skill.told[3]);
    records.push_back(recordOf(skill));
    records.back().changeAttr.add(attr, change(attr, strengthened(amount, skill)));
  }

  /// The last started revival or counter-attack.
  bool rises(SkillRecords& records) {
    // Only the last one is tried. If its roll fails, earlier ones don't get a chance.
    const auto revivals = running({7});
    if (revivals.empty() || !roll(revivals.back()->told[1])) return false;
    const Running& revival = *revivals.back();
    SkillEffectRecord record = recordOf(revival);
    // Added to the current HP, which can be below zero: from -300, half of 10000 leads to 4700.
    record.changeAttr.add(Hp, change(Hp, std::floor(get(MaxHp) * revival.told[2] / 1000)));
    record.changeAttr.add(Mp, change(Mp, std::floor(get(MaxMp) * revival.told[3] / 1000)));
    records.push_back(record);
    return true;
  }
  const Running* counterattack() {
    const auto counters = running({8});
    return !counters.empty() && roll(counters.back()->told[1]) ? counters.back() : nullptr;
  }

  SkillEffectRecord recordOf(const Running& skill) const {
    return {.idx = idx, .id = skill.id, .typeId = skill.row->id};
  }

 private:
  // Set-up

  void comeAsPlayer(const PlayerFightInfo& player) {
    mPractice = player.practice;
    mSect = player.class_;
    mBuffs = {player.buffList.begin(), player.buffList.end()};
    takeAttrs(player.attrs);
    // All acupoints must be known before the kung fu are learned, because `strengthen` reads them.
    for (const auto& [meridian, opened] : player.meridianInfo) takeAcupoints(meridian, opened, player.factionLv);
    for (const auto& [slot, learned] : player.kongfuUse) {
      Art art = learn(learned);
      strengthen(art, player.weaponType);
      KongfuInfo& shown = show(slot, learned, art);
      shown.breakTimes = learned.breakTimes;
      shown.powerLv = learned.powerLv;
      shown.isBuffUp = art.isStronger;
      if (!learned.breakSlots.empty()) shown.breakSlots = learned.breakSlots;
    }
  }

  void comeAsNpc(const settings::NpcRow& npc) {
    // An NPC has no sect, buffs or acupoints, so queries for them give nothing. Its slots are
    // numbered from 1 in the order of the row.
    mPractice = npc.practice;
    takeAttrs(npc.attrs);
    for (int slot = 1; const auto& [typeId, lv, skillLv] : npc.kongfu) {
      const platform::KongfuRecord learned{.typeId = typeId, .lv = lv, .skillLv = skillLv};
      show(slot++, learned, learn(learned));
    }
  }

  void takeAttrs(const auto& attrs) {
    for (const auto& [attr, value] : attrs) mBase[attr] = value;
    mBase[Hp] = std::ceil(mBase[Hp] * info.rateHp.value_or(1));
    mBase[Mp] = std::ceil(mBase[Mp] * info.rateMp.value_or(1));
  }

  KongfuInfo& show(int slot, const platform::KongfuRecord& learned, const Art& art) {
    // The fighter keeps a copy. The report thus shows the power before buffs and shares, which the
    // constructor applies later.
    mArts.push_back(art);
    return info.kongfuList[slot] = {.typeId = learned.typeId, .lv = learned.lv, .skillLv = learned.skillLv,
                                    .damage = art.power};
  }

  /// Needles always have an effect; a meridian once all acupoints are open, and a second one with good needles in all.
  void takeAcupoints(int meridianId, const common_fun::OpenAcupoints& opened, int factionLv) {
    const settings::MeridianRow& meridian = settings::Meridian[meridianId];
    std::size_t goodNeedles = 0;
    for (const auto& [id, acupoint] : opened) {
      const settings::ItemRow* needle = settings::Item.find(acupoint.typeId);
      if (needle == nullptr) continue;
      const auto effect = settings::paramsOf<settings::NeedleParams>(needle->params);
      // The acupoint's own value takes precedence over that of the item. Effects on the same row
      // add up, also across meridians.
      mAcupoints[effect->PlasterId] += acupoint.value ? *acupoint.value : *effect->Value;
      if (needle->quality >= meridian.quality) ++goodNeedles;
    }
    const std::size_t all = settings::AcupointServer[meridianId].acupoints.size();
    if (factionLv < meridian.factionLv || opened.size() < all) return;
    mAcupoints[meridian.passBuffId1] += meridian.passVal1;
    if (goodNeedles == all) mAcupoints[meridian.passBuffId2] += meridian.passVal2;
  }

  /// Power and cost at the level, with the bonuses of the realm and of the break items.
  static Art learn(const platform::KongfuRecord& learned) {
    const settings::KongfuRow& row = settings::Kongfu[learned.typeId];
    const settings::KongfuLv& level = row.lvList[learned.lv - 1];
    Art art{.row = &row, .lv = learned.lv, .power = double(level.damage), .mp = double(level.mp)};
    if (learned.powerLv > 0) {
      const settings::KongfuPower& realm = row.powerInfo.at(learned.powerLv);
      // Only the added part of a ratio is rounded down: 1234 with 50 per mille becomes 1234 + 61 =
      // 1295.
      const auto add = [](double& figure, std::optional<ValType> type, double val) {
        if (type) figure += type == ValType::Ratio ? std::floor(figure * val / 1000) : val;
      };
      add(art.power, realm.weiliType, realm.weiliVal);
      add(art.mp, realm.mpType, realm.mpVal);
    }
    // With two breaks, all slots of stages 0 and 1 count, and of stage 2 only those already
    // filled. The stage with the number of `breakTimes` must therefore exist as well, or `at`
    // throws.
    for (int lv = 0; lv <= learned.breakTimes; ++lv)
      for (std::size_t slot = 0; slot < row.breakInfo.at(lv).needInfo.size(); ++slot) {
        if (lv == learned.breakTimes && !(slot < learned.breakSlots.size() && learned.breakSlots[slot])) continue;
        const settings::ItemRow& item = settings::Item[row.breakInfo.at(lv).needInfo[slot]];
        const auto adds = settings::paramsOf<settings::BreakParams>(item.params);
        (adds->addType == KongfuEquipAddType::Damage ? art.power : art.mp) += adds->value;
      }
    art.power = std::max(art.power, 0.0);
    art.mp = std::max(art.mp, 0.0);

    for (const int move : row.action) {
      if (std::ssize(art.moves) >= learned.skillLv) break;
      art.moves.push_back(move);
      for (const int skillId : settings::Action[move].skills) {
        const SkillType type = settings::Skill[skillId].type;
        auto& skills = type == SkillType::BeforeAttk  ? art.beforeHit
                       : type == SkillType::AfterAttk ? art.onHit
                                                      : art.lasting;
        // All learned moves contribute their skills, whichever move is shown in the battle. A
        // skill found in several moves is still listed once.
        if (std::ranges::count(skills, skillId) == 0) skills.push_back(skillId);
      }
    }
    return art;
  }

  /// Acupoints increase the power of all kung fu, of a kind, and of a kind with its matching weapon.
  void strengthen(Art& art, std::optional<WeaponType> weapon) const {
    const std::map<std::optional<WeaponType>, KongfuAttrType> kinds{{WeaponType::Hand, KongfuAttrType::Hand},
                                                                    {WeaponType::Knife, KongfuAttrType::Knife},
                                                                    {WeaponType::Sword, KongfuAttrType::Sword},
                                                                    {WeaponType::Qimen, KongfuAttrType::Qimen}};
    const KongfuAttrType kind = art.row->attrType;
    double ratio = ratioOf(BufferPlasterType::Attr, 0) + ratioOf(BufferPlasterType::KongfuAttk, code(kind));
    if (weapon && kinds.at(weapon) == kind) ratio += ratioOf(BufferPlasterType::WeaponKongfu, code(kind));
    art.isStronger = ratio > 0;
    art.power = std::floor(art.power * (1000 + ratio) / 1000);
  }

  /// Duplicate buffs count once.
  void wearBuffs() {
    // Summed over all buffs first, so each attribute is rounded only once and the buffs don't
    // build on each other.
    std::map<PlayerAttr, ValuePair> sums;
    for (const int id : mBuffs)
      for (const auto& [attr, change] : settings::Buffer[id].changeAttr) {
        auto& sum = change.valType == ValType::Ratio ? sums[attr].ratio : sums[attr].value;
        sum = sum.value_or(0) + change.val;
      }
    for (const auto& [attr, sum] : sums) {
      double& value = mBase[inFight(attr)];
      value = std::max(std::floor(value * (1000 + sum.ratio.value_or(0)) / 1000 + sum.value.value_or(0)), 0.0);
    }
    for (Art& art : mArts) {
      const KongfuAttrType kind = art.row->attrType;
      art.power = std::floor(art.power * (1000 + buffsOf(kind, BufferAddType::Damage)) / 1000);
      art.mp = std::max(std::ceil(art.mp * (1000 + buffsOf(kind, BufferAddType::Mp)) / 1000), 0.0);
    }
  }

  // Starting a skill on this fighter

  void take(const SkillRow& row, int lv, SkillRecords& records, bool isOfBuff, std::optional<int> turns) {
    const Told& known = toldOf(row, lv);
    if (isImmune(row, known)) {
      records.push_back({.idx = idx, .id = nextId(), .typeId = row.id, .actionType = SkillState::Immuno});
      return;
    }
    Running made{.row = &row, .lv = lv, .told = known.params, .isOfBuff = isOfBuff};
    // Read before the new run enters the list. On a restart the old run is still in force, so only
    // the difference to it is reported.
    if (made.isOf(1)) made.was = {get(PlayerFightAttr(made.told[1])), get(PlayerFightAttr(made.told[4]))};
    const auto before = std::ranges::find(mRunning, &row, &Running::row);
    const bool hasActed = before != mRunning.end() && row.type == SkillType::ContinuePerRound && !isOfBuff;
    if (before != mRunning.end()) {  // restarted
      made.id = before->id;
      // The id stays the same, but the skill moves to the end, where `rises` and `counterattack`
      // look for the last started one.
      mRunning.splice(mRunning.end(), mRunning, before);
    } else {
      made.id = nextId();
      mRunning.emplace_back();
    }
    // Here `enemy` is the one who started the skill. His 300 per mille for the status against 100
    // of this fighter give a strength of 200.
    if (row.state && row.target == TargetType::Enemy)
      made.strength = enemy->ratioOf(BufferPlasterType::StateAttk, code(*row.state)) -
                      ratioOf(BufferPlasterType::StateDef, code(*row.state));
    // A random number is drawn only if no duration was handed over and the row has a longest one.
    if (turns)
      made.turns = *turns;
    else if (known.mostTurns != 0)
      made.turns = static_cast<int>(Layer::current().random().between(known.fewestTurns, known.mostTurns));
    // A skill of the first type works in the turn of its start, so that turn counts. The others
    // get one more: a duration of 2 ends with the second call of `endTurn` for the former and with
    // the third for the latter.
    made.turnsLeft = row.type == SkillType::ContinuePerRound ? made.turns : made.turns + 1;
    Running& skill = mRunning.back() = made;

    const std::size_t from = records.size();
    if (!hasActed) work(skill, records);
    if (isSeal(row)) {
      mSealedIn = mTurn;
      // Sealed in turn 5 with 3 turns left, the fighter can be sealed again from turn 5 + 3 + 20 =
      // 28.
      mSealableFrom = std::max(mSealableFrom, mTurn + skill.turnsLeft + kSealRest);
    }
    if (row.state == SkillEffectState::Stop && skill.told[4] != 0) answers.push_back(static_cast<int>(skill.told[4]));
    if (skill.isLasting())
      tellStart(skill, records, from);
    else if (isDone(skill))
      endAll([&](const Running& other) { return &other == &skill; });
  }

  /// Marks the first record of a lasting skill with its start.
  void tellStart(const Running& skill, SkillRecords& records, std::size_t from) const {
    while (from < records.size() && records[from].id != skill.id) ++from;
    if (from == records.size()) records.push_back(recordOf(skill));
    records[from].actionType = SkillState::Start;
    records[from].lv = skill.lv;
    records[from].rounds = skill.turns;
    if (skill.isOfBuff) records[from].buffEffect = 1;
  }

  /// Whether a one-off skill has no further effect.
  static bool isDone(const Running& skill) {
    // A changed stock stays changed without the skill. Any other attribute needs the skill to run
    // on until the hit or the action ends.
    if (skill.isOf(1)) return isStock(PlayerFightAttr(skill.told[1]));
    return std::set{9, 10, 12, 14, 19, 21}.contains(skill.row->scriptId);
  }

  static bool isSeal(const SkillRow& row) {
    return row.state == SkillEffectState::Stop || row.state == SkillEffectState::Disarm;
  }

  bool isImmune(const SkillRow& row, const Told& known) {
    // In the turn of the seal itself another one can still follow. The rest begins with the next
    // turn.
    const bool isResting = mSealedIn < mTurn && mTurn < mSealableFrom;
    // For a stop the limit is tested one turn ahead: a fighter who last acted in turn 5 can't be
    // stopped in turn 7, since 8 - 5 is more than 2.
    const int worksIn = row.state == SkillEffectState::Stop ? mTurn + 1 : mTurn;
    if (isSeal(row) && (isResting || isWaiting(worksIn))) return true;
    return isImmuneTo(row.state, row.state == SkillEffectState::Stop ? known.params[3] : 0);
  }
  bool isImmuneTo(std::optional<SkillEffectState> state, double grade = 0) {
    return std::ranges::any_of(running({22}), [&](const Running* skill) {
      // An immunity of grade 0 covers all grades. Any other works up to and including its own.
      return names(skill->told, state) && (skill->told[4] == 0 || grade <= skill->told[4]);
    });
  }

  /// Whether the first three parameters contain the status.
  static bool names(const std::array<double, 9>& told, std::optional<SkillEffectState> state) {
    return state && std::count(&told[1], &told[4], code(*state)) != 0;
  }

  void endAll(const std::function<bool(const Running&)>& isMeant, SkillRecords* records = nullptr) {
    for (auto next = mRunning.begin(); next != mRunning.end();) {
      // `next` moves on first, because `splice` takes the element into the other list together
      // with its iterator.
      const auto skill = next++;
      if (!isMeant(*skill)) continue;
      if (records != nullptr && skill->isLasting()) {
        records->push_back(recordOf(*skill));
        records->back().actionType = SkillState::Stop;
      }
      skill->isOver = true;
      mOver.splice(mOver.end(), mRunning, skill);
    }
  }

  // One fighter gets odd ids and the other even ones, so the two never share an id.
  int nextId() { return mLastId += 2; }

  // Limits of skills

  static bool isStock(PlayerFightAttr attr) { return attr == Hp || attr == Mp || attr == AttkValue; }
  static PlayerFightAttr greatest(PlayerFightAttr attr) { return attr == Hp ? MaxHp : attr == Mp ? MaxMp : attr; }

  static double shareOf(double whole, double perMille) {
    // Rounds towards zero: -30 per mille of 1050 is -31.
    const double share = std::floor(whole * std::abs(perMille) / 1000);
    return perMille < 0 ? -share : share;
  }

  /// Acupoints can reduce a change to zero, but not reverse it.
  static double strengthened(double amount, const Running& skill) {
    // Rounds down, so a loss of 100 with a strength of 5 becomes 101. With a strength of -1500, a
    // gain of 100 would turn into -50 and is set to 0.
    const double changed = std::floor(amount * (1000 + skill.strength) / 1000);
    return amount > 0 ? std::max(changed, 0.0) : std::min(changed, 0.0);
  }

  /// The change described by three parameters from a position on: attribute, ratio or flat, and value.
  double changeAttr(const Running& skill, std::size_t at) {
    const auto attr = PlayerFightAttr(skill.told[at]);
    // The skill is already in the list, so `get` includes it. Dividing the position by 4 maps 1 to
    // the first old value and 4 to the second.
    if (!isStock(attr)) return get(attr) - skill.was[at / 4];
    double amount = skill.told[at + 2];
    if (ValType(skill.told[at + 1]) == ValType::Ratio) amount = shareOf(std::max(get(attr), 0.0), amount);
    return change(attr, strengthened(amount, skill));
  }

  /// Whether the fighter can't be delayed further in a turn, if he doesn't act before it.
  bool isWaiting(int turn) const { return !mActedIn || turn - *mActedIn > kMaxWaited; }
  // A loss delays this fighter and a gain delays his enemy, so the one concerned must not have
  // waited too long. One who hasn't acted yet counts as waiting, so his first action can't be
  // delayed.
  bool mayChangeGauge(double amount) const { return !(amount < 0 ? this : enemy)->isWaiting(mTurn); }

  ByCode<PlayerFightAttr, double> mBase{};  // initial attributes
  double mHp = 0, mMp = 0;
  std::optional<int> mSect;
  std::map<KongfuAttrType, int> mPractice;
  std::map<int, double> mAcupoints;  // by row of `Plaster`
  std::set<int> mBuffs;

  std::vector<Art> mArts;
  std::size_t mNextArt = 0;
  std::size_t mTried = 0;                // since the last strike
  double mCarried = 0;                   // gained meanwhile, added after the strike
  std::map<double, int> mTriesForCombo;  // by chance

  // Running skills are in the order of their last start. `mOver` is never emptied, which keeps the
  // ended ones alive.
  std::list<Running> mRunning, mOver;
  int mLastId;
  int mTurn = 0;
  std::optional<int> mActedIn;           // the turn of the last action
  int mSealedIn = 0, mSealableFrom = 0;  // turns
};

}  // namespace kx::retelling
