#pragma once

#include "host/player/player.hpp"

/// Story levels once more: without a fight, and more often than a day allows.
namespace kx::host {

struct SweepLevel {
  int id = 0;
  int type = 0;  // the choice, of those in `Sweep`
};
BOOST_DESCRIBE_STRUCT(SweepLevel, (), (id, type))
/// Brings what so many runs of a cleared level pay.
Outcome sweep(Player& player, const SweepLevel& request);

struct ResetLevel {
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(ResetLevel, (), (id))
/// The runs of the day of an elite level anew.
Outcome resetLevel(Player& player, const ResetLevel& request);

}  // namespace kx::host
