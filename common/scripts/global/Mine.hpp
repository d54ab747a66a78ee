#pragma once

#include "consts/egame.hpp"
#include "global/setting.hpp"

namespace kx::global {

/// The mines, in which a player digs openly or in secret.
struct Mine {
  static constexpr int maxPitCount = 8;
  static constexpr int mineCount = 5;
  static constexpr int occupyTime = 300;  // seconds
  static constexpr List needPoint{0, 0, 1, 2};

  /// The price of skipping the wait, which doesn't depend on its length.
  static int getSkipCost(double /*time*/) { return 50; }

  struct Prize {
    double money;
    std::optional<int> priceId;  // a row of `Price`; nothing for an unknown tier
  };
  static Prize getPrice(std::optional<double> fight, double tier, egame::MineFightType mineType);
};
BOOST_DESCRIBE_STRUCT(Mine, (), (maxPitCount, mineCount, occupyTime, needPoint))

}  // namespace kx::global
