#pragma once

#include "settings/places.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The result of a player's operation: the code that messages carry, and the name by which rules know it.
struct OpResultRow {
  static constexpr std::string_view kNeeded[] = {"id"};

  int code = 0;
  std::string id;
  int values = 0;       // how many come with it
  TextWithPlaces text;  // what the player sees, with a place for each value

  void complete() const { checkPlaces(text.shown, static_cast<std::size_t>(values)); }
};
BOOST_DESCRIBE_STRUCT(OpResultRow, (), (code, id, values, text))

inline constinit Table<OpResultRow, &OpResultRow::code> OpResult{"Host/OpResult"};

}  // namespace kx::settings
