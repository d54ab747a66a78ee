#pragma once

#include "base/value.hpp"

/// Merges the server's updates into the client's copy of the player's data.
namespace kx::host {

/// `SC_SyncPlayerInfo` replaces the fields that are sent; of `chapter`, only the levels that are sent.
void syncPlayer(Record& player, const Value& msg);
/// `SC_SyncItemInfo` replaces the slots that are sent. A count of 0 empties a slot.
void syncItems(Record& bags, const Value& msg);
/// `SC_SyncMeridian` and `SC_UpdateAcupointInfo` replace everything.
void syncMeridian(Record& meridians, const Value& msg);

}  // namespace kx::host
