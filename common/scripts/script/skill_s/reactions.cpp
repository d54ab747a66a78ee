#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that wait for one moment: the carrier falls, is hit, or pays MP.
namespace kx::skill_s::reactions {

using namespace sc_skill;
using egame::PlayerFightAttr;

/// The carrier may rise again, with shares of its greatest HP and MP.
class CScSkill007 : public Numbered<CScSkill007, CScSkill> {
 public:
  CScSkill007() : Numbered({"Rate", "HpRate", "MpRate"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override { objSelf.setDieInfo(skill); }

  std::optional<SkillEffectRecord> afterDie(Skill& skill, Fighter& objSelf, Fighter&) override {
    const auto [rate, hpRate, mpRate] = params<3>(skill);
    if (!roll(rate.value_or(0))) return {};
    const double hp = std::floor(objSelf.getAttr(PlayerFightAttr::MaxHp) * hpRate.value_or(0) / 1000);
    const double mp = std::floor(objSelf.getAttr(PlayerFightAttr::MaxMp) * mpRate.value_or(0) / 1000);
    SkillEffectRecord record = recordOf(skill, objSelf);
    record.changeAttr.add(PlayerFightAttr::Hp, objSelf.changeAttr(PlayerFightAttr::Hp, hp));
    record.changeAttr.add(PlayerFightAttr::Mp, objSelf.changeAttr(PlayerFightAttr::Mp, mp));
    return record;
  }
};

/// The carrier may strike back.
class CScSkill008 : public Numbered<CScSkill008, CScSkill> {
 public:
  CScSkill008() : Numbered({"Rate"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override { objSelf.setAttkBackInfo(skill); }

  bool attkBack(Skill& skill) override {
    const auto [rate] = params<1>(skill);
    return roll(rate.value_or(0));
  }
};

/// The carrier gains or loses a share of the MP that it pays for a kung fu.
class CScSkill018 : public Numbered<CScSkill018, CScSkill> {
 public:
  CScSkill018() : Numbered({"AttrType", "Rate", "Value"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override { objSelf.setUseMpInfo(skill); }

  void afterUseMp(Skill& skill, Fighter& objSelf, Fighter&, double mp, SkillRecords& records) override {
    const auto [attrType, rate, value] = params<3>(skill);
    const auto attr = codeOf<PlayerFightAttr>(attrType);
    if (!attr) return;
    const double amount = adjusted(std::ceil(mp * (rate.value_or(0) / 1000) + value.value_or(0)), skill);
    records.push_back(recordOf(skill, objSelf, {*attr, objSelf.changeAttr(*attr, amount)}));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "AttrType" && !isStock(val))
      logWrong("技能%s对应的脚本18对应的参数%s(%d)的值%s有误!", typeId, param, val);
  }
};

}  // namespace kx::skill_s::reactions
