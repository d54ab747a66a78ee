#pragma once

#include "host/player/player.hpp"

/// How a player opens his meridians, one acupoint after the other.
namespace kx::host {

struct MeridianId {
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(MeridianId, (), (id))
/// A faction isn't needed for it, only for what the meridian gives.
Outcome startMeridian(Player& player, const MeridianId& request);

struct AcupointId {
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(AcupointId, (), (id))
/// It is paid for now, and open after its time. The outcome tells which one will be open, and when.
Outcome openAcupoint(Player& player, const AcupointId& request);

}  // namespace kx::host
