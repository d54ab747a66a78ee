#include "settings/Story/Mark.hpp"

#include "settings/Player/MenPai.hpp"

namespace kx::settings {

static void complete(std::span<MarkForms> list) {
  for (auto& [man, woman] : list) {
    if (man.empty()) convert::wrongValue("a form is missing");
    if (woman.empty()) woman = man;
  }
}

/// The name without the rank: "拾叶" from "方丈 · 拾叶".
static Text personalName(const std::string& bossName) {
  constexpr std::string_view kDot = " · ";
  const std::size_t dot = bossName.find(kDot);
  if (dot == std::string::npos) convert::wrongValue("bossName must be written as \"rank · name\", not " + bossName);
  Text name;
  name.shown = bossName.substr(dot + kDot.size());
  return name;
}

void MarkRow::complete() {
  if (id == 2) settings::complete(address);
  if (id != 3) return;
  for (const MenPaiRow& menPai : MenPai) {
    const auto at = static_cast<std::size_t>(menPai.id - 1);
    if (at >= sect.front().size()) convert::wrongValue("sect has no forms for " + menPai.name.shown);
    sect.front()[at] = {menPai.name};
    sect.back()[at] = {personalName(menPai.bossName)};
  }
  for (auto& list : sect) settings::complete(list);
}

Value MarkRow::toValue() const {
  if (id == 2) return kx::toValue(address);
  if (id == 3) return kx::toValue(sect);
  return record();
}

}  // namespace kx::settings
