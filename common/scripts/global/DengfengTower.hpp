#pragma once

#include "global/asset.hpp"

namespace kx::global {

struct TowerPrize {
  int min;  // ranks
  int max;
  Few<PrizeEntry, 2> items;
};
BOOST_DESCRIBE_STRUCT(TowerPrize, (), (min, max, items))

struct DengfengTower {
  static constexpr int challengeEnergy = 0;
  static constexpr int dayCount = 1;
  static constexpr int dengfengtowerMinRank = 50;
  static constexpr int maxFloor = 6;

  // clang-format off
  static constexpr auto PriceList = rows<TowerPrize>({
      // min    max   items, each with its count
      {    1,      1, {{95405050, 1}, {95410029, 2}}},
      {    2,      2, {{95404050, 1}, {95410029, 1}}},
      {    3,      3, {{95404050, 1}, {95410023, 2}}},
      {    4,     10, {{95410014, 2}, {95410011, 2}}},
      {   11,     50, {{95410004, 3}, {95410001, 3}}},
      {   51, 100000, {{95410004, 3}, {95410001, 3}}},
  });

  // The requirement for a chamber: none, or kung fu of this quality or kind.
  static constexpr auto QualificationText = rows<Phrase, 0>({
      "无限制",
      "白色", "绿色", "蓝色", "紫色", "金色", "红色",
      "拳掌", "刀法", "剑法", "奇门", "内功", "轻功", "杂学",
  });
  static constexpr auto Qualification = files<"images/widgets/dengfengtower_%02d.png", 13>;
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(DengfengTower, (),
                      (challengeEnergy, dayCount, dengfengtowerMinRank, maxFloor, PriceList, QualificationText,
                       Qualification))

}  // namespace kx::global
