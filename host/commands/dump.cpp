/*
 * Looks up a name among both the design tables and the settings records, and prints what it finds
 * to stdout. Errors go to stderr, with suggestions for an unknown name.
 */
#include "host/commands/dump.hpp"

#include "base/dumper.hpp"
#include "global/records.hpp"
#include "host/services.hpp"
#include "settings/any_table.hpp"

#include <boost/algorithm/string/trim.hpp>
#include <fmt/ranges.h>

#include <algorithm>
#include <cctype>
#include <set>

namespace kx::host {

// A name shared by a table and a record appears once, and the set keeps the names sorted for
// output.
static std::set<std::string_view> names() {
  std::set<std::string_view> all;
  for (const auto& table : settings::tables()) all.insert(table->name());
  for (const global::SettingsRecord& record : global::records()) all.insert(record.name);
  return all;
}

void printNames() { fmt::print("{}\n", fmt::join(names(), "\n")); }

/// If a table and a settings record have the same name, the result contains both, under their namespaces.
static Value find(const std::string& name, std::optional<int> id) {
  const settings::AnyTable* table = settings::findTable(name);
  const Value rows = table == nullptr ? Value() : table->toValue(id);
  const auto settings = std::ranges::find(global::records(), name, &global::SettingsRecord::name);
  // An id selects a row of a table, so settings records are left out when one is given.
  if (id || settings == global::records().end()) return rows;
  return table == nullptr ? settings->show() : record({{"global", settings->show()}, {"settings", rows}});
}

/// Suggestions for a mistyped name: names with the same initial, or else all.
static std::set<std::string_view> namesLike(const std::string& name) {
  std::set<std::string_view> like = names();
  // Only the typed initial is converted to upper case: "skill" suggests names that start with "S".
  std::erase_if(like, [&](std::string_view known) { return known[0] != std::toupper(name[0]); });
  return like.empty() ? names() : like;
}

bool dump(const std::string& name, std::optional<int> id) {
  // The layer is built on the services, so they are declared first and destroyed last.
  const HostServices services;
  const Layer layer(services.services());
  loadTables();
  const Value found = find(name, id);
  // A known name without a result is taken to mean a missing row, so `*id` relies on lookups
  // without an id yielding a record.
  if (found.record() != nullptr)
    fmt::print("{}\n", boost::trim_right_copy(dumper::dump(*found.record())));
  else if (names().contains(name))
    fmt::print(stderr, "{} has no row {}.\n", name, *id);
  else
    fmt::print(stderr, "Unknown table or record {}. Did you mean one of: {}\n", name, fmt::join(namesLike(name), ", "));
  return found.record() != nullptr;
}

}  // namespace kx::host
