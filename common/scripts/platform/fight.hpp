#pragma once

#include "base/error.hpp"
#include "base/state_layout.hpp"
#include "base/value.hpp"
#include "consts/egame.hpp"

#include <boost/container/flat_map.hpp>
#include <boost/container/small_vector.hpp>

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <memory_resource>
#include <optional>
#include <span>
#include <vector>

namespace kx::sc_skill {
class CScSkill;
}
namespace kx::settings {
struct SkillRow;
}

/// What a battle needs from its host: fighters and their kung fu. The battle and the skill scripts decide what happens,
/// when and to whom; a fighter keeps the skills that run on it and computes their total effect.
namespace kx::platform {

/// Changes by attribute, at most two for one effect.
class AttrChanges {
 public:
  struct Change {
    egame::PlayerFightAttr attr{};
    double amount = 0;
  };

  AttrChanges() = default;
  AttrChanges(egame::PlayerFightAttr attr, double amount) { add(attr, amount); }

  /// Changes of one attribute add up.
  void add(egame::PlayerFightAttr attr, double amount) {
    std::uint32_t at = 0;
    while (at < mCount && mChanges[at].attr != attr) ++at;
    if (at == mChanges.size()) throw Error("an effect changes two attributes at most");
    mCount = std::max(mCount, at + 1);
    mChanges[at] = {attr, mChanges[at].amount + amount};
  }
  bool empty() const { return mCount == 0; }
  const Change* begin() const { return mChanges.data(); }
  const Change* end() const { return begin() + mCount; }

  Value toValue() const;  // both are defined in fight/report.cpp
  static AttrChanges fromValue(const Value& value);

 private:
  std::uint32_t mCount = 0;
  std::array<Change, 2> mChanges;
};

/// What an effect did, as a battle report states it.
struct SkillEffectRecord {
  egame::ObjType idx{};  // the side that `changeAttr` applies to: as a rule the one that carries the effect
  int id = 0;            // of the running skill
  int typeId = 0;        // of its row
  AttrChanges changeAttr{};
  AttrChanges changeAttrElse{};  // on the other side
  std::optional<egame::SkillState> actionType{};
  // When a lasting effect starts:
  std::optional<int> lv{};
  std::optional<int> rounds{};      // its duration in turns
  std::optional<int> buffEffect{};  // 1 if a buff of the fighter caused it
};
BOOST_DESCRIBE_STRUCT(SkillEffectRecord, (),
                      (idx, id, typeId, changeAttr, changeAttrElse, actionType, lv, rounds, buffEffect))
using SkillRecords = std::pmr::vector<SkillEffectRecord>;

/// A row of `Skill` at a level, with everything that depends on the level precomputed.
struct LeveledSkill {
  const settings::SkillRow* row = nullptr;
  int lv = 0;
  sc_skill::CScSkill* script = nullptr;
  std::shared_ptr<const void> params;  // the script's parameters, of its own type
  int minRounds = 0;  // turns of a lasting effect
  int maxRounds = 0;
  int stateLv = 0;  // the grade of a seal
  int touchId = 0;  // the skill with which a sealed fighter answers
};

class Fighter;

/// A skill that runs on a fighter.
struct Skill {
  const LeveledSkill* of = nullptr;
  int id = 0;  // unique in the battle
  int duration = 0;
  double exRatio = 0;  // what acupoint effects add: per mille,
  double exValue = 0;  // and a flat amount
  bool isRunning = false;
  bool isNew = true;    // it started in this turn
  bool isDone = false;  // it took effect when it was placed
  Fighter* holder = nullptr;
  Fighter* opponent = nullptr;

  const settings::SkillRow& row() const { return *of->row; }
};

/// A copy to iterate over, since skills may end during the loop.
using Skills = boost::container::small_vector<Skill*, 12>;

/// A change per mille and a flat amount.
struct ValuePair {
  std::optional<double> ratio;
  std::optional<double> value;
};

/// A kung fu that somebody has learned.
struct KongfuRecord {
  int typeId = 0;
  int lv = 1;
  int skillLv = 0;  // how many of its moves are learned
  int breakTimes = 0;
  std::vector<bool> breakSlots{};  // which slots are filled for the next break
  int powerLv = 0;                 // its realm
};
BOOST_DESCRIBE_STRUCT(KongfuRecord, (), (typeId, lv, skillLv, breakTimes, breakSlots, powerLv))

/// A kung fu in battle.
class FightKongfu {
 public:
  virtual ~FightKongfu() = default;
  /// Chooses the move for this action, and with it the skills.
  virtual void isDoAction() = 0;

  int typeId = 0;
  int lv = 0;
  egame::KongfuAttrType attrType{};
  double mp = 0;  // cost of one use
  double damage = 0;
  double share = 1;               // of power that skills add, counted in a hit
  bool isBuffUp = false;          // whether acupoint effects raise its power
  std::span<const int> activeId;  // the other kung fu that it requires
  bool isActive = true;
  bool isIdle = false;                  // it neither strikes nor starts a skill
  std::span<const int> beforeSkills;    // start before the hit test
  std::span<const int> doingSkills;     // start when the hit lands
  std::span<const int> continueSkills;  // lasting ones, start after the damage
  std::optional<int> actionId;
  double actionDamage = 0;
};

/// By row of `Plaster`.
using AcupointBuffs = boost::container::flat_map<int, double>;

/// What a fighter is made from.
struct FighterRecord {
  ByCode<egame::PlayerFightAttr, double> attrs{};  // HP and MP are the initial ones
  std::vector<std::unique_ptr<FightKongfu>> kongfuUse{};
  const std::map<egame::KongfuAttrType, int>& practice;
  AcupointBuffs acupointBuff;
  std::span<const int> buffList;
  std::optional<int> class_;
};

class Fighter {
 public:
  virtual ~Fighter() = default;
  /// Sets the opponent, before the battle begins.
  virtual void face(Fighter& opponent) = 0;

  egame::ObjType getIdx() const { return mIdx; }
  std::optional<int> getClass() const { return mClass; }
  /// The current value, with all effects.
  double getAttr(egame::PlayerFightAttr attr) const { return mValues[attr]; }
  /// The value at the start of the battle.
  double getBaseAttr(egame::PlayerFightAttr attr) const { return mAttrs[attr]; }
  void setAttr(egame::PlayerFightAttr attr, double value) { mValues[attr] = value; }
  /// Returns the actual change, after clamping to the fighter's bounds.
  virtual double changeAttr(egame::PlayerFightAttr attr, double change) = 0;

  // Kung fu

  /// Chooses the kung fu for this action; null if there is none. Called once per action.
  virtual FightKongfu* getKongfu() = 0;
  virtual double getPracticeLv(egame::KongfuAttrType kind) const = 0;
  /// The sum that buffs add to a chance when this kung fu is used.
  virtual double getBaseRate(egame::SkillRateType rate, const FightKongfu& kongfu) const = 0;
  /// Rolls whether a combo follows.
  virtual bool getCaromResult(double chance) = 0;
  /// The sums of the acupoint effects of a kind; without `attrTwo`, over all its values.
  virtual std::optional<ValuePair> getAcupointBuff(egame::BufferPlasterType kind, int attrOne,
                                                   int attrTwo = -1) const = 0;

  // Skills

  struct BufferSkill {
    int skillId;
    int lv;
  };
  /// The skills that start on every action.
  virtual std::span<const BufferSkill> getBufferSkill() const = 0;
  struct Start {
    std::optional<int> duration{};  // overrides the skill's own
    bool isBuff = false;            // one of `getBufferSkill`
  };
  /// Starts a skill of this fighter, on itself or on `other`, according to the row's target.
  virtual void startSkill(const LeveledSkill& skill, Fighter& other, Start how, SkillRecords& records) = 0;
  /// Ends a skill that runs on this fighter.
  virtual void stopSkill(Skill& skill) = 0;
  /// Ends one-off skills: after a hit those that it started, at the end of the action those of buffs too.
  virtual void clearOnceSkill(bool isHit) = 0;
  /// Called after each round. At the end of a turn, counts it and ends the lasting skills that have expired.
  virtual void clearContinueSkill(SkillRecords& records) = 0;
  /// Removes and returns the skills that a hit triggers.
  virtual std::vector<int> takeTouchSkill() = 0;

  virtual Skills getAllSkill() = 0;
  /// The lasting skills.
  virtual Skills getBufferList() = 0;
  virtual Skills getUseMpInfo() = 0;
  virtual Skills getDamageInfo(egame::DamageType when, egame::DamageAttkType role) = 0;
  /// The poisons that an antidote of this strength ends.
  virtual Skills getToxicosis(double strength) = 0;
  virtual Skill* getDieInfo() = 0;
  virtual Skill* getAttkBackInfo() = 0;
  /// The skill that seals this kind of kung fu, and no other kind.
  virtual Skill* getForbidInfo(egame::BufferKongfuType kind) = 0;

  // Total effects of the running skills, each of which adds its record

  virtual ValuePair getSpeedInfo(SkillRecords& records) = 0;
  /// `ratio` is a factor.
  virtual ValuePair getWeiliInfo(SkillRecords& records) = 0;
  struct Rate {
    double buff = 0;
    double debuff = 0;  // negative
    double sum() const { return buff + debuff; }
  };
  virtual Rate getStateRate(egame::SkillRateType rate, std::optional<int> enemyClass, SkillRecords& records) = 0;

  // Effects that scripts register for a skill running on this fighter, until the skill ends

  /// Returns the changes that took effect at once.
  virtual AttrChanges setAttrInfo(Skill& skill, egame::PlayerFightAttr attr, egame::ValType valType, double value) = 0;
  virtual void setDamageInfo(Skill& skill, egame::DamageType when, egame::DamageAttkType role) = 0;
  virtual void setStateRate(Skill& skill, egame::SkillRateType rate, double value) = 0;
  virtual void setWeiliInfo(Skill& skill, egame::ValType valType, double value) = 0;
  virtual void setSpeedInfo(Skill& skill, egame::ValType valType, double value) = 0;
  virtual void setForbidInfo(Skill& skill, egame::BufferKongfuType kind) = 0;
  virtual void setUseMpInfo(Skill& skill) = 0;
  virtual void setDieInfo(Skill& skill) = 0;
  virtual void setAttkBackInfo(Skill& skill) = 0;
  virtual void setToxicosis(Skill& skill, double degree) = 0;
  virtual void addImmunoState(Skill& skill, egame::SkillEffectState state, std::optional<double> level) = 0;

 protected:
  Fighter(egame::ObjType idx, std::optional<int> class_) : mIdx(idx), mClass(class_) {}

  ByCode<egame::PlayerFightAttr, double> mAttrs{}, mValues{};

 private:
  egame::ObjType mIdx;
  std::optional<int> mClass;
};

class FightObjects {
 public:
  virtual ~FightObjects() = default;
  /// The player whose kung fu it is: his acupoint effects and weapon.
  struct Wielder {
    const AcupointBuffs& acupointBuff;
    std::optional<egame::WeaponType> weaponType;
  };
  virtual std::unique_ptr<FightKongfu> newKongfu(const KongfuRecord& record, const Wielder* player) = 0;
  virtual std::unique_ptr<Fighter> newFighter(FighterRecord record, egame::ObjType idx) = 0;
};

/// A queue of events for players, which the host applies later.
class PlayerEvents {
 public:
  virtual ~PlayerEvents() = default;
  virtual void insertPlr(std::int64_t playerId, const RecordRef& event) = 0;
};

}  // namespace kx::platform
