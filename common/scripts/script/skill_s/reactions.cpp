#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that react to an event: the carrier falls, is hit, or pays MP.
namespace kx::skill_s::reactions {

using namespace sc_skill;
using egame::PlayerFightAttr;

/// A chance to revive the carrier with shares of its maximum HP and MP.
class CScSkill007 : public Numbered<CScSkill007, With<settings::RevivalParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override { objSelf.setDieInfo(skill); }

  std::optional<SkillEffectRecord> afterDie(Skill& skill, Fighter& objSelf, Fighter&) override {
    const auto* params = paramsOf(skill);
    if (!params || !roll(params->Rate)) return {};
    const double hp = std::floor(objSelf.getAttr(PlayerFightAttr::MaxHp) * params->HpRate / 1000);
    const double mp = std::floor(objSelf.getAttr(PlayerFightAttr::MaxMp) * params->MpRate / 1000);
    SkillEffectRecord record = recordOf(skill, objSelf);
    record.changeAttr.add(PlayerFightAttr::Hp, objSelf.changeAttr(PlayerFightAttr::Hp, hp));
    record.changeAttr.add(PlayerFightAttr::Mp, objSelf.changeAttr(PlayerFightAttr::Mp, mp));
    return record;
  }
};

/// A chance to strike back.
class CScSkill008 : public Numbered<CScSkill008, With<settings::CounterParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override { objSelf.setAttkBackInfo(skill); }

  bool attkBack(Skill& skill) override {
    const auto* params = paramsOf(skill);
    return params && roll(params->Rate);
  }
};

/// The carrier gains or loses a share of the MP that it pays for a kung fu.
class CScSkill018 : public Numbered<CScSkill018, With<settings::PaymentParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override { objSelf.setUseMpInfo(skill); }

  void afterUseMp(Skill& skill, Fighter& objSelf, Fighter&, double mp, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    const auto attr = PlayerFightAttr(params->AttrType);
    const double share = std::ceil(mp * (params->Rate.value_or(0) / 1000) + params->Value.value_or(0));
    records.push_back(recordOf(skill, objSelf, {attr, objSelf.changeAttr(attr, adjusted(share, skill))}));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "AttrType" && !isStock(val))
      logWrong("技能%s对应的脚本18对应的参数%s(%d)的值%s有误!", typeId, param, val);
  }
};

}  // namespace kx::skill_s::reactions
