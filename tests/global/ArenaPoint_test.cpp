/*
 * Checks the prices, opponents and chest prizes of ArenaPoint. Prices and prizes are compared with
 * fixed tables. Opponents are random, so windowsOf draws them many times under a TestLayer and the
 * tests compare the lowest and highest rank seen with the expected windows.
 */
#include "global/ArenaPoint.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

using enum egame::ArenaPointPrizeType;

TEST(ArenaPoint, PricesDependOnTheNumberOfPurchases) {
  // A count of 0 costs as much as 9, while 1 is free.
  const std::pair<double, int> refreshes[] = {{0, 200}, {1, 0}, {2, 10}, {8, 100}, {9, 200}};
  for (const auto& [count, price] : refreshes) EXPECT_EQ(ArenaPoint::getRefreshRmb(count), price) << count;

  ASSERT_TRUE(ArenaPoint::getCountRmb(2));
  EXPECT_EQ(ArenaPoint::getCountRmb(2)->rmb, 100);
  EXPECT_EQ(ArenaPoint::getCountRmb(2)->count, ArenaPoint::dayCount);
  EXPECT_FALSE(ArenaPoint::getCountRmb(0));
  EXPECT_FALSE(ArenaPoint::getCountRmb(3));
}

/// The lowest and the highest rank drawn for each opponent.
std::array<std::array<int, 3>, 2> windowsOf(int rank, int maxRank, egame::ArenaPointPrizeType chest) {
  // Both start at the opposite end, so the first draw replaces them.
  std::array<int, 3> low{maxRank, maxRank, maxRank}, high{};
  // The tests expect the exact ends of each window. The widest has 150 ranks, so with even draws
  // 5000 tries practically never miss an end.
  for (int draw = 0; draw < 5000; ++draw) {
    const std::array<int, 3> drawn = ArenaPoint::getFightPlr(rank, maxRank, chest).value();
    for (std::size_t at = 0; at < 3; ++at) {
      EXPECT_NE(drawn[at], rank);
      low[at] = std::min(low[at], drawn[at]);
      high[at] = std::max(high[at], drawn[at]);
    }
  }
  return {low, high};
}

TEST(ArenaPoint, OpponentsDependOnRankAndChest) {
  test::TestLayer layer;
  // Ranks 250 and 251 lie on both sides of a change: the first window starts at 51 for one and at
  // 2 for the other. The player's own rank is left out, so for 260 the second window ends at 259
  // and the third starts at 261.
  const struct {
    int rank, maxRank;
    egame::ArenaPointPrizeType chest;
    std::array<int, 3> lowest, highest;
  } cases[] = {
      {1, 1000, GoldBox, {2, 4, 11}, {3, 10, 20}},
      {6, 1000, SilverBox, {31, 101, 251}, {100, 250, 300}},
      {250, 1000, GoldBox, {51, 101, 121}, {100, 120, 150}},
      {251, 1000, GoldBox, {2, 52, 102}, {51, 101, 151}},
      {260, 2000, SilverBox, {161, 211, 261}, {210, 259, 310}},
      {900, 1000, CuprumBox, {751, 801, 851}, {800, 850, 899}},
      {700, 1000, CuprumBox, {751, 801, 851}, {800, 850, 900}},
  };
  for (const auto& [rank, maxRank, chest, lowest, highest] : cases) {
    const auto [low, high] = windowsOf(rank, maxRank, chest);
    EXPECT_EQ(low, lowest) << rank;
    EXPECT_EQ(high, highest) << rank;
  }
  EXPECT_FALSE(ArenaPoint::getFightPlr(1, 1000, egame::ArenaPointPrizeType(4)));
}

TEST(ArenaPoint, RangesOfOpponentsHaveNoGaps) {
  test::TestLayer layer;
  for (const int rank : {5, 9, 19, 49, 99, 249}) {
    // Empty at first, so the first window is compared with itself. It is kept across the chests,
    // whose order therefore matters: windows 2 to 3, 4 to 10 and 11 to 20 make the next chest
    // start at 21.
    std::optional<int> next;
    for (const auto chest : {GoldBox, SilverBox, CuprumBox}) {
      const auto [low, high] = windowsOf(rank, 1000, chest);
      for (std::size_t at = 0; at < 3; ++at) {
        EXPECT_EQ(low[at], next.value_or(low[at])) << rank;
        next = high[at] + 1;
      }
    }
  }
}

TEST(ArenaPoint, ChestsGrowWithFightingPower) {
  const struct {
    double fight;
    egame::ArenaPointPrizeType chest;
    double money, point;
    int prestige, priceId;
  } cases[] = {
      {0, GoldBox, 8429, 3283, 80, 301},        {0, SilverBox, 8072, 2189, 40, 302},
      {0, CuprumBox, 7715, 1642, 20, 303},      {100000, GoldBox, 10250, 13694, 80, 301},
      {100000, SilverBox, 9438, 9130, 40, 302}, {100000, CuprumBox, 8625, 6847, 20, 303},
  };
  // Fighting power changes only money and points, for gold from 8429 to 10250 and from 3283 to
  // 13694. Prestige and price id follow the chest.
  for (const auto& [fight, chest, money, point, prestige, priceId] : cases) {
    const auto prize = ArenaPoint::getPriceItem(fight, chest);
    ASSERT_TRUE(prize);
    EXPECT_EQ(prize->money, money) << fight << ", " << priceId;
    EXPECT_EQ(prize->point, point) << fight << ", " << priceId;
    EXPECT_EQ(prize->prestige, prestige);
    EXPECT_EQ(prize->priceId, priceId);
  }
}

}  // namespace
}  // namespace kx::global
