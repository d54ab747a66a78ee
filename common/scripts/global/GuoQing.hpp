/*
 * Pairs a daily activity's id with its description.
 */
#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// The national-day activity.
struct GuoQing {
  static constexpr Id<"DailyActivity"> dailyId = 8;
  // The literals join into one string; the tag opened in the first closes in the second.
  static constexpr Phrase desc{
      "</{color:227,202,172,255}国庆佳节，异域武者齐聚中原。每天可根据自己的战力，从中选择一位进行挑战，"
      "获胜即可随机获得奖励列表中的一件物品。/>"};
};
BOOST_DESCRIBE_STRUCT(GuoQing, (), (dailyId, desc))

}  // namespace kx::global
