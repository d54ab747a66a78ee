#pragma once

#include "host/commands/career.hpp"

#include <functional>

/// Simulated players, identified by a number.
namespace kx::bench {

/// A new player. The sect and the sex depend on the number.
host::Player beginner(int number);

/// Runs `work` for each number below `end`, on all cores, in layers with a clock that it can set forward. The random
/// numbers depend only on the number. After `seconds`, no further ones are started. Returns how many were started.
int runInParallel(int end, double seconds, const std::function<void(int number, host::RestingClock&)>& work);

}  // namespace kx::bench
