#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct SweepChoice {
  int count;  // runs
  int useE;   // energy cost, for levels with the usual energy
  int useR;   // 1 per run: the free sweeps are used first, then premium currency
};
BOOST_DESCRIBE_STRUCT(SweepChoice, (), (count, useE, useR))

/// Sweeping clears a completed story level without a fight. The choices on normal levels, and on elite ones.
inline constexpr List Sweep{
    rows<SweepChoice>({{1, 6, 1}, {10, 60, 10}}),
    rows<SweepChoice>({{1, 12, 1}, {3, 36, 3}}),
};

}  // namespace kx::global
