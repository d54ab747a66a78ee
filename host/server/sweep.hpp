#pragma once

#include "host/player/player.hpp"

/// Repeating cleared story levels: without fighting, and beyond the daily limit.
namespace kx::host {

struct SweepLevel {
  int id = 0;
  int type = 0;  // the choice, of those in `Sweep`
};
BOOST_DESCRIBE_STRUCT(SweepLevel, (), (id, type))
/// Pays the rewards of several runs of a cleared level.
Outcome sweep(Player& player, const SweepLevel& request);

struct ResetLevel {
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(ResetLevel, (), (id))
/// Buys a reset of today's runs of an elite level.
Outcome resetLevel(Player& player, const ResetLevel& request);

}  // namespace kx::host
