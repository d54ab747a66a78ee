#pragma once

#include "global/setting.hpp"

#include <cmath>

namespace kx::global {

/// Friends can help a player to open an acupoint sooner, and get a gift in return.
struct AcupointHelp {
  static constexpr int MaxHelpCount = 8;
  static constexpr int thanksDayCount = 3;
  static constexpr Id<"Item"> thanksToItemId = 9541542;  // food for 30 energy
  static constexpr int thanksToItemNum = 1;
  static constexpr int thanksUseRmb = 10;

  // clang-format off
  using Pair = List<int, 2>;
  static constexpr auto VipHelpPerSec = rows<Pair, 0>({  // by VIP level from 0
      {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0},
      {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0},
      {1, 1}, {1, 1}, {1, 1}, {1, 1}, {1, 1},
      {2, 2}});
  static constexpr auto LvHelpPerSec = rows<Pair>({{0, 0}, {5, 1}, {5, 1}, {5, 2}, {5, 2}, {5, 3}});

  // By quality                         1      2      3       4       5       6
  static constexpr List ComMoney   {10000, 25000, 50000, 100000, 250000, 500000};
  static constexpr List RetainMoney{   50,   100,   200,    400,    800,   1600};
  // clang-format on

  static double coolTime(double helpTime) { return std::floor(helpTime / 3000) * 120; }
  /// One food item, worth 1 energy, for every full 3000 of help.
  static std::optional<PrizeEntry> getPriceItem(double helpTime) {
    const double count = std::floor(helpTime / 3000);
    if (!(count > 0)) return {};
    return PrizeEntry{.typeId = 9541547, .count = static_cast<int>(count)};
  }
  /// 0 for an unknown quality.
  static int getComMoney(double quality) {
    const int* money = ComMoney.find(quality);
    return money ? *money : 0;
  }
  static int getRetainMoney(double quality) {
    const int* money = RetainMoney.find(quality);
    return money ? *money : 0;
  }
};
BOOST_DESCRIBE_STRUCT(AcupointHelp, (),
                      (MaxHelpCount, thanksDayCount, thanksToItemId, thanksToItemNum, thanksUseRmb, VipHelpPerSec,
                       LvHelpPerSec))

}  // namespace kx::global
