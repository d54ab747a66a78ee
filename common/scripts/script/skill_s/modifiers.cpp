#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that change their carrier for as long as they run.
namespace kx::skill_s::modifiers {

using namespace sc_skill;
using egame::PlayerFightAttr, egame::SkillRateType, egame::ValType;

/// One or two attributes.
class CScSkill001 : public Numbered<CScSkill001, CScSkill> {
 public:
  CScSkill001() : Numbered({"AttrType", "ValueType", "Value", "AttrTypeB", "ValueTypeB", "ValueB"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto [attrType, valueType, value, attrTypeB, valueTypeB, valueB] = params<6>(skill);
    platform::AttrChanges changes;
    const auto change = [&](auto attrParam, auto typeParam, auto amount) {
      const auto attr = codeOf<PlayerFightAttr>(attrParam);
      const auto type = codeOf<ValType>(typeParam);
      if (!attr || !type || !amount) return;
      for (const auto& made : objSelf.setAttrInfo(skill, *attr, *type, *amount)) changes.add(made.attr, made.amount);
    };
    change(attrType, valueType, value);
    change(attrTypeB, valueTypeB, valueB);
    if (!changes.empty()) records.push_back(recordOf(skill, objSelf, changes));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if ((param == "AttrType" && !codeOf<PlayerFightAttr>(val)) || (param == "ValueType" && !codeOf<ValType>(val)))
      logWrong("技能%s对应脚本1的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// One or two of the chances of combo, critical hit, hit and dodge.
class CScSkill004 : public Numbered<CScSkill004, CScSkill> {
 public:
  CScSkill004() : Numbered({"AttrType", "Value", "AttrTypeB", "ValueB"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    const auto [attrType, value, attrTypeB, valueB] = params<4>(skill);
    if (const auto rate = codeOf<SkillRateType>(attrType)) objSelf.setStateRate(skill, *rate, value.value_or(0));
    if (const auto rate = codeOf<SkillRateType>(attrTypeB)) objSelf.setStateRate(skill, *rate, valueB.value_or(0));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param.starts_with("AttrType") && !codeOf<SkillRateType>(val))
      logWrong("技能%s对应的脚本4的参数%s(%d)值:%s有误!", typeId, param, val);
  }
};

/// The power of its kung fu.
class CScSkill005 : public Numbered<CScSkill005, CScSkill> {
 public:
  CScSkill005() : Numbered({"ValueType", "Value"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    const auto [valueType, value] = params<2>(skill);
    if (const auto type = codeOf<ValType>(valueType)) objSelf.setWeiliInfo(skill, *type, value.value_or(0));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "ValueType" && !codeOf<ValType>(val))
      logWrong("技能%s对应的脚本5的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// The speed at which its gauge fills; a seal takes away more than there is. What else the row says of a seal is in
/// `LeveledSkill`.
class CScSkill011 : public Numbered<CScSkill011, CScSkill> {
 public:
  CScSkill011() : Numbered({"ValueType", "Value", "StateLv", "TouchId"}) {}

  void add(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    skill.isDone = true;
    const auto [valueType, value] = params<2>(skill);
    if (const auto type = codeOf<ValType>(valueType)) objSelf.setSpeedInfo(skill, *type, value.value_or(0));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "ValueType" && !codeOf<ValType>(val))
      logWrong("技能%s对应的脚本11的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// Which kinds of kung fu it can use.
class CScSkill017 : public Numbered<CScSkill017, CScSkill> {
 public:
  CScSkill017() : Numbered({"KongfuType"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    const auto [kongfuType] = params<1>(skill);
    if (const auto kind = codeOf<egame::BufferKongfuType>(kongfuType)) objSelf.setForbidInfo(skill, *kind);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (!codeOf<egame::BufferKongfuType>(val))
      logWrong("技能%s对应脚本17的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

}  // namespace kx::skill_s::modifiers
