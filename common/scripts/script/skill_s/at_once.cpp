#include "base/log.hpp"
#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that change HP, MP and the gather gauge each time they act.
namespace kx::skill_s::at_once {

using namespace sc_skill;
using egame::PlayerFightAttr, egame::ValType;

/// A share per mille, rounded towards nothing.
static double shareOf(double whole, double perMille) {
  const double share = std::floor(whole * std::abs(perMille) / 1000);
  return perMille > 0 ? share : -share;
}

/// What shares of HP and MP are taken of; nothing for any other attribute.
static std::optional<PlayerFightAttr> maximumOf(std::optional<double> attr) {
  if (attr == code(PlayerFightAttr::Hp)) return PlayerFightAttr::MaxHp;
  if (attr == code(PlayerFightAttr::Mp)) return PlayerFightAttr::MaxMp;
  return {};
}

/// A share of the greatest HP or MP, and an amount.
class CScSkill009 : public Numbered<CScSkill009, CScSkill> {
 public:
  CScSkill009() : Numbered({"AttrType", "Value", "AttrTypeB", "ValueB"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto [attrType, value, attrTypeB, valueB] = params<4>(skill);
    const auto maximum = maximumOf(attrType);
    if (!maximum) return logWrongAttr(skill);
    if (!value) return;
    const auto attr = PlayerFightAttr(*attrType);
    const double amount = adjusted(shareOf(objSelf.getAttr(*maximum), *value), skill);
    platform::AttrChanges changes(attr, objSelf.changeAttr(attr, amount));
    if (attrTypeB && valueB) {
      if (!maximumOf(attrTypeB)) return logWrongAttr(skill);
      const auto second = PlayerFightAttr(*attrTypeB);
      const double flat = std::floor(*valueB * std::max(1000 + skill.exRatio, 0.0) / 1000);
      changes.add(second, objSelf.changeAttr(second, flat));
    }
    records.push_back(recordOf(skill, objSelf, changes));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "AttrType" && !maximumOf(val))
      logWrong("技能%s对应脚本9的参数%s(%d)的值:%s有误!", typeId, param, val);
  }

 private:
  static void logWrongAttr(const Skill& skill) {
    log::error("技能%s(%s)对应脚本Id:9的参数1有误,该值只能是1血2蓝!", skill.row().name.shown, skill.row().id);
  }
};

/// A share of what the opponent has goes over to the carrier.
class CScSkill010 : public Numbered<CScSkill010, CScSkill> {
 public:
  CScSkill010() : Numbered({"AttrType", "ValueType", "Value"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter& objElse, SkillRecords& records) override {
    const auto [attrType, valueType, value] = params<3>(skill);
    if (value && *value < 0) {
      log::error("技能%s(%s)对应脚本10吸取属性的值为负数,这个值不合理!", skill.row().name.shown, skill.row().id);
      return;
    }
    const auto attr = codeOf<PlayerFightAttr>(attrType);
    if (!attr || !value) return;
    double amount = *value;
    if (valueType == code(ValType::Ratio)) {
      const double has = objElse.getAttr(*attr);
      amount = std::min(shareOf(objElse.getAttr(maximumOf(attrType).value_or(*attr)), *value), std::max(has, 0.0));
    }
    records.push_back(recordOf(skill, objSelf, {*attr, objSelf.changeAttr(*attr, amount)}));
    records.back().changeAttrElse = {*attr, objElse.changeAttr(*attr, -amount)};
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if ((param == "AttrType" && !codeOf<PlayerFightAttr>(val)) || (param == "ValueType" && !codeOf<ValType>(val)))
      logWrong("技能%s对应脚本10的参数%s(%d)的值:%s有误!", typeId, param, val);
    if (param == "Value" && val < 0) logWrong("技能%s对应脚本10的参数%s(%d)的值:%s必需要大于0!", typeId, param, val);
  }
};

/// Poison takes a share of the greatest HP.
class CScSkill013 : public Numbered<CScSkill013, CScSkill> {
 public:
  CScSkill013() : Numbered({"Value"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto [value] = params<1>(skill);
    if (!value) return;
    const double loss = adjusted(shareOf(objSelf.getAttr(PlayerFightAttr::MaxHp), std::abs(*value)), skill);
    objSelf.setToxicosis(skill, *value);
    const double change = objSelf.changeAttr(PlayerFightAttr::Hp, -loss);
    records.push_back(recordOf(skill, objSelf, {PlayerFightAttr::Hp, change}));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (val <= 0) logWrong("技能%s对应脚本13的参数%s(%d)的值:%s必需大于0!", typeId, param, val);
  }
};

/// Shares of what the carrier has now.
class CScSkill019 : public Numbered<CScSkill019, CScSkill> {
 public:
  CScSkill019() : Numbered({"AttrType", "Value", "AttrTypeB", "ValueB"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto [attrType, value, attrTypeB, valueB] = params<4>(skill);
    SkillEffectRecord record = recordOf(skill, objSelf);
    const auto change = [&](auto attrParam, auto perMille) {
      const auto attr = codeOf<PlayerFightAttr>(attrParam);
      if (!attr || !perMille) return;
      const double amount = shareOf(objSelf.getAttr(*attr), *perMille);
      if (amount != 0) record.changeAttr.add(*attr, objSelf.changeAttr(*attr, amount));
    };
    change(attrType, value);
    change(attrTypeB, valueB);
    records.push_back(record);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param.starts_with("AttrType") && !isStock(val))
      logWrong("技能%s对应脚本19的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

}  // namespace kx::skill_s::at_once
