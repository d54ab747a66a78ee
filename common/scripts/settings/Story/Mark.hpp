#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A form for a man and one for a woman; where only one is written, it serves both.
using MarkForms = std::array<Text, 2>;

/// The words by which the story speaks of the player. A line of `Drama` names one for each of its %s:
///
///   "1"    the player's name
///   "2;k"  an address, by the player's sex
///   "3;k"  a word for a member of the player's sect, by sect and sex
struct MarkRow {
  static constexpr Numbered kNumbered = Numbered::FromOne;
  int id = 0;                          // the group: the first part of those names
  std::array<MarkForms, 5> address;    // of group 2
  std::array<std::array<MarkForms, 10>, 5> sect;  // of group 3; the first and the last follow from `MenPai`

  void complete();
  /// The forms of its group alone.
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(MarkRow, (), (id, address, sect))

inline constinit Table<MarkRow> Mark{"Story/Mark"};

}  // namespace kx::settings
