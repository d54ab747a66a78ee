/*
 * Builds a skill's description from a template such as "text;key;key", whose first segment is a
 * format and whose other segments name the values to fill in. Each key is resolved against the
 * skill's row, with formulas evaluated at the given level, and `fillDesc` then puts the values in,
 * in order. Keys and placeholders must therefore stand in the same sequence.
 */
#include "common_fun/skill_desc.hpp"

#include "common_fun/formula.hpp"
#include "common_fun/text.hpp"
#include "settings/Kongfu/Skill.hpp"

#include <ranges>

namespace kx::common_fun {

using settings::Formula;
using settings::SkillRow;

static double valueOf(const Formula& formula, int lv) { return getFormulaVal(formula.text, {{"lv", double(lv)}}); }

/// The number of turns, or "2~3".
static Value roundsOf(const SkillRow& row, int lv) {
  const double least = valueOf(row.duration.value_or(Formula()), lv);
  const double most = valueOf(row.durationEnd.value_or(Formula()), lv);
  // A row without `durationEnd` gets the value of an empty formula as its upper end.
  return least == most ? Value(least) : Value(numberText(least) + "~" + numberText(most));
}

/// The value of a key in the description's template.
static Value valueOf(const SkillRow& row, const std::string& key, int lv) {
  if (key == "duration") return roundsOf(row, lv);
  const std::optional<double> number = readNumber(key);
  if (!number) {
    const Value field = toValue(row).record()->get(key);
    // The sign is dropped, so a reduction of -30 reads as 30; the wording has to tell the
    // direction.
    return std::abs(field.isAbsent() ? 0 : valueOf(Formula::fromValue(field), lv));
  }
  const double value = valueOf(row.scriptParam.at(SkillRow::positionOf(*number)), lv);
  // A numeric key selects a script parameter, and one below 1 also divides it by 10: a parameter
  // of 25 is shown as 2.5.
  return std::abs(*number < 1 ? value / 10 : value);
}

std::string getSkillDesc(int typeId, int lv, bool isShowRound) {
  const SkillRow& row = settings::Skill[typeId];
  std::vector<std::string> segments = subString(row.desc.shown, ";");
  // A text without keys is returned as it stands, so "%%" isn't reduced to "%" here.
  if (segments.size() == 1) return segments.front();
  // A closing ";" leaves an empty last segment, which would otherwise be looked up as a key.
  if (segments.back().empty()) segments.pop_back();

  std::vector<Value> values;
  for (const std::string& key : segments | std::views::drop(1)) values.push_back(valueOf(row, key, lv));
  std::string text = fillDesc(segments.front(), values);
  if (segments.back() == "duration" && row.duration && !isShowRound)
    text += "," + tr("持续%s回合", textOf(values.back()));
  return text;
}

std::string fillDesc(std::string_view format, std::span<const Value> values) {
  std::string filled;
  auto next = values.begin();
  for (std::size_t at = 0; at < format.size(); ++at) {
    const char kind = format[at] == '%' && at + 1 < format.size() ? format[at + 1] : '\0';
    // A "%" before any other character, or at the very end, is copied literally.
    if (kind != 's' && kind != 'd' && kind != '%') {
      filled += format[at];
      continue;
    }
    ++at;
    if (kind == '%') {
      filled += '%';
      continue;
    }
    if (next == values.end()) throw Error("too few values for the format \"" + std::string(format) + "\"");
    const double* number = next->number();
    // %d cuts towards zero, so 2.9 gives 2. A value that isn't a number is written as text even
    // for %d.
    filled += kind == 'd' && number ? numberText(std::trunc(*number)) : textOf(*next);
    ++next;
  }
  return filled;
}

}  // namespace kx::common_fun
