/*
 * Adds a mistake for each id in the global records that leads to no row; ids of 0 or less count as
 * no reference.
 */
#include "global/records.hpp"
#include "settings/any_table.hpp"

namespace kx::settings {

void followGlobal(const FindsRow& findsRow, Mistakes& mistakes) {
  for (const global::SettingsRecord& record : global::kRecords)
    record.eachName([&](std::string_view field, std::string_view table, int id) {
      if (id > 0 && !findsRow(table, id))
        mistakes.push_back(fmt::format("{}.{}: {} has no row {}", record.name, field, table, id));
    });
}

}  // namespace kx::settings
