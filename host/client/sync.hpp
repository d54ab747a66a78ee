#pragma once

#include "base/value.hpp"

/// What the server tells a client of its player, taken into what the client knows already.
namespace kx::host {

/// `SC_SyncPlayerInfo`: a field that is sent replaces the one that was there. Of the story levels only some are sent.
void syncPlayer(Record& player, const Value& msg);
/// `SC_SyncItemInfo`: so does each slot. An empty one has the count 0.
void syncItems(Record& bags, const Value& msg);
/// `SC_SyncMeridian` tells everything.
void syncMeridian(Record& meridians, const Value& msg);

}  // namespace kx::host
