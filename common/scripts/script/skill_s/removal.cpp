#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that end others on their carrier, or block them.
namespace kx::skill_s::removal {

using namespace sc_skill;

static void stopIf(Fighter& fighter, SkillRecords& records, auto predicate) {
  for (Skill* skill : fighter.getAllSkill())
    if (predicate(*skill)) stop(*skill, records);
}

/// Ends all debuffs.
class CScSkill012 : public Numbered<CScSkill012, CScSkill> {
 public:
  void execute(Skill&, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    stopIf(objSelf, records, [](const Skill& held) { return held.row().add == egame::SkillEffactType::Sub; });
  }
};

/// Ends poisons up to a strength.
class CScSkill014 : public Numbered<CScSkill014, With<settings::PoisonParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    for (Skill* poison : objSelf.getToxicosis(params->Value)) stop(*poison, records);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (val <= 0) logWrong("技能%s对应脚本14的参数%s(%d)的值:%s必需大于0!", typeId, param, val);
  }
};

/// Ends status effects of up to three kinds.
class CScSkill021 : public Numbered<CScSkill021, With<settings::StateParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto kinds = paramsOf(skill)->kinds();
    stopIf(objSelf, records,
           [&](const Skill& held) { return held.row().state && std::ranges::count(kinds, held.row().state) != 0; });
  }
};

/// Immunity to up to three kinds of status effects. Replaces a weaker immunity to the same kinds.
class CScSkill022 : public Numbered<CScSkill022, With<settings::ImmunityParams>> {
 public:
  void add(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto& params = *paramsOf(skill);
    if (!(params.StateLv > 0)) return;
    stopIf(objSelf, records, [&](const Skill& held) {
      if (&held == &skill || held.row().scriptId != skill.row().scriptId) return false;
      const auto& other = *paramsOf(held);
      return other.StateLv && other.StateLv <= params.StateLv && other.kinds() == params.kinds();
    });
  }

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    const auto& params = *paramsOf(skill);
    for (const auto& state : params.kinds())
      if (state) objSelf.addImmunoState(skill, *state, params.StateLv);
  }
};

}  // namespace kx::skill_s::removal
