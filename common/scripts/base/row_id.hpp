#pragma once

#include "base/value.hpp"

#include <algorithm>

namespace kx {

/// The name of a design table, as a template's argument.
template <std::size_t N>
struct TableName {
  char text[N];
  constexpr TableName(const char (&name)[N]) { std::ranges::copy(name, text); }
};

/// The id of a row of another table: `Id<"Skill">`. Whether the row exists is checked as the tables load; 0 and -1
/// stand for none.
template <TableName Name>
struct Id {
  static constexpr std::string_view kTable{Name.text};
  int id = 0;

  constexpr Id(int row = 0) : id(row) {}
  constexpr operator int() const { return id; }
  Value toValue() const { return id; }
};

}  // namespace kx
