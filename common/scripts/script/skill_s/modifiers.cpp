/*
 * Turns the parameters of a running skill into modifiers on its carrier. The skill passes itself
 * along with the values to a setter of the fighter, such as `setAttrInfo` or `setSpeedInfo`, and
 * does nothing to the carrier if it has no parameters. Most do this in `execute`, but the gauge
 * speed is set in `add`. Only the attribute skill writes a record. `checkParam` logs codes that do
 * not convert to the expected enumeration.
 */
#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that modify their carrier while they run.
namespace kx::skill_s::modifiers {

using namespace sc_skill;
using egame::PlayerFightAttr, egame::SkillRateType, egame::ValType;

/// One or two attributes.
class CScSkill001 : public Numbered<CScSkill001, With<settings::AttrParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    platform::AttrChanges changes = objSelf.setAttrInfo(skill, params->AttrType, params->ValueType, params->Value);
    // The second attribute counts only if its type, value type and value are all present; an
    // incomplete group is skipped.
    if (params->AttrTypeB && params->ValueTypeB && params->ValueB)
      for (const auto& made : objSelf.setAttrInfo(skill, *params->AttrTypeB, *params->ValueTypeB, *params->ValueB))
        changes.add(made.attr, made.amount);
    // Both attributes share one record, and a skill that changed nothing leaves none.
    if (!changes.empty()) records.push_back(recordOf(skill, objSelf, changes));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if ((param == "AttrType" && !codeOf<PlayerFightAttr>(val)) || (param == "ValueType" && !codeOf<ValType>(val)))
      logWrong("技能%s对应脚本1的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// One or two of the chances of combo, critical hit, hit and dodge.
class CScSkill004 : public Numbered<CScSkill004, With<settings::ChanceParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    objSelf.setStateRate(skill, params->AttrType, params->Value);
    // Unlike the second attribute of skill 1, a second chance needs only its type: a missing
    // `ValueB` is passed on as 0.
    if (params->AttrTypeB) objSelf.setStateRate(skill, *params->AttrTypeB, params->ValueB.value_or(0));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    // The prefix covers both `AttrType` and `AttrTypeB`.
    if (param.starts_with("AttrType") && !codeOf<SkillRateType>(val))
      logWrong("技能%s对应的脚本4的参数%s(%d)值:%s有误!", typeId, param, val);
  }
};

/// The power of its kung fu.
class CScSkill005 : public Numbered<CScSkill005, With<settings::PowerParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    if (const auto* params = paramsOf(skill)) objSelf.setWeiliInfo(skill, params->ValueType, params->Value);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "ValueType" && !codeOf<ValType>(val))
      logWrong("技能%s对应的脚本5的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// The speed at which its gauge fills; a seal subtracts more than the whole speed. A seal's other parameters are in
/// `LeveledSkill`.
class CScSkill011 : public Numbered<CScSkill011, With<settings::SpeedParams>> {
 public:
  void add(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    // The skill marks itself done as soon as it is added, even if it has no parameters and so sets
    // no speed.
    skill.isDone = true;
    if (const auto* params = paramsOf(skill)) objSelf.setSpeedInfo(skill, params->ValueType, params->Value);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "ValueType" && !codeOf<ValType>(val))
      logWrong("技能%s对应的脚本11的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// The kinds of kung fu that it can use.
class CScSkill017 : public Numbered<CScSkill017, With<settings::SealParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    if (const auto* params = paramsOf(skill)) objSelf.setForbidInfo(skill, params->KongfuType);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    // The name is not tested here, so whatever parameter is passed in must be a kind of kung fu. A
    // new parameter with another meaning would need a test of `param` first, or its values would
    // be logged as wrong.
    if (!codeOf<egame::BufferKongfuType>(val))
      logWrong("技能%s对应脚本17的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

}  // namespace kx::skill_s::modifiers
