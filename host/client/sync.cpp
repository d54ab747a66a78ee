/*
 * Merges messages into the records in place, at different depths: most player fields are replaced
 * whole, chapters by level and bags by slot. Fields, levels and slots that a message doesn't name
 * stay as they were.
 */
#include "host/client/sync.hpp"

#include "base/algo.hpp"
#include "base/convert.hpp"

#include <map>

namespace kx::host {

/// The record in a field, created if it is missing.
static Record& recordIn(Record& record, const Value& field) {
  // A value of another type is replaced too, so that there is a record to return.
  if (record.get(field).record() == nullptr) record.set(field, kx::record());
  return *record.get(field).record();
}

void syncPlayer(Record& player, const Value& msg) {
  for (const auto& [field, value] : *fromValue<RecordRef>(msg)) {
    if (field != Value("chapter")) {
      player.set(field, value);
      continue;
    }
    // With levels 1 and 2 stored, a message with 2 and 3 keeps 1, replaces 2 and adds 3.
    Record& levels = recordIn(player, field);
    for (const auto& [id, level] : *fromValue<RecordRef>(value)) levels.set(id, level);
  }
}

void syncItems(Record& bags, const Value& msg) {
  for (const auto& [bag, entries] : fromValue<std::map<int, std::map<int, RecordRef>>>(msg)) {
    Record& slots = recordIn(bags, bag);
    for (const auto& [slot, entry] : entries) slots.set(slot, entry->get("count") == Value(0) ? Value() : entry);
  }
}

void syncMeridian(Record& meridians, const Value& msg) { algo::overwriteTable(meridians, *fromValue<RecordRef>(msg)); }

}  // namespace kx::host
