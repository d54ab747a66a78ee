#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Runs that a player buys when those of the day are used up. Daily copies and trial halls sell them alike.
struct RunsForSale {
  // clang-format off
  // A day, by VIP level               0   1   2   3   4   5   6   7   8   9  10  11  12  13  14  15
  static constexpr ListFrom0 VipCount{ 0,  0,  0,  0,  0,  1,  1,  1,  1,  1,  3,  3,  3,  3,  3,  5};
  // clang-format on

  /// Whether a player may buy `count` runs when `buyCount` were bought already today. To be asked before the price.
  static bool canBuy(double vipLv, double count, double buyCount);
  static double getPrice(double count, double buyCount);
};
BOOST_DESCRIBE_STRUCT(RunsForSale, (), (VipCount))

}  // namespace kx::global
