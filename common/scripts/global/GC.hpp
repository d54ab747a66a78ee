#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Garbage-collector settings for hosts whose script runtime has one.
struct GC {
  static constexpr bool allow_step = true;
  static constexpr int gcstep_default = 200;  // step multipliers
  static constexpr int gcstep_uplimit = 1000;
  static constexpr int gcstep_threshold = 10000;  // kilobytes
};
BOOST_DESCRIBE_STRUCT(GC, (), (allow_step, gcstep_default, gcstep_threshold, gcstep_uplimit))

}  // namespace kx::global
