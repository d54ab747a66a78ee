#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Players' comments on a kung fu.
struct WuxueCritique {
  static constexpr int limitVip = 1;
  static constexpr int maxPlrCriByDay = 2;  // comments per player and day
  static constexpr int maxText = 50;
  static constexpr int maxCirCount = 20;  // comments on one kung fu
  static constexpr int maxGood = 9999;    // likes per comment
};
BOOST_DESCRIBE_STRUCT(WuxueCritique, (), (limitVip, maxPlrCriByDay, maxText, maxCirCount, maxGood))

}  // namespace kx::global
