#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The result of a player's operation: the code that messages carry, and the name by which rules know it.
struct OpResultRow {
  int code = 0;
  std::string id;
  Text text;  // what the player sees: a format for the values that come with the result
};
BOOST_DESCRIBE_STRUCT(OpResultRow, (), (code, id, text))

inline constinit Table<OpResultRow, &OpResultRow::code> OpResult{"Host/OpResult"};

}  // namespace kx::settings
