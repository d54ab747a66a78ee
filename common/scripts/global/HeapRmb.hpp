#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct HeapRmbWindow {
  Date openTime{};
  Date closeTime{};
};
BOOST_DESCRIBE_STRUCT(HeapRmbWindow, (), (openTime, closeTime))

struct HeapRmbTier {
  int needRmb;
  Few<PrizeEntry, 1> items;
};
BOOST_DESCRIBE_STRUCT(HeapRmbTier, (), (needRmb, items))

/// The activity that rewards a player's total payments within a period.
struct HeapRmb {
  static constexpr HeapRmbWindow october28{{2015, 10, 28, 0, 0, 1}, {2015, 11, 2, 23, 59, 59}};
  static constexpr HeapRmbWindow october29{{2015, 10, 29, 0, 0, 1}, {2015, 11, 4, 23, 59, 59}};
  /// The period by game server id.
  static constexpr Map<HeapRmbWindow, 5> serverId{
      {1, october28}, {2, october28}, {3, october29}, {501, october28}, {502, october28}};

  // clang-format off
  static constexpr auto priceList = rows<HeapRmbTier>({
      {  200, {{100,    20}}},
      { 1000, {{100,   100}}},
      { 2000, {{100,   240}}},
      { 3000, {{100,   360}}},
      { 4000, {{100,   560}}},
      {10000, {{100,  1600}}},
      {20150, {{100,  3600}}},
      {50000, {{100, 10000}}},
  });
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(HeapRmb, (), (serverId, priceList))

}  // namespace kx::global
