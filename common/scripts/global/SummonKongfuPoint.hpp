/*
 * Defines the point tiers of a summoning activity, from the highest to the lowest, with the prize
 * of each and the text shown to players. The text names the featured book itself, so it must be
 * edited when that changes.
 */
#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct SummonPointTier {
  int point;
  Few<PrizeEntry, 1> items;
};
BOOST_DESCRIBE_STRUCT(SummonPointTier, (), (point, items))

/// The activity that rewards summoning kung fu.
struct SummonKongfuPoint {
  // At this rate, the lowest tier takes 10 draws and the highest 300.
  static constexpr int oncePoint = 1;  // per draw

  // clang-format off
  static constexpr auto priceList = rows<SummonPointTier>({
      {300, {{9520361,    1}}},
      {200, {{9540023,    5}}},
      {150, {{9541517,   15}}},
      {100, {{95405050,   2}}},
      { 50, {{951199935, 20}}},
      { 10, {{95404050,   1}}},
  });
  // clang-format on

  static constexpr Phrase desc{
      "</{color:227,202,172,255}活动期间，召唤商店开放限时召唤，有几率获得珍稀的红色武学秘籍/>"
      "</{color:255,57,42,255}《刑天狂刀》/>"
      "</{color:227,202,172,255}。\n"
      "使用元宝召唤可获得积分，累计积分达到要求后，奖励通过邮件发放。"
      "使用积分不会减少累计积分，活动时间以外获得的积分不计入累计。/>"};
};
BOOST_DESCRIBE_STRUCT(SummonKongfuPoint, (), (oncePoint, priceList, desc))

}  // namespace kx::global
