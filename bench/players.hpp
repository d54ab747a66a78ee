#pragma once

#include "host/commands/career.hpp"

#include <functional>

/// Simulated players, of whom each has a number.
namespace kx::bench {

/// A beginner. All sects are among them.
host::Player beginner(int number);

/// Works for each number below `end`, on all cores, in layers where time passes at once. From the same number comes the
/// same each time. No more begin when that takes too long. Gives how many did.
int eachInTurn(int end, double seconds, const std::function<void(int number, host::RestingClock&)>& work);

}  // namespace kx::bench
