#pragma once

#include "settings/any_table.hpp"
#include "support/test_folder.hpp"
#include "support/test_rows.hpp"

namespace kx::settings {

/// The error that loading a table with this single row reports, without the file's name; "nothing" if the row is valid.
template <class Row, auto... Keys>
std::string problemOf(std::string_view path, const std::string& row) {
  const test::TestFolder folder;
  folder.write(std::string(path) + "/1.jsonl", row);
  Table<Row, Keys...> table(path);
  const TestRows rows(table, {});
  try {
    loadNow(listOf(table), {folder.path()});
    return "nothing";
  } catch (const Error& error) {
    const std::string_view found = error.what();
    const std::string place = folder / std::string(path) + "/1.jsonl:1";
    if (!found.starts_with(place)) return std::string(found);
    return std::string(found.substr(found.find_first_not_of(".: ", place.size())));
  }
}

}  // namespace kx::settings
