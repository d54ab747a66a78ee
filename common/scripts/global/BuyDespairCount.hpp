#pragma once

#include "global/RunsForSale.hpp"

namespace kx::global {

/// Extra runs of the daily copies.
struct BuyDespairCount : RunsForSale {
  static constexpr Set<Id<"DailyActivity">, 5> OpenDespaor{50, 51, 52, 53, 54};  // the activities that sell them
};
BOOST_DESCRIBE_STRUCT(BuyDespairCount, (RunsForSale), (OpenDespaor))

}  // namespace kx::global
