#pragma once

#include "settings/placeholders.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The result of a player's operation: its code in messages, and its name in the rules.
struct OpResultRow {
  static constexpr std::string_view kNeeded[] = {"id", "text"};
  static constexpr std::string_view kDistinct[] = {"id"};

  int code = 0;
  std::string id;
  int values = 0;   // the number of values that are sent with it
  TextFormat text;  // shown to the player, with a placeholder for each value

  void complete() const { checkPlaceholders(text.shown, static_cast<std::size_t>(values)); }
};
BOOST_DESCRIBE_STRUCT(OpResultRow, (), (code, id, values, text))

inline constinit Table<OpResultRow, &OpResultRow::code> OpResult{"Host/OpResult"};

}  // namespace kx::settings
