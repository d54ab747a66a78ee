#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// What players write about a kung fu.
struct WuxueCritique {
  static constexpr int limitVip = 1;
  static constexpr int maxPlrCriByDay = 2;  // comments of one player a day
  static constexpr int maxText = 50;
  static constexpr int maxCirCount = 20;  // comments on one kung fu
  static constexpr int maxGood = 9999;    // likes of one comment
};
BOOST_DESCRIBE_STRUCT(WuxueCritique, (), (limitVip, maxPlrCriByDay, maxText, maxCirCount, maxGood))

}  // namespace kx::global
