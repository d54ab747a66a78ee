#pragma once

#include "base/format.hpp"
#include "base/loop.hpp"
#include "common_fun/meridian.hpp"
#include "fight/report.hpp"
#include "global/Fight.hpp"

#include <variant>

/// A battle between two sides. It is fought to its end in one call and leaves a report, from which the client shows
/// it. Each side gathers; whoever's gauge is full first acts. The formulas are in `global::Fight`; the fighters are
/// told of in README.md.
namespace kx::fight {

using platform::Fighter;
using platform::FightKongfu;

/// What a player brings into a battle.
struct PlayerFightInfo {
  std::map<egame::PlayerFightAttr, double> attrs;   // HP and MP are there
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

/// Who fights: a player, or an opponent by the id of his row.
using FightInfo = std::variant<const PlayerFightInfo*, int>;

struct FightOutcome {
  bool isWin;  // for side A
  Rounds rounds;
  double rateHp;  // what the winner has left, as a share of what he would start the next battle with
  double rateMp;
};

/// Where the battle tells its steps. Nothing is recorded; who looks for a fault gives it a body.
template <class... Args>
void combatLog(Format /*format*/, const Args&... /*args*/) {}

class CFight : public Class<CFight> {
 public:
  /// Fills in the two records, which must outlive the battle. An opponent without a row raises an error, and nothing
  /// has changed.
  CFight(ObjInfo& objInfoA, FightInfo fightInfoA, ObjInfo& objInfoB, FightInfo fightInfoB);

  /// Fights the battle, once.
  FightOutcome start();

  const ObjInfo& getAInfo() const { return *mObjA; }
  const ObjInfo& getBInfo() const { return *mObjB; }

 private:
  struct Pair {
    Fighter& actor;
    Fighter& other;
  };
  /// One side's hit on the other, with the kung fu that one of them uses.
  struct Hit {
    Fighter& attacker;
    Fighter& defender;
    const FightKongfu* kongfu;
    AttackEntry& entry;
    bool isCarom;
    int lv() const { return kongfu == nullptr ? 0 : kongfu->lv; }
  };

  // Whatever changes HP asks `isEnd`. Once the battle is over, no further step does anything, and its report stays as
  // it stands.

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
  bool rises(Fighter& fighter, const ObjInfo& info, SkillRecords& records);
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
