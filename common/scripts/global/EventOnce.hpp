#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// A run that grants the events of some idle time at once. `Vip::EventOnce` says how many there are a day, the free
/// ones included, and what the others cost.
struct EventOnce {
  static constexpr int FreeTimes = 1;  // a day
  static constexpr int Time = 7200;    // the idle seconds of a run
};
BOOST_DESCRIBE_STRUCT(EventOnce, (), (FreeTimes, Time))

}  // namespace kx::global
