/*
 * Validates a skill when its row is complete: the duration, the script parameters, the type and
 * the description, whose keys must point to parameters that are filled in. The helpers report a
 * fault through `convert::wrongValue`, and `complete` names the column for some of them.
 * References to other tables are found in a separate pass over the same parameters.
 */
#include "settings/Kongfu/Skill.hpp"

#include "settings/Kongfu/params.hpp"
#include "settings/params_check.hpp"
#include "settings/placeholders.hpp"

#include <boost/algorithm/string/split.hpp>
#include <fmt/core.h>

#include <ranges>

namespace kx::settings {

// "2" and "0.2" both give index 1; rounding absorbs the inexact product of a fraction. A key of 0
// wraps to a huge index, which `hasValue` rejects by its range check.
std::size_t SkillRow::positionOf(double key) { return std::lround(key < 1 ? key * 10 : key) - 1; }

/// The number of %s and %d.
static std::ptrdiff_t countConversions(std::string_view format) {
  std::ptrdiff_t count = 0;
  // Steps of two skip the second sign of "%%": "%d%%" counts as 1. If the format is empty, its
  // size minus 1 wraps to the value of npos, so the loop ends at once.
  for (std::size_t at = format.find('%'); at < format.size() - 1; at = format.find('%', at + 2))
    count += format[at + 1] == 's' || format[at + 1] == 'd';
  return count;
}

/// Whether a key of the description fills a placeholder. The duration is appended to the text instead.
static bool hasValue(const SkillRow& skill, const std::string& key) {
  if (key == "duration") return false;
  if (key == "durationEnd" || key == "skillPoint") return true;
  const auto number = readNumber(key);
  // A key that is no number gets the position past the end, and so fails like one out of range.
  const std::size_t position = number ? SkillRow::positionOf(*number) : skill.scriptParam.size();
  if (position >= skill.scriptParam.size() || skill.scriptParam[position].empty())
    convert::wrongValue(fmt::format("the skill has no parameter \"{}\"", key));
  return true;
}

static void checkDesc(const SkillRow& skill) {
  std::vector<std::string> parts;
  boost::split(parts, skill.desc.shown, [](char letter) { return letter == ';'; });
  const bool isFormat = parts.size() > 1;
  // A closing ";" leaves an empty last part, which is no key: "Hits %s;2;" has the single key "2".
  if (isFormat && parts.back().empty()) parts.pop_back();
  const auto isFilled = [&](const std::string& key) { return hasValue(skill, key); };
  // Counting also validates, since `hasValue` reports a key without a parameter instead of
  // returning false.
  const auto values = std::ranges::count_if(parts | std::views::drop(1), isFilled);
  const auto placeholders = countConversions(parts.front());
  if (placeholders > values)
    convert::wrongValue(
        fmt::format("\"{}\" has more placeholders ({}) than values ({})", parts.front(), placeholders, values));
  if (!isFormat && hasPlaceholders(skill.desc.shown))
    convert::wrongValue(fmt::format("\"{}\" has placeholders, but no keys after them", skill.desc.shown));
}

/// A lasting skill must last at least a turn at every level.
static void checkDuration(const SkillRow& skill) {
  const bool isLasting = skill.type >= egame::SkillType::ContinuePerRound;
  if (isLasting ? !skill.duration : skill.duration || skill.durationEnd)
    convert::wrongValue("a lasting skill needs a duration, and only a lasting one can have it");
  if (!isLasting) return;
  for (const double lv : {1, kHighestLv}) {
    const double least = getFormulaVal(skill.duration->text, {{"lv", lv}});
    if (least < 1 || getFormulaVal(skill.durationEnd->text, {{"lv", lv}}) < least)
      convert::wrongValue("duration must be 1 or more, and durationEnd not below it");
  }
}

/// Whether the skill changes something that is restored when it ends.
static bool isRestored(const SkillRow& skill) {
  // An empty attribute counts as a stock, so that an unused second one doesn't make the skill a
  // restored one.
  const auto isStock = [&](std::size_t param) {
    const std::string& attr = skill.scriptParam[param].text;
    return attr.empty() || codeOf<Stock>(readNumber(attr));
  };
  // Positions 0 and 3 are AttrType and AttrTypeB, by the order of the fields in `AttrParams`.
  if (hasParams<AttrParams>(skill.scriptId)) return !isStock(0) || !isStock(3);
  return hasParams<ChanceParams>(skill.scriptId) || hasParams<PowerParams>(skill.scriptId) ||
         hasParams<SpeedParams>(skill.scriptId);
}

void SkillRow::complete() {
  // This must come before `checkDuration`, which reads durationEnd of a lasting skill without
  // testing it.
  if (!durationEnd) durationEnd = duration;
  checkDuration(*this);
  convert::within("scriptParam", [&] { checkParams(SkillParams(), scriptId, scriptParam); });
  if (type == egame::SkillType::ContinuePerRound && isRestored(*this))
    convert::wrongValue("type: the change would add up, turn by turn: use ContinueOnce");
  convert::within("desc", [&] { checkDesc(*this); });
}

void SkillRow::eachReference(const CheckReference& check) const {
  // Each reference is reported under the column scriptParam, whichever parameter holds it.
  checkParams(SkillParams(), scriptId, scriptParam,
              {.reference = [&](std::string_view table, int row) { check("scriptParam", table, row); }});
}

}  // namespace kx::settings
