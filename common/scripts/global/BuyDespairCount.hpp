#pragma once

#include "global/BoughtRuns.hpp"

namespace kx::global {

/// More runs of the daily copies.
struct BuyDespairCount : BoughtRuns {
  static constexpr Set OpenDespaor{50, 51, 52, 53, 54};  // the entries of `DailyActivity` that sell them
};
BOOST_DESCRIBE_STRUCT(BuyDespairCount, (BoughtRuns), (OpenDespaor))

}  // namespace kx::global
