#pragma once

#include "base/text.hpp"

#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx::settings {

/// The script list, with access to its columns by name.
class ScriptList {
 public:
  using Row = std::vector<std::string>;

  explicit ScriptList(std::vector<Row> rows) : mRows(std::move(rows)) {}

  std::span<const Row> rows() const { return std::span(mRows).subspan(std::min<std::size_t>(1, mRows.size())); }
  std::string_view text(const Row& row, std::string_view column) const {
    const std::size_t at = std::ranges::find(mRows.front(), column) - mRows.front().begin();
    return at < std::min(row.size(), mRows.front().size()) ? std::string_view(row[at]) : std::string_view();
  }
  int number(const Row& row, std::string_view column) const {
    return readWholeNumber<int>(text(row, column)).value_or(0);
  }
  /// Why the paths of a row are in the wrong columns; empty if they aren't.
  std::string mistakeIn(const Row& row) const {
    if (row.size() <= mRows.front().size() || row.back().empty()) return {};
    return "script/scripts.csv:" + std::to_string(&row - mRows.data() + 1) + ": there is a comma too many";
  }

 private:
  std::vector<Row> mRows;
};

}  // namespace kx::settings
