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

/// What a battle asks of its host: fighters and their kung fu. The battle and the skill scripts say what happens, when
/// and to whom; a fighter keeps the skills that run on it and works out what they come to.
namespace kx::platform {

/// Changes by attribute. An effect changes two at most.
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

  Value toValue() const;
  static AttrChanges fromValue(const Value& value);

 private:
  std::uint32_t mCount = 0;
  std::array<Change, 2> mChanges;
};

/// What an effect did, as the report of a battle tells it.
struct SkillEffectRecord {
  egame::ObjType idx{};  // the side that `changeAttr` is about: as a rule the one that carries the effect
  int id = 0;            // of the running skill
  int typeId = 0;        // of its row
  AttrChanges changeAttr{};
  AttrChanges changeAttrElse{};  // on the other side
  std::optional<egame::SkillState> actionType{};
  std::optional<int> lv{};          // when a lasting effect starts: its level,
  std::optional<int> rounds{};      // how long it lasts,
  std::optional<int> buffEffect{};  // and 1 where a buff of the fighter brought it
};
BOOST_DESCRIBE_STRUCT(SkillEffectRecord, (),
                      (idx, id, typeId, changeAttr, changeAttrElse, actionType, lv, rounds, buffEffect))
using SkillRecords = std::pmr::vector<SkillEffectRecord>;

/// A row of `Skill` at a level, with everything that depends on the level worked out.
struct LeveledSkill {
  const settings::SkillRow* row = nullptr;
  int lv = 0;
  sc_skill::CScSkill* script = nullptr;
  std::shared_ptr<const void> params;  // what the script is told, in its own form
  int minRounds = 0;  // of a lasting effect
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
  double exRatio = 0;  // how acupoint effects strengthen or weaken it: per mille,
  double exValue = 0;  // and by an amount
  bool isRunning = false;
  bool isNew = true;    // it started in this round
  bool isDone = false;  // it did its work when it was placed
  Fighter* holder = nullptr;
  Fighter* opponent = nullptr;

  const settings::SkillRow& row() const { return *of->row; }
};

/// Skills to walk over, of which some may end on the way.
using Skills = boost::container::small_vector<Skill*, 12>;

/// A share per mille and an amount.
struct ValuePair {
  std::optional<double> ratio;
  std::optional<double> value;
};

/// A kung fu as somebody has learned it.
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
  double mp = 0;  // what one use costs
  double damage = 0;
  bool isBuffUp = false;          // whether acupoint effects raise its power
  std::span<const int> activeId;  // the kung fu that it needs beside it
  bool isActive = true;
  bool isIdle = false;  // it neither strikes nor brings a skill
  std::span<const int> beforeSkills;    // start before the hit test,
  std::span<const int> doingSkills;     // when the hit lands,
  std::span<const int> continueSkills;  // and after the damage, to last
  std::optional<int> actionId;
  double actionDamage = 0;
};

/// By row of `Plaster`.
using AcupointBuffs = boost::container::flat_map<int, double>;

/// What a fighter is made from.
struct FighterRecord {
  std::array<double, 19> attrs{};  // by `PlayerFightAttr`; HP and MP are what it starts with
  std::vector<std::unique_ptr<FightKongfu>> kongfuUse{};
  const std::map<egame::KongfuAttrType, int>& practice;
  AcupointBuffs acupointBuff;
  std::span<const int> buffList;
  std::optional<int> class_;
};

class Fighter {
 public:
  virtual ~Fighter() = default;
  /// Tells it whom it fights, before the battle begins.
  virtual void face(Fighter& opponent) = 0;

  egame::ObjType getIdx() const { return mIdx; }
  std::optional<int> getClass() const { return mClass; }
  /// With everything that changes it now.
  double getAttr(egame::PlayerFightAttr attr) const { return mValues[code(attr)]; }
  /// As the fighter came into the battle.
  double getBaseAttr(egame::PlayerFightAttr attr) const { return mAttrs[code(attr)]; }
  void setAttr(egame::PlayerFightAttr attr, double value) { mValues[code(attr)] = value; }
  /// Gives the change that the fighter's bounds left of it.
  virtual double changeAttr(egame::PlayerFightAttr attr, double change) = 0;

  // Kung fu

  /// The kung fu for this action, or nothing. It is asked for once an action.
  virtual FightKongfu* getKongfu() = 0;
  virtual double getPracticeLv(egame::KongfuAttrType kind) const = 0;
  /// What buffs add to a chance when this kung fu is used.
  virtual double getBaseRate(egame::SkillRateType rate, const FightKongfu& kongfu) const = 0;
  /// Whether a combo follows.
  virtual bool getCaromResult(double chance) = 0;
  /// The sums of the acupoint effects of a kind; without a second key, those of all second keys.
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
    std::optional<int> duration{};  // in place of the skill's own
    bool isBuff = false;            // one of `getBufferSkill`
  };
  /// Starts a skill of this fighter, on itself or on the other, as the row says.
  virtual void startSkill(const LeveledSkill& skill, Fighter& other, Start how, SkillRecords& records) = 0;
  /// Ends a skill that runs on this fighter.
  virtual void stopSkill(Skill& skill) = 0;
  /// Ends one-off skills: those that a hit started, or with the action's end those of buffs too.
  virtual void clearOnceSkill(bool isHit) = 0;
  /// Counts a round, and ends the lasting skills that have run out.
  virtual void clearContinueSkill(SkillRecords& records) = 0;
  /// The skills that a hit sets off. They are taken, so that the next hit finds none.
  virtual std::vector<int> takeTouchSkill() = 0;

  virtual Skills getAllSkill() = 0;
  /// Those that last.
  virtual Skills getBufferList() = 0;
  virtual Skills getUseMpInfo() = 0;
  virtual Skills getDamageInfo(egame::DamageType when, egame::DamageAttkType role) = 0;
  /// The poisons that a cure of this strength ends.
  virtual Skills getToxicosis(double strength) = 0;
  virtual Skill* getDieInfo() = 0;
  virtual Skill* getAttkBackInfo() = 0;
  /// What seals this kind of kung fu, and no other kind.
  virtual Skill* getForbidInfo(egame::BufferKongfuType kind) = 0;

  // What skills come to; each adds its record.

  virtual ValuePair getSpeedInfo(SkillRecords& records) = 0;
  /// `ratio` is a factor.
  virtual ValuePair getWeiliInfo(SkillRecords& records) = 0;
  struct Rate {
    double buff = 0;
    double debuff = 0;  // negative
    double sum() const { return buff + debuff; }
  };
  virtual Rate getStateRate(egame::SkillRateType rate, std::optional<int> enemyClass, SkillRecords& records) = 0;

  // What the scripts say of a skill that runs on this fighter. It holds until the skill ends.

  /// Gives the changes that took effect at once.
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

  std::array<double, 19> mAttrs{};  // by `PlayerFightAttr`
  std::array<double, 19> mValues{};

 private:
  egame::ObjType mIdx;
  std::optional<int> mClass;
};

class FightObjects {
 public:
  virtual ~FightObjects() = default;
  /// A player's kung fu comes with his acupoint effects and weapon.
  struct Wielder {
    const AcupointBuffs& acupointBuff;
    std::optional<egame::WeaponType> weaponType;
  };
  virtual std::unique_ptr<FightKongfu> newKongfu(const KongfuRecord& record, const Wielder* player) = 0;
  virtual std::unique_ptr<Fighter> newFighter(FighterRecord record, egame::ObjType idx) = 0;
};

/// What happens to players while nobody listens; the host applies it later.
class PlayerEvents {
 public:
  virtual ~PlayerEvents() = default;
  virtual void insertPlr(std::int64_t playerId, const RecordRef& event) = 0;
};

}  // namespace kx::platform
