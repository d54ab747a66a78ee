#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// A quick run grants the events of some idle time at once. `Vip::EventOnce` has the number of runs per day, including
/// the free ones, and the price of the others.
struct EventOnce {
  static constexpr int FreeTimes = 1;  // per day
  static constexpr int Time = 7200;    // idle seconds per run
};
BOOST_DESCRIBE_STRUCT(EventOnce, (), (FreeTimes, Time))

}  // namespace kx::global
