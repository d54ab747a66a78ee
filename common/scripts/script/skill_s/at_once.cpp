/*
 * Computes healing, drains, poison and attribute changes for fighters in battle. Each `execute`
 * reads its parameters, turns shares per mille into whole amounts, applies them through
 * `changeAttr` and appends a record built from what that call returned. If the parameters can't be
 * read, it leaves the fighters and records untouched. The `checkParam` methods examine single
 * parameter values and only log those that are wrong.
 */
#include "base/log.hpp"
#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that change HP, MP and the gather gauge each time they act.
namespace kx::skill_s::at_once {

using namespace sc_skill;
using egame::PlayerFightAttr, egame::ValType;

/// A share per mille, rounded towards zero.
static double shareOf(double whole, double perMille) {
  // The floor is applied to the size and the sign put back afterwards: -15 per mille of 250 is
  // 3.75, which becomes -3, whereas flooring the signed value would give -4.
  const double share = std::floor(whole * std::abs(perMille) / 1000);
  return perMille > 0 ? share : -share;
}

/// Shares of HP and MP are relative to their maximum, those of other attributes to the current value.
static PlayerFightAttr maximumOf(PlayerFightAttr attr) {
  if (attr == PlayerFightAttr::Hp) return PlayerFightAttr::MaxHp;
  if (attr == PlayerFightAttr::Mp) return PlayerFightAttr::MaxMp;
  return attr;
}

/// Restores a share of the maximum HP or MP, and a flat amount.
class CScSkill009 : public Numbered<CScSkill009, With<settings::HealingParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    if (!params) {
      log::error("技能%s(%s)对应脚本Id:9的参数1有误,该值只能是1血2蓝!", skill.row().name.shown, skill.row().id);
      return;
    }
    const auto attr = PlayerFightAttr(params->AttrType);
    // The share is rounded first and adjusted for the skill afterwards.
    const double amount = adjusted(shareOf(objSelf.getAttr(maximumOf(attr)), params->Value), skill);
    platform::AttrChanges changes(attr, objSelf.changeAttr(attr, amount));
    // The second change needs both its attribute and its value; with only one of them it is
    // skipped.
    if (params->AttrTypeB && params->ValueB) {
      const auto second = PlayerFightAttr(*params->AttrTypeB);
      // `exRatio` is a bonus per mille on top of 1000: with 200, a flat value of 55 becomes 66.
      // The lower bound of 0 keeps a ratio below -1000 from turning healing into a loss.
      const double flat = std::floor(*params->ValueB * std::max(1000 + skill.exRatio, 0.0) / 1000);
      changes.add(second, objSelf.changeAttr(second, flat));
    }
    records.push_back(recordOf(skill, objSelf, changes));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "AttrType" && !codeOf<settings::BoundedStock>(val))
      logWrong("技能%s对应脚本9的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// Drains a share of an opponent's attribute to the carrier.
class CScSkill010 : public Numbered<CScSkill010, With<settings::DrainParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter& objElse, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    const auto& [attr, valueType, value] = *params;
    // A negative value would reverse the drain, taking from the carrier and giving to the
    // opponent, so nothing is done.
    if (value < 0) {
      log::error("技能%s(%s)对应脚本10吸取属性的值为负数,这个值不合理!", skill.row().name.shown, skill.row().id);
      return;
    }
    double amount = value;
    // A ratio is capped by what the opponent has left: 200 per mille of 1000 maximum HP is 200,
    // but an opponent with 150 HP yields only 150. A current value below 0 counts as 0. Flat
    // values skip this cap.
    if (valueType == ValType::Ratio)
      amount = std::min(shareOf(objElse.getAttr(maximumOf(attr)), value), std::max(objElse.getAttr(attr), 0.0));
    records.push_back(recordOf(skill, objSelf, {attr, objSelf.changeAttr(attr, amount)}));
    // Both sides go into one record, so this line depends on the push just before it.
    records.back().changeAttrElse = {attr, objElse.changeAttr(attr, -amount)};
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if ((param == "AttrType" && !codeOf<PlayerFightAttr>(val)) || (param == "ValueType" && !codeOf<ValType>(val)))
      logWrong("技能%s对应脚本10的参数%s(%d)的值:%s有误!", typeId, param, val);
    if (param == "Value" && val < 0) logWrong("技能%s对应脚本10的参数%s(%d)的值:%s必需要大于0!", typeId, param, val);
  }
};

/// Poison: takes a share of the maximum HP.
class CScSkill013 : public Numbered<CScSkill013, With<settings::PoisonParams>> {
 public:
  // Marks the carrier as poisoned when the skill is attached. HP is lost only in `execute`.
  void add(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    if (const auto* params = paramsOf(skill)) objSelf.setToxicosis(skill, params->Value);
  }

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    // The sign of the parameter doesn't matter, because the loss is built from its size and
    // negated below. With 5000 maximum HP, both 30 and -30 give 150 before the adjustment.
    const double loss = adjusted(shareOf(objSelf.getAttr(PlayerFightAttr::MaxHp), std::abs(params->Value)), skill);
    const double change = objSelf.changeAttr(PlayerFightAttr::Hp, -loss);
    records.push_back(recordOf(skill, objSelf, {PlayerFightAttr::Hp, change}));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (val <= 0) logWrong("技能%s对应脚本13的参数%s(%d)的值:%s必需大于0!", typeId, param, val);
  }
};

/// Changes attributes by shares of their current values.
class CScSkill019 : public Numbered<CScSkill019, With<settings::StockParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    SkillEffectRecord record = recordOf(skill, objSelf);
    const auto change = [&](settings::Stock stock, double perMille) {
      const auto attr = PlayerFightAttr(stock);
      // The share is read at the moment of the change, so if both parameters name the same
      // attribute, the second share is taken from the value the first one left.
      const double amount = shareOf(objSelf.getAttr(attr), perMille);
      // Amounts that round to 0 are left out of the record, but the record itself is added even if
      // it holds no change.
      if (amount != 0) record.changeAttr.add(attr, objSelf.changeAttr(attr, amount));
    };
    change(params->AttrType, params->Value);
    if (params->AttrTypeB && params->ValueB) change(*params->AttrTypeB, *params->ValueB);
    records.push_back(record);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    // The prefix covers both "AttrType" and "AttrTypeB".
    if (param.starts_with("AttrType") && !isStock(val))
      logWrong("技能%s对应脚本19的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

}  // namespace kx::skill_s::at_once
