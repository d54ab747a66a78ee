#pragma once

#include "settings/table.hpp"

#include <utility>

// Tests set only the fields that they need.
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"

namespace kx::settings {

/// Replaces all rows of a table until the end of the scope. Rows that are loaded meanwhile are dropped then.
///
///   TestRows<ItemRow> rows(settings::Item, {{.id = 5, .price = 100}, {.id = 6}});
///   TestRows rows(settings::Title, {{.titleId = 1, .titleLv = 1, .needVal1 = 10}});
template <class Row, auto FirstKey = &Row::id, auto... MoreKeys>
class TestRows {
 public:
  TestRows(Table<Row, FirstKey, MoreKeys...>& table, std::vector<Row> rows)
      : mTable(table), mBefore(std::exchange(table.mRows, table.sorted(std::move(rows)))) {}
  ~TestRows() { delete std::exchange(mTable.mRows, mBefore); }
  TestRows(const TestRows&) = delete;
  TestRows& operator=(const TestRows&) = delete;

 private:
  Table<Row, FirstKey, MoreKeys...>& mTable;
  decltype(mTable.mRows) mBefore;
};

}  // namespace kx::settings
