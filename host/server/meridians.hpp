#pragma once

#include "host/player/player.hpp"

/// Meridians, whose acupoints are opened one after another.
namespace kx::host {

struct MeridianId {
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(MeridianId, (), (id))
/// Starts a meridian. This doesn't need a faction, but the meridian's effect does.
Outcome startMeridian(Player& player, const MeridianId& request);

struct AcupointId {
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(AcupointId, (), (id))
/// Pays for an acupoint, which will be open after some time. The outcome's `info` is its id and that time.
Outcome openAcupoint(Player& player, const AcupointId& request);

}  // namespace kx::host
