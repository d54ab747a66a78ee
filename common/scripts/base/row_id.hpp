#pragma once

#include "base/value.hpp"

#include <algorithm>

namespace kx {

/// The name of a design table, as a template argument.
template <std::size_t N>
struct TableName {
  char text[N];
  constexpr TableName(const char (&name)[N]) { std::ranges::copy(name, text); }
};

/// A reference to a row of another table: `Id<"Skill">`. The existence of the row is checked when the tables are
/// loaded; 0 and -1 mean none.
template <TableName Name>
struct Id {
  static constexpr std::string_view kTable{Name.text};
  int id = 0;

  constexpr Id(int row = 0) : id(row) {}
  constexpr operator int() const { return id; }
  Value toValue() const { return id; }
};

}  // namespace kx
