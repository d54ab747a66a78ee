/*
 * Evaluates the parameter formulas of skill rows for a level and bundles the results with the row
 * and its script. Hooks reach a skill through this bundle, which is built on the first request for
 * a skill and level and then reused. Parameter values and description texts are cached in the
 * script itself. The rest are helpers for rolling chances, adjusting amounts and ending skills.
 */
#include "script/base/sc_skill.hpp"

#include "base/log.hpp"
#include "common_fun/formula.hpp"
#include "common_fun/skill_desc.hpp"
#include "script/script_mgr.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

namespace kx::sc_skill {

CScSkill::CScSkill(std::span<const char* const> params) {
  for (const char* name : params) mParams.emplace(name, mParams.size() + 1);
}

std::optional<double> CScSkill::getParam(int typeId, std::string_view param, std::optional<int> lv) {
  if (!lv) {
    log::error("技能%s的武学等级参数：%s有误!", typeId, 0);
    return {};
  }
  const auto found = mParams.find(param);
  if (found == mParams.end()) {
    log::error("无效的(脚本ID:%d)参数：%s，程序检查!", typeId, param);
    return {};
  }
  return getParams(typeId, *lv)[found->second - 1];
}

const Params& CScSkill::getParams(int typeId, int lv) {
  auto& levels = mParamsInfo[typeId];
  if (const auto known = levels.find(lv); known != levels.end()) return known->second;
  const settings::SkillRow& row = settings::Skill[typeId];
  Params values;
  for (const auto& [name, position] : mParams) {
    const std::string& text = row.scriptParam[position - 1].text;
    // A blank formula stays an empty optional, which differs from a formula that yields 0.
    if (text.empty()) continue;
    const double value = common_fun::getFormulaVal(text, {{"lv", double(lv)}});
    values[position - 1] = value;
    checkParam(typeId, name, value);
  }
  return levels[lv] = values;
}

void CScSkill::logWrong(Format format, int typeId, std::string_view param, double val) const {
  // The name must be one of the script's own, as those passed to checkParam are, because the
  // lookup isn't checked.
  log::error(format, typeId, param, mParams.find(param)->second, numberText(val));
}

std::string CScSkill::getSkillDesc(int typeId, int lv) {
  auto& shown = mViewInfo[typeId];
  if (!shown.contains(lv)) {
    std::vector<Value> values;
    for (const auto& value : getParams(typeId, lv)) {
      // The format takes its arguments by order, so the list ends at the first blank parameter.
      if (!value) break;
      values.emplace_back(*value);
    }
    std::string text = common_fun::fillDesc(settings::Skill[typeId].desc.shown, values);
    // Replaces the whole map, so only the level shown last is kept for each skill.
    shown = {{lv, std::move(text)}};
  }
  return shown[lv];
}

struct Levels {
  static constexpr bool kIsCache = true;
  // The pointers keep each bundle at a fixed address when the flat map moves its entries.
  boost::unordered_flat_map<std::uint64_t, std::unique_ptr<LeveledSkill>> known;
  CScSkill idle;  // does nothing; replaces missing scripts
};

static std::unique_ptr<LeveledSkill> compute(int typeId, int lv) {
  const settings::SkillRow& row = settings::Skill[typeId];
  const auto script = script_mgr::getSkillScServer(row.scriptId);
  // Throwing before anything is stored leaves a null entry, so a later call computes the skill
  // again instead of finding the idle script.
  if (!script && !script_mgr::isComplete()) throw Error("skills have no scripts: start the kx::Layer first");
  if (!script) log::error("技能%d没有找到脚本%d!", typeId, row.scriptId.id);
  auto made = std::make_unique<LeveledSkill>();
  made->row = &row;
  made->lv = lv;
  made->script = script ? &*script : &state<Levels>().idle;
  made->params = made->script->parse(made->script->getParams(typeId, lv));
  const auto rounds = [&](const std::optional<settings::Formula>& formula) {
    return formula ? static_cast<int>(common_fun::getFormulaVal(formula->text, {{"lv", double(lv)}})) : 0;
  };
  made->minRounds = rounds(row.duration);
  // Without an end formula the second value is 0, so the maximum equals the minimum.
  made->maxRounds = std::max(made->minRounds, rounds(row.durationEnd));
  if (row.state == egame::SkillEffectState::Stop) {
    made->stateLv = static_cast<int>(made->script->getParam(typeId, "StateLv", lv).value_or(0));
    made->touchId = static_cast<int>(made->script->getParam(typeId, "TouchId", lv).value_or(0));
  }
  return made;
}

// The type fills the key's upper 32 bits. Casting the level to 32 bits first keeps a negative one
// from overwriting them.
const LeveledSkill& leveled(int typeId, int lv) {
  auto& known = state<Levels>().known[std::uint64_t(typeId) << 32 | std::uint32_t(lv)];
  if (known == nullptr) known = compute(typeId, lv);
  return *known;
}

void clearLeveled() { state<Levels>().known.clear(); }

bool roll(double chance) {
  // A certain chance skips the draw and so doesn't advance the random sequence. A chance of 250
  // hits on rolls 1 to 250.
  return chance >= 1000 || static_cast<double>(Layer::current().random().between(1, 1000)) <= chance;
}

double adjusted(double amount, const Skill& skill) {
  // For 50 with exRatio -500 and exValue -40 this is 25 - 40 = -15, which is then raised to 0.
  // Rounding goes down, so -2.5 becomes -3.
  const double changed = std::floor(amount * (1000 + skill.exRatio) / 1000) + skill.exValue;
  return amount > 0 ? std::max(changed, 0.0) : amount < 0 ? std::min(changed, 0.0) : changed;
}

void stop(Skill& skill, SkillRecords& records) {
  if (isLasting(skill.row())) {
    // The record reads the skill and its holder, so it is made before the holder stops the skill.
    records.push_back(recordOf(skill, *skill.holder));
    records.back().actionType = egame::SkillState::Stop;
  }
  skill.holder->stopSkill(skill);
}

}  // namespace kx::sc_skill
