#pragma once

#include "global/RunsForSale.hpp"

namespace kx::global {

/// More runs of the daily copies.
struct BuyDespairCount : RunsForSale {
  static constexpr Set OpenDespaor{50, 51, 52, 53, 54};  // the entries of `DailyActivity` that sell them
};
BOOST_DESCRIBE_STRUCT(BuyDespairCount, (RunsForSale), (OpenDespaor))

}  // namespace kx::global
