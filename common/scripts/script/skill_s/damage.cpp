/*
 * Registers skills with their carrier and applies their effect when damage is dealt or taken.
 * `execute` has no effect of its own: it calls `setDamageInfo` with a timing, `Before` or `After`,
 * and the carrier's role, `Attk` or `Def`. The matching hook, `beforeDamage` or `afterDamage`,
 * later reads the parameters and returns a value, changes attributes or starts further skills, and
 * appends to the records. The timing passed in `execute` must therefore agree with the hook that
 * the class overrides.
 */
#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

/// Skills that act when their carrier deals or takes damage.
namespace kx::skill_s::damage {

using namespace sc_skill;
using egame::DamageAttkType, egame::DamageType, egame::PlayerFightAttr, egame::TargetType;

/// A share of the damage, per mille, rounded away from zero.
static double shareOf(double damage, double perMille) {
  // The size is rounded up first and the sign put back afterwards, so gains and losses mirror each
  // other: 25 per mille of 150 is 3.75 and gives 4, and -25 gives -4, where `ceil` on the signed
  // value would give -3. For positive damage, any rate but 0 yields at least 1.
  const double share = std::ceil(damage * (std::abs(perMille) / 1000));
  return perMille < 0 ? -share : share;
}

/// 2 and 16: change the damage taken, or dealt.
class DamageChange : public With<settings::DamageParams> {
 public:
  explicit DamageChange(DamageAttkType role) : mRole(role) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    objSelf.setDamageInfo(skill, DamageType::Before, mRole);
  }

  double beforeDamage(Skill& skill, Fighter& objSelf, Fighter&, double, SkillRecords& records) override {
    const auto* params = paramsOf(skill);
    // Without parameters the result is 0 and there is no record. Otherwise `Value` is returned as
    // configured, whatever the damage is.
    if (!params) return 0;
    records.push_back(recordOf(skill, objSelf));
    return params->Value;
  }

 private:
  DamageAttkType mRole;
};

struct CScSkill002 : Numbered<CScSkill002, DamageChange> {
  CScSkill002() : Numbered(DamageAttkType::Def) {}
};
struct CScSkill016 : Numbered<CScSkill016, DamageChange> {
  CScSkill016() : Numbered(DamageAttkType::Attk) {}
};

/// The carrier gains or loses a share of the damage dealt.
class CScSkill003 : public Numbered<CScSkill003, With<settings::GainParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    objSelf.setDamageInfo(skill, DamageType::After, DamageAttkType::Attk);
  }

  void afterDamage(Skill& skill, Fighter& objSelf, Fighter&, double damage, SkillRecords& records,
                   ChainedRecords&) override {
    const auto* params = paramsOf(skill);
    if (!params) return;
    const auto attr = PlayerFightAttr(params->AttrType);
    // The record takes what `changeAttr` returns, not the share that was asked for.
    records.push_back(recordOf(skill, objSelf, {attr, objSelf.changeAttr(attr, shareOf(damage, params->Value))}));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param == "AttrType" && !isStock(val))
      logWrong("技能%s对应脚本3的参数%s(%d)的值:%s有误!", typeId, param, val);
  }
};

/// Either fighter gains or loses shares of the damage that the carrier takes.
class CScSkill006 : public Numbered<CScSkill006, With<settings::ShareParams>> {
 public:
  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    objSelf.setDamageInfo(skill, DamageType::After, DamageAttkType::Def);
  }

  void afterDamage(Skill& skill, Fighter& objSelf, Fighter& objElse, double damage, SkillRecords& records,
                   ChainedRecords&) override {
    const auto& params = *paramsOf(skill);
    const auto change = [&](Fighter& target, std::optional<settings::Stock> stock, double amount) {
      if (!stock) return;
      const auto attr = PlayerFightAttr(*stock);
      records.push_back(recordOf(skill, target, {attr, target.changeAttr(attr, amount)}));
    };
    // Targets are relative to the skill's user. The row's target is the carrier, so any other is the opponent.
    const auto targetOf = [&](std::optional<TargetType> named, Fighter& unnamed) -> Fighter& {
      // A side without a named target keeps its default: the carrier for the first, the opponent
      // for the second. With names, both sides can turn out to be the same fighter, and the cap
      // below applies only then.
      if (!named) return unnamed;
      return named == skill.row().target ? objSelf : objElse;
    };
    Fighter& first = targetOf(params.SelfTarget, objSelf);
    Fighter& second = targetOf(params.ElseTarget, objElse);
    const double gain = params.SelfValue.value_or(0), cost = params.ElseValue.value_or(0);
    double amount = shareOf(damage, gain);
    if (&first == &second && params.ElseAttrType && gain > 0 && cost < 0) {  // MP can only bear damage while they last
      // The gain is limited to what the remaining stock can pay for. With damage 1000, a gain of
      // 500 and a cost of -250, the share is 500; if 100 are left, floor(100 * 500 / 250) = 200 is
      // used instead. `left` must be read before either change is made, and `cost < 0` keeps the
      // divisor positive.
      const double left = second.getAttr(PlayerFightAttr(*params.ElseAttrType));
      amount = std::min(amount, std::floor(left * gain / -cost));
    }
    change(first, params.SelfAttrType, amount);
    change(second, params.ElseAttrType, shareOf(damage, cost));
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param.ends_with("AttrType") && !isStock(val))
      logWrong("技能%s对应的脚本6对应的参数%s(%d)的值%s有误!", typeId, param, val);
  }
};

/// 15 and 20: a chance to start up to two more skills when the carrier takes damage, or deals it.
class ChainStart : public With<settings::ChainParams> {
 public:
  ChainStart(DamageAttkType role, Format wrongDuration) : mRole(role), mWrongDuration(wrongDuration) {}

  void execute(Skill& skill, Fighter& objSelf, Fighter&, SkillRecords&) override {
    objSelf.setDamageInfo(skill, DamageType::After, mRole);
  }

  void afterDamage(Skill& skill, Fighter& objSelf, Fighter& objElse, double, SkillRecords& records,
                   ChainedRecords& chained) override {
    const auto* params = paramsOf(skill);
    // One roll decides for both follow-up skills; there is no second chance for the other one.
    if (!params || !roll(params->SkillRate)) return;
    records.push_back(recordOf(skill, objSelf));
    const auto start = [&](int typeId, std::optional<egame::Duration> durationType) {
      if (typeId <= 0) return;
      const platform::LeveledSkill& next = leveled(typeId, skill.of->lv);
      Fighter::Start how;
      // Only `Base` hands down the duration that the triggering skill has at this moment.
      // Otherwise `how` keeps its defaults.
      if (durationType == egame::Duration::Base) how.duration = skill.duration;
      // What a follow-up records goes to one of the two chained lists, depending on whether its
      // row is lasting, and not to `records`.
      objSelf.startSkill(next, objElse, how, isLasting(*next.row) ? chained.lasting : chained.once);
    };
    start(params->ASkillValue.value_or(0), params->ADurationType);
    start(params->BSkillValue.value_or(0), params->BDurationType);
  }

  void checkParam(int typeId, std::string_view param, double val) const override {
    if (param.ends_with("DurationType") && !codeOf<egame::Duration>(val))
      logWrong(mWrongDuration, typeId, param, val);
  }

 private:
  DamageAttkType mRole;
  Format mWrongDuration;
};

struct CScSkill015 : Numbered<CScSkill015, ChainStart> {
  CScSkill015() : Numbered(DamageAttkType::Def, Format("技能%s对应的脚本15对应的参数%s(%d)的值%s有误!")) {}
};
struct CScSkill020 : Numbered<CScSkill020, ChainStart> {
  CScSkill020() : Numbered(DamageAttkType::Attk, Format("技能%s对应的脚本20对应的参数%s(%d)的值%s有误!")) {}
};

}  // namespace kx::skill_s::damage
