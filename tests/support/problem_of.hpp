#pragma once

#include "settings/any_table.hpp"
#include "support/test_folder.hpp"
#include "support/test_rows.hpp"

#include <boost/algorithm/string/erase.hpp>

namespace kx::settings {

/// The error that loading this row into an empty copy of the table reports, without its place; "nothing" if the row is
/// valid. If there are several rows, those after the first are named "1.jsonl:2" and so on.
template <const auto& table>
std::string problemOf(const std::string& row) {
  const test::TestFolder folder;
  const std::string path(table.path());
  folder.write(path + "/1.jsonl", row);
  auto copy = table;
  const TestRows rows(copy, {});
  try {
    loadNow(listOf(copy), {folder.path()});
    return "nothing";
  } catch (const Error& error) {
    const std::string found = boost::erase_all_copy(std::string(error.what()), folder / path + "/");
    const std::string_view place = "1.jsonl:1";
    return found.starts_with(place) ? found.substr(found.find_first_not_of(".: ", place.size())) : found;
  }
}

}  // namespace kx::settings
