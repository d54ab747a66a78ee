#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct SweepChoice {
  int count;  // runs
  int useE;   // the energy that they cost
  int useR;   // a second cost, one for each run
};
BOOST_DESCRIBE_STRUCT(SweepChoice, (), (count, useE, useR))

/// Clearing a passed story level without a fight: what a player may choose on the normal levels, and on the elite ones.
inline constexpr List Sweep{
    rows<SweepChoice>({{1, 6, 1}, {10, 60, 10}}),
    rows<SweepChoice>({{1, 12, 1}, {3, 36, 3}}),
};

}  // namespace kx::global
