#pragma once

#include <algorithm>
#include <charconv>
#include <string_view>

namespace kx::settings {

/// The list of scripts, where a row's `scriptId` leads.
constexpr std::string_view kItemScripts = "scripts.csv ITEM";
constexpr std::string_view kSkillScripts = "scripts.csv SKILL";
/// The list among the settings that says whom a hero card summons.
constexpr std::string_view kHeroCards = "SpecialHero.list";

/// A parameter of a script that names rows: its position counts from 1.
struct ParamName {
  int scriptId;
  int position;
  std::string_view table;
};

/// Hands on the names among a row's parameters: `check(field, table, id)`.
template <std::size_t N, class Texts, class Check>
void eachParamName(const ParamName (&names)[N], int scriptId, std::string_view field, const Texts& texts, Check check) {
  for (const ParamName& name : names) {
    if (name.scriptId != scriptId) continue;
    const std::string_view text = texts[static_cast<std::size_t>(name.position - 1)];
    int id = 0;
    const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), id);
    if (fault == std::errc() && end == text.data() + text.size()) check(field, name.table, id);
  }
}

}  // namespace kx::settings
