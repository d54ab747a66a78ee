#pragma once

#include "base/format.hpp"
#include "base/loop.hpp"
#include "platform/fight.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Kongfu/params.hpp"

/// Skill-effect scripts. A row of `Skill` names the script that carries its effect out and the parameters that the
/// script reads; one script serves every row that names it and keeps nothing of a battle.
namespace kx::sc_skill {

using platform::Fighter;
using platform::LeveledSkill;
using platform::Skill;
using platform::SkillEffectRecord;
using platform::SkillRecords;
using settings::codeOf;
using Params = std::array<std::optional<double>, 8>;

/// What skills that another skill started did, until the battle files it with the hit.
struct ChainedRecords {
  SkillRecords once;
  SkillRecords lasting;
};

class CScSkill : public Class<CScSkill> {
 public:
  /// The parameters by name, from position 1 on.
  explicit CScSkill(std::span<const char* const> params = {});

  /// The value of a parameter, computed once for each level. Nothing for an empty one, and with an error line for a
  /// name that the script doesn't know and for a missing level.
  std::optional<double> getParam(int typeId, std::string_view param, std::optional<int> lv);
  const Params& getParams(int typeId, int lv);
  /// Logs a new value that the script can't work with; it is used all the same.
  virtual void checkParam(int /*typeId*/, std::string_view /*param*/, double /*val*/) const {}
  /// What these values tell the script, for as long as the skill's level is known.
  virtual std::shared_ptr<const void> understand(const Params&) const { return nullptr; }
  /// The row's description, as a format that is filled with the parameters in their order.
  std::string getSkillDesc(int typeId, int lv);

  // When the script acts. `objSelf` carries the skill, `objElse` is the other fighter. Each hook adds what it did.

  /// The skill is placed on its fighter.
  virtual void add(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, SkillRecords&) {}
  /// It starts, and acts again in every round where its row says so.
  virtual void execute(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, SkillRecords&) {}
  /// Gives a change of the damage, per mille.
  virtual double beforeDamage(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, double /*damage*/, SkillRecords&) {
    return 0;
  }
  virtual void afterDamage(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, double /*damage*/, SkillRecords&,
                           ChainedRecords&) {}
  /// Gives a record when the fighter rises again.
  virtual std::optional<SkillEffectRecord> afterDie(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/) { return {}; }
  virtual bool attkBack(Skill&) { return false; }
  virtual void afterUseMp(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, double /*mp*/, SkillRecords&) {}

 protected:
  /// The format takes the skill, the parameter's name and position, and the value.
  void logWrong(Format format, int typeId, std::string_view param, double val) const;

  std::map<std::string, int, std::less<>> mParams;
  std::map<int, std::map<int, Params>> mParamsInfo;  // by skill and level
  std::map<int, std::map<int, std::string>> mViewInfo;
  KX_FIELDS(CScSkill, mParams, mParamsInfo, mViewInfo)
};

/// The base of a script that is told something.
template <class Told>
class With : public CScSkill {
 public:
  std::shared_ptr<const void> understand(const Params& values) const final {
    const auto told = settings::paramsFrom<Told>(values);
    return told ? std::make_shared<const Told>(*told) : nullptr;
  }

 protected:
  With() : CScSkill(settings::namesOf<Told>()) {}

  /// What a skill of this script tells it; nothing where a parameter is missing or can't be used.
  static const Told* paramsOf(const Skill& skill) { return static_cast<const Told*>(skill.of->params.get()); }
};

/// A skill at a level, found by one look-up once it has been worked out. What it gives stays until the scripts are
/// loaded again.
const LeveledSkill& leveled(int typeId, int lv);
void forgetLeveled();

/// Whether a roll of 1 to 1000 is at most the chance.
bool roll(double chance);

inline bool isLasting(const settings::SkillRow& row) { return row.type >= egame::SkillType::ContinuePerRound; }

/// Whether a lasting skill acts again in this round.
inline bool isDue(const Skill& skill) {
  return skill.isRunning && !skill.isNew && skill.row().type == egame::SkillType::ContinuePerRound;
}

/// Whether a code names HP, MP or the gather gauge.
inline bool isStock(double attr) { return codeOf<settings::Stock>(attr).has_value(); }

/// What acupoint effects make of a change. They can bring it down to nothing, never turn it into its opposite.
double adjusted(double amount, const Skill& skill);

/// What a skill did to a fighter.
inline SkillEffectRecord recordOf(const Skill& skill, const Fighter& changed, platform::AttrChanges changes = {}) {
  return {.idx = changed.getIdx(), .id = skill.id, .typeId = skill.row().id, .changeAttr = changes};
}

/// Ends a skill; one that lasts leaves a record of it.
void stop(Skill& skill, SkillRecords& records);

}  // namespace kx::sc_skill
