#pragma once

#include "base/value.hpp"

#include <string_view>

/// Named stores through which a host shares the player's data with the layer:
///   "bag_infor"     the client's bags by `BagType`, each a list of item entries by slot
///   "player_infor"  the client's player, empty until one is loaded; `heroInfo` lists the heroes
///   "faction_info"  the player's faction; `lv` is its level
namespace kx::data_mgr {

struct Stores {
  RecordRef byName = record();

  Value toValue() const { return byName; }
};

/// The store of this name. If there is none, it is created from `initial` or as an empty record.
RecordRef get(std::string_view name, RecordRef initial = {});

/// Replaces the store of this name. References to the old store stay valid.
RecordRef set(std::string_view name, RecordRef store = {});

void cleanup(std::string_view name);
void clear();

/// Logs the contents of all stores.
void dump();

}  // namespace kx::data_mgr
