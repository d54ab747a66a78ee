#pragma once

#include "base/value.hpp"

#include <string_view>

/// Named stores of shared data, through which a host hands the layer its view of the player:
///   "bag_infor"     the client's bags by `BagType`, each a list of item entries by slot
///   "player_infor"  the client's player, empty until one is loaded; `heroInfo` lists the heroes
///   "faction_info"  the player's faction; `lv` is its level
namespace kx::data_mgr {

struct Stores {
  RecordRef byName = record();

  Value toValue() const { return byName; }
};

/// The store of that name; where there is none, `initial` or a new record becomes it.
RecordRef get(std::string_view name, RecordRef initial = {});

/// Puts a store in the place of any other of that name. Whoever holds the old one keeps it.
RecordRef set(std::string_view name, RecordRef store = {});

void cleanup(std::string_view name);
void clear();

/// Prints all stores into the log.
void dump();

}  // namespace kx::data_mgr
