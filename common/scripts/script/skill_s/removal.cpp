#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that end others on their carrier, or keep them off.
namespace kx::skill_s::removal {

using namespace sc_skill;

static void stopAll(Fighter& fighter, SkillRecords& records, auto isMeant) {
  for (Skill* skill : fighter.getAllSkill())
    if (isMeant(*skill)) stop(*skill, records);
}

/// Everything harmful.
class CScSkill012 : public Numbered<CScSkill012, CScSkill> {
 public:
  void execute(Skill&, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    stopAll(objSelf, records, [](const Skill& held) { return held.row().add == egame::SkillEffactType::Sub; });
  }
};

/// Poisons up to a strength.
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

/// Status effects of up to three kinds.
class CScSkill021 : public Numbered<CScSkill021, With<settings::StateParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto kinds = paramsOf(skill)->kinds();
    stopAll(objSelf, records,
            [&](const Skill& held) { return held.row().state && std::ranges::count(kinds, held.row().state) != 0; });
  }
};

/// Immunity to up to three kinds of status effects. It takes the place of a weaker immunity to the same kinds.
class CScSkill022 : public Numbered<CScSkill022, With<settings::ImmunityParams>> {
 public:
  void add(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto& params = *paramsOf(skill);
    if (!(params.StateLv > 0)) return;
    stopAll(objSelf, records, [&](const Skill& held) {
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
