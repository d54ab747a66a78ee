#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The male and the female form. If only one is written, it is used for both.
using MarkForms = std::array<Text, 2>;

/// Words for the player in the story. A line of `Drama` has a token for each %s:
///
///   "1"    the player's name
///   "2;k"  a form of address, by the player's sex
///   "3;k"  a word for a member of the player's sect, by sect and sex
struct MarkRow {
  static constexpr Numbered kNumbered = Numbered::FromOne;
  int id = 0;                          // the group: the first part of the token
  std::array<MarkForms, 5> address;    // of group 2
  std::array<std::array<MarkForms, 10>, 5> sect;  // of group 3; the first and the last are taken from `MenPai`

  void complete();
  /// Only the forms of its group.
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(MarkRow, (), (id, address, sect))

inline constinit Table<MarkRow> Mark{"Story/Mark"};

}  // namespace kx::settings
