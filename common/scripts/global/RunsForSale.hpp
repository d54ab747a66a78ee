#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Extra runs that a player buys once the day's are used up. The same rules apply to daily copies and trial halls.
struct RunsForSale {
  // clang-format off
  // Per day, by VIP level             0   1   2   3   4   5   6   7   8   9  10  11  12  13  14  15
  static constexpr ListFrom0 VipCount{ 0,  0,  0,  0,  0,  1,  1,  1,  1,  1,  3,  3,  3,  3,  3,  5};
  // clang-format on

  /// Whether a player may buy `count` runs after `buyCount` others today. Must be checked before calling `getPrice`.
  static bool canBuy(double vipLv, double count, double buyCount);
  static double getPrice(double count, double buyCount);
};
BOOST_DESCRIBE_STRUCT(RunsForSale, (), (VipCount))

}  // namespace kx::global
