#pragma once

#include "base/format.hpp"
#include "base/loop.hpp"
#include "common_fun/meridian.hpp"
#include "fight/report.hpp"
#include "global/Fight.hpp"

#include <variant>

/// A battle between two sides. It is simulated to the end in one call, which produces a report for the client to show.
/// Both sides fill their gauges, and the first full one acts. The formulas are in `global::Fight`; README.md describes
/// the fighters.
namespace kx::fight {

using platform::Fighter;
using platform::FightKongfu;

/// A player's state at the start of a battle.
struct PlayerFightInfo {
  std::map<egame::PlayerFightAttr, double> attrs;   // including HP and MP
  std::map<int, platform::KongfuRecord> kongfuUse;  // by slot
  int factionLv = 0;
  common_fun::MeridianInfo meridianInfo;
  std::optional<egame::WeaponType> weaponType;
  std::map<egame::KongfuAttrType, int> practice;
  std::vector<int> buffList;
  std::optional<int> class_;
};
BOOST_DESCRIBE_STRUCT(PlayerFightInfo, (), (attrs, kongfuUse, factionLv, meridianInfo, weaponType, practice, buffList,
                                            class_))

/// A player, or the id of an opponent's row.
using FightInfo = std::variant<const PlayerFightInfo*, int>;

struct FightOutcome {
  bool isWin;  // for side A
  Rounds rounds;
  double rateHp;  // the winner's remaining share, with which the next battle would start
  double rateMp;
};

/// Traces the steps of a battle. It does nothing; give it a body for debugging.
template <class... Args>
void combatLog(Format /*format*/, const Args&... /*args*/) {}

class CFight : public Class<CFight> {
 public:
  /// Fills in the two records, which must outlive the battle. Throws if an opponent has no row, without changing them.
  CFight(ObjInfo& objInfoA, FightInfo fightInfoA, ObjInfo& objInfoB, FightInfo fightInfoB);

  /// Runs the battle. Can be called only once.
  FightOutcome start();

  const ObjInfo& getAInfo() const { return *mObjA; }
  const ObjInfo& getBInfo() const { return *mObjB; }

 private:
  struct Pair {
    Fighter& actor;
    Fighter& other;
  };
  /// A hit. `kongfu` is null for a plain attack; in a counter-attack it is the other side's.
  struct Hit {
    Fighter& attacker;
    Fighter& defender;
    const FightKongfu* kongfu;
    AttackEntry& entry;
    bool isCarom;
    int lv() const { return kongfu == nullptr ? 0 : kongfu->lv; }
  };

  // Every step that changes HP calls `isEnd`. Once the battle is over, the remaining steps do nothing.

  void doAction();
  bool nextRound(ReadyEvent& ready);
  Pair getFightObject(const ReadyEvent& ready);

  void fire(RoundReport& report, const Pair& fighters);
  void startBufferSkill(Fighter& holder, Fighter& other, SkillRecords& records);
  void doContinueSkill(const Pair& fighters, SkillRecords& records);
  void clearSkill(const Pair& fighters, SkillRecords& records);
  void doUseMpInfo(Fighter& fighter, double mp, SkillRecords& records);
  void strike(RoundReport& report, const Pair& fighters, const FightKongfu* kongfu);
  void cast(AttackEntry& entry, const Pair& fighters, const FightKongfu& kongfu);

  bool attk(Fighter& attacker, Fighter& defender, const FightKongfu* kongfu, AttackEntries& entries, bool isAttkBack);
  bool isDodged(const Hit& hit);
  bool land(const Hit& hit);
  double damageOf(const Hit& hit, global::Fight::Strike& strike, bool isCrit);
  double rateOf(const Hit& hit, egame::SkillRateType rate, double base);
  double doDamageBefore(Fighter& fighter, egame::DamageAttkType role, double damage, SkillRecords& records);
  void doDamageAfter(Fighter& fighter, egame::DamageAttkType role, double damage, AttackEntry& entry);
  void finish(const Hit& hit);

  void doSkill(int typeId, int lv, Fighter& self, Fighter& other, Fighter::Start how, SkillRecords& records);
  void doSkillTable(std::span<const int> skills, SkillRecords& records, int lv, Fighter& self, Fighter& other);
  bool isEnd(SkillRecords& records);
  bool revive(Fighter& fighter, const ObjInfo& info, SkillRecords& records);
  bool isAhead() const;
  AttackEntry& newEntry(AttackEntries& entries);
  SkillRecords& begin(std::optional<SkillRecords>& list) { return list.emplace(mFightResult.memory()); }

  std::unique_ptr<Fighter> mFightInfoA, mFightInfoB;
  ObjInfo* mObjA;
  ObjInfo* mObjB;
  Rounds mFightResult;
  std::optional<egame::ObjType> mLastActor;
  double mTime = 0;  // milliseconds
  int mRound = 0;
  bool mIsOver = false;
  bool mIsWin = false;  // side A
  KX_FIELDS(CFight, mFightResult, mTime, mRound, mIsWin)
};

}  // namespace kx::fight
