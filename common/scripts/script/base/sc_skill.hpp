#pragma once

#include "base/format.hpp"
#include "base/loop.hpp"
#include "platform/fight.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Kongfu/params.hpp"

/// Skill-effect scripts. A row of `Skill` names the script that implements its effect and the script's parameters. A
/// script serves all rows that name it, and keeps no state of a battle.
namespace kx::sc_skill {

using platform::Fighter;
using platform::LeveledSkill;
using platform::Skill;
using platform::SkillEffectRecord;
using platform::SkillRecords;
using settings::codeOf;
using Params = std::array<std::optional<double>, 8>;

/// The records of skills that were started by another skill. The battle adds them to the hit.
struct ChainedRecords {
  SkillRecords once;
  SkillRecords lasting;
};

class CScSkill : public Class<CScSkill> {
 public:
  /// `params` are the names of the parameters, from position 1 on.
  explicit CScSkill(std::span<const char* const> params = {});

  /// The value of a parameter, computed once for each level. Nothing if it is empty; also for an unknown name or a
  /// missing level, which are logged as errors.
  std::optional<double> getParam(int typeId, std::string_view param, std::optional<int> lv);
  const Params& getParams(int typeId, int lv);
  /// Logs an invalid value when it is first computed. The value is used nevertheless.
  virtual void checkParam(int /*typeId*/, std::string_view /*param*/, double /*val*/) const {}
  /// Converts the values to the script's own parameter type; the result is cached in `LeveledSkill`.
  virtual std::shared_ptr<const void> parse(const Params&) const { return nullptr; }
  /// The row's description, a format that is filled in with the parameters in order.
  std::string getSkillDesc(int typeId, int lv);

  // Hooks. `objSelf` carries the skill, `objElse` is the other fighter. Each hook records what it did.

  /// Called when the skill is placed on its fighter.
  virtual void add(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, SkillRecords&) {}
  /// Called when the skill starts and, if its row says so, in every turn.
  virtual void execute(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, SkillRecords&) {}
  /// Returns a change of the damage, per mille.
  virtual double beforeDamage(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, double /*damage*/, SkillRecords&) {
    return 0;
  }
  virtual void afterDamage(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, double /*damage*/, SkillRecords&,
                           ChainedRecords&) {}
  /// Returns a record if the fighter revives.
  virtual std::optional<SkillEffectRecord> afterDie(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/) { return {}; }
  virtual bool attkBack(Skill&) { return false; }
  virtual void afterUseMp(Skill&, Fighter& /*objSelf*/, Fighter& /*objElse*/, double /*mp*/, SkillRecords&) {}

 protected:
  /// The format's arguments are the skill, the parameter's name and position, and the value.
  void logWrong(Format format, int typeId, std::string_view param, double val) const;

  std::map<std::string, int, std::less<>> mParams;
  std::map<int, std::map<int, Params>> mParamsInfo;  // by skill and level
  std::map<int, std::map<int, std::string>> mViewInfo;
  KX_FIELDS(CScSkill, mParams, mParamsInfo, mViewInfo)
};

/// The base of scripts with parameters.
template <class ScriptParams>
class With : public CScSkill {
 public:
  std::shared_ptr<const void> parse(const Params& values) const final {
    const auto params = settings::paramsFrom<ScriptParams>(values);
    return params ? std::make_shared<const ScriptParams>(*params) : nullptr;
  }

 protected:
  With() : CScSkill(settings::namesOf<ScriptParams>()) {}

  /// The parameters of a skill; null if one is missing or invalid.
  static const ScriptParams* paramsOf(const Skill& skill) {
    return static_cast<const ScriptParams*>(skill.of->params.get());
  }
};

/// A skill at a level, computed on first use. The reference stays valid until the scripts are reloaded.
const LeveledSkill& leveled(int typeId, int lv);
void clearLeveled();

/// Rolls a chance per mille.
bool roll(double chance);

inline bool isLasting(const settings::SkillRow& row) { return row.type >= egame::SkillType::ContinuePerRound; }

/// Whether a lasting skill acts again in this turn.
inline bool isDue(const Skill& skill) {
  return skill.isRunning && !skill.isNew && skill.row().type == egame::SkillType::ContinuePerRound;
}

/// Whether an attribute code is HP, MP or the gather gauge.
inline bool isStock(double attr) { return codeOf<settings::Stock>(attr).has_value(); }

/// Applies acupoint effects to a change. They can reduce it to 0, but not reverse its sign.
double adjusted(double amount, const Skill& skill);

/// A record of what a skill did to a fighter.
inline SkillEffectRecord recordOf(const Skill& skill, const Fighter& changed, platform::AttrChanges changes = {}) {
  return {.idx = changed.getIdx(), .id = skill.id, .typeId = skill.row().id, .changeAttr = changes};
}

/// Ends a skill. For a lasting one, adds a record.
void stop(Skill& skill, SkillRecords& records);

}  // namespace kx::sc_skill
