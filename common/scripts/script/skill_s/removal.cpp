#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that end others on their carrier, or keep them off.
namespace kx::skill_s::removal {

using namespace sc_skill;
using egame::SkillEffectState;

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
class CScSkill014 : public Numbered<CScSkill014, CScSkill> {
 public:
  CScSkill014() : Numbered({"Value"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto [value] = params<1>(skill);
    for (Skill* poison : objSelf.getToxicosis(value.value_or(0))) stop(*poison, records);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (val <= 0) logWrong("技能%s对应脚本14的参数%s(%d)的值:%s必需大于0!", typeId, param, val);
  }
};

/// Status effects of up to three kinds.
class CScSkill021 : public Numbered<CScSkill021, CScSkill> {
 public:
  CScSkill021() : Numbered({"StateA", "StateB", "StateC"}) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto kinds = params<3>(skill);
    stopAll(objSelf, records, [&](const Skill& held) {
      return held.row().state && std::ranges::count(kinds, std::optional<double>(code(*held.row().state))) != 0;
    });
  }
};

/// Immunity to up to three kinds of status effects. It takes the place of a weaker immunity to the same kinds.
class CScSkill022 : public Numbered<CScSkill022, CScSkill> {
 public:
  CScSkill022() : Numbered({"StateA", "StateB", "StateC", "StateLv"}) {}

  void add(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords& records) override {
    const auto level = params<4>(skill)[3];
    if (!(level > 0)) return;
    stopAll(objSelf, records, [&](const Skill& held) {
      if (&held == &skill || held.row().scriptId != skill.row().scriptId) return false;
      const auto heldLevel = params<4>(held)[3];
      return heldLevel && heldLevel <= level && params<3>(held) == params<3>(skill);
    });
  }

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    const auto level = params<4>(skill)[3];
    for (const auto& kind : params<3>(skill))
      if (const auto state = codeOf<SkillEffectState>(kind)) objSelf.addImmunoState(skill, *state, level);
  }
};

}  // namespace kx::skill_s::removal
