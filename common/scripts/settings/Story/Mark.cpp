/*
 * Completes the player's words by group and dumps only the forms of that group. Sect names and
 * head names are taken from `MenPai`, which must therefore be loaded first.
 */
#include "settings/Story/Mark.hpp"

#include "settings/Player/MenPai.hpp"

namespace kx::settings {

static void complete(std::span<MarkForms> list) {
  for (auto& [man, woman] : list) {
    if (man.empty()) convert::wrongValue("a form is missing");
    if (woman.empty()) woman = man;
  }
}

void MarkRow::complete() {
  if (id == 2) settings::complete(address);
  if (id != 3) return;
  for (const MenPaiRow& menPai : MenPai) {
    // An id of 0 wraps round to a huge index, which the next check rejects.
    const auto at = static_cast<std::size_t>(menPai.id - 1);
    if (at >= sect.front().size()) convert::wrongValue("sect has no forms for " + menPai.name.shown);
    sect.front()[at] = {menPai.name};
    sect.back()[at] = {menPai.headName()};
  }
  for (auto& list : sect) settings::complete(list);
}

Value MarkRow::toValue() const {
  if (id == 2) return kx::toValue(address);
  if (id == 3) return kx::toValue(sect);
  return record();
}

}  // namespace kx::settings
