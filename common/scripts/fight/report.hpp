#pragma once

#include "base/convert.hpp"
#include "platform/fight.hpp"

/// The report of a battle, which the server creates and the client replays. Lists are in chronological order; an empty
/// one can be absent. HP and MP can be computed from the report alone: each number is the actual change, so the sums
/// don't depend on the order. The gauge also depends on rules, see `host::Replay`.
namespace kx::fight {

using platform::SkillEffectRecord;
using platform::SkillRecords;

/// A kung fu as the client shows it. Only players have the last four fields.
struct KongfuInfo {
  int typeId = 0;
  int lv = 0;
  int skillLv = 0;
  double damage = 0;
  std::optional<int> breakTimes{};
  std::optional<int> powerLv{};
  std::optional<bool> isBuffUp{};
  std::optional<std::vector<bool>> breakSlots{};
};
BOOST_DESCRIBE_STRUCT(KongfuInfo, (), (typeId, lv, skillLv, damage, breakTimes, powerLv, isBuffUp, breakSlots))

/// A side of a battle. The caller sets the first and the third group; the battle fills in the second and clears the
/// third.
struct ObjInfo {
  egame::FightObjType type{};
  std::optional<std::int64_t> id{};
  std::optional<int> class_{};
  std::optional<egame::Sex> sex{};
  std::optional<int> titleId{};
  std::optional<int> titleLv{};

  std::optional<double> maxHp{};
  std::optional<double> maxMp{};
  std::map<int, KongfuInfo> kongfuList{};  // by slot
  std::optional<bool> buffSign{};          // whether it has a bonus against the other side's sect

  std::optional<double> rateHp{};  // the shares of HP and MP that it starts with
  std::optional<double> rateMp{};
  std::optional<double> fight{};  // fighting power, the tie-breaker between players when time runs out
};
BOOST_DESCRIBE_STRUCT(ObjInfo, (), (type, id, class_, sex, titleId, titleLv, maxHp, maxMp, kongfuList, buffSign, rateHp,
                                    rateMp, fight))

/// A side's gauge before an action. Speeds are per millisecond. If neither side could gather, only `speed` and
/// `effectSkill` are set.
struct GatherState {
  double speed = 0;
  std::optional<double> value;  // the gauge
  std::optional<double> hp;
  std::optional<double> mp;
  std::optional<double> hpSpeed;
  std::optional<double> mpSpeed;
  std::optional<SkillRecords> effectSkill;
};
BOOST_DESCRIBE_STRUCT(GatherState, (), (speed, value, hp, mp, hpSpeed, mpSpeed, effectSkill))

/// The next actor and the time in milliseconds. If neither side could gather, `idx` is the last actor.
struct ReadyEvent {
  double time = 0;
  std::optional<egame::ObjType> idx;
  std::optional<std::array<GatherState, 2>> objs;  // by side; absent if a gauge was already full
};
BOOST_DESCRIBE_STRUCT(ReadyEvent, (), (time, idx, objs))

/// The flags of a hit.
class HitSigns {
 public:
  void add(egame::FightValType sign) { mSigns |= 1u << code(sign); }
  bool has(egame::FightValType sign) const { return (mSigns >> code(sign) & 1) != 0; }

  Value toValue() const;
  static HitSigns fromValue(const Value& value);

 private:
  std::uint32_t mSigns = 0;
};

/// A hit, or the effects of a kung fu that doesn't strike.
struct AttackEntry {
  std::optional<SkillRecords> onceSkill;  // immediate effects
  std::optional<SkillRecords> doSkill;    // lasting effects that started
  HitSigns sign;
  std::optional<double> damage;   // the change of the target's HP
  std::optional<bool> beforeDie;  // paying the MP ended the battle
};
BOOST_DESCRIBE_STRUCT(AttackEntry, (), (onceSkill, doSkill, sign, damage, beforeDie))
using AttackEntries = std::pmr::vector<AttackEntry>;

struct ActionReport {
  std::optional<double> mp;  // paid, negative
  std::optional<int> kongfuId;
  std::optional<int> actionId;
  AttackEntries attk;
};
BOOST_DESCRIBE_STRUCT(ActionReport, (), (mp, kongfuId, actionId, attk))

/// A counter-attack, with the kung fu of the attack.
struct AttkBackReport {
  egame::ObjType idx{};
  int typeId = 0;  // the skill that triggered it
  std::optional<int> kongfuId;
  std::optional<int> actionId;
  AttackEntries attk;
};
BOOST_DESCRIBE_STRUCT(AttkBackReport, (), (idx, typeId, kongfuId, actionId, attk))

struct RoundReport {
  ReadyEvent ready;
  std::optional<SkillRecords> beforeSkill;    // skills of buffs
  std::optional<SkillRecords> continueSkill;  // lasting effects that ran
  std::optional<ActionReport> action;
  std::optional<AttkBackReport> attkBack;
  std::optional<SkillRecords> clearSkill;  // lasting effects that ended
};
BOOST_DESCRIBE_STRUCT(RoundReport, (), (ready, beforeSkill, continueSkill, action, attkBack, clearSkill))

/// The rounds of a battle, with the memory of all their lists.
class Rounds {
 public:
  /// For the lists of this report.
  std::pmr::memory_resource* memory() { return &mContent->memory; }
  RoundReport& add() { return mContent->rounds.emplace_back(); }
  RoundReport& last() { return mContent->rounds.back(); }

  std::size_t size() const { return mContent->rounds.size(); }
  const RoundReport& operator[](std::size_t at) const { return mContent->rounds[at]; }
  auto begin() const { return mContent->rounds.begin(); }
  auto end() const { return mContent->rounds.end(); }

  Value toValue() const;
  static Rounds fromValue(const Value& value);

 private:
  struct Content {  // enough for a typical battle
    std::pmr::monotonic_buffer_resource memory{std::size_t{64} << 10};
    std::pmr::vector<RoundReport> rounds{&memory};
    Content() { rounds.reserve(48); }
  };
  std::unique_ptr<Content> mContent = std::make_unique<Content>();
};

/// A battle as the client receives it.
struct FightReport {
  ObjInfo attkInfo;
  ObjInfo defInfo;
  Rounds fightInfo;
};
BOOST_DESCRIBE_STRUCT(FightReport, (), (attkInfo, defInfo, fightInfo))

}  // namespace kx::fight
