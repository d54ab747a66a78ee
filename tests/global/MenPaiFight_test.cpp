/*
 * Covers the ranking contest of MenPaiFight: prizes by rank, the payment for a new best rank and
 * the draw of three opponents. Prizes are looked up or computed from ranks alone, while the draws
 * run inside a TestLayer and are checked by their order and by the range they cover.
 */
#include "global/MenPaiFight.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(MenPaiFight, ARanksPrizeIsThatOfTheFirstMatchingBand) {
  // 20 and 21, like 2000 and 2001, lie on either side of a band's end. The last band has to reach
  // 100000 at least.
  const std::pair<int, int> cases[] = {{1, 400}, {20, 130}, {21, 110}, {2000, 70}, {2001, 50}, {100000, 50}};
  for (const auto& [rank, renown] : cases) {
    ASSERT_NE(MenPaiFight::getMailPrize(rank), nullptr) << rank;
    EXPECT_EQ(MenPaiFight::getMailPrize(rank)->renown, renown) << rank;
  }
  EXPECT_EQ(MenPaiFight::getMailPrize(0), nullptr);
  EXPECT_GT(MenPaiFight::getFightPrize(true).renown, MenPaiFight::getFightPrize(false).renown);
}

TEST(MenPaiFight, ABestRankPaysForEveryRankPassed) {
  // The sum over all passed ranks is rounded up, so just above 3 becomes 4. A fall gives a
  // negative amount, as in -500 for each of 1,000,000,000 ranks in the last row.
  const struct {
    int from, to;
    double rmb;
  } cases[] = {{2, 1, 500},     {5, 1, 1100},     {100, 1, 2890},
               {2001, 2000, 1}, {6000, 5000, 51}, {5003, 4972, 4},  // just above 3, due to rounding errors
               {10, 10, 0},     {10, 12, -100},   {0, 5, 0},
               {1, 1'000'000'001, -5e11}};
  for (const auto& [from, to, rmb] : cases)
    EXPECT_EQ(MenPaiFight::getMaxRankPrize(from, to), rmb) << from << " to " << to;
}

TEST(MenPaiFight, TheFirstFourMeetEachOther) {
  test::TestLayer layer;
  EXPECT_EQ(MenPaiFight::getRandPlr(1), (std::array{2, 3, 4}));
  EXPECT_EQ(MenPaiFight::getRandPlr(2), (std::array{1, 3, 4}));
  EXPECT_EQ(MenPaiFight::getRandPlr(4), (std::array{1, 2, 3}));
}

TEST(MenPaiFight, OpponentsAreDrawnFromTheRanksAbove) {
  test::TestLayer layer;
  for (int rank = 5; rank <= 400; ++rank)
    for (int draw = 0; draw < 50; ++draw) {
      const auto [a, b, c] = MenPaiFight::getRandPlr(rank);
      EXPECT_TRUE(1 <= a && a <= b && b < c && c < rank) << rank << ": " << a << ", " << b << ", " << c;
      // Only for these ranks do the ranges of the first two opponents touch. At rank 91, they are
      // 65 to 75 and 75 to 85, so both can be 75.
      EXPECT_TRUE(a != b || (91 <= rank && rank <= 98)) << rank << ": " << a;
    }

  const struct {
    int rank;
    std::array<int, 3> lowest, highest;
  } cases[] = {{5, {1, 2, 3}, {2, 3, 4}},        {6, {1, 2, 3}, {2, 4, 5}},        {7, {1, 2, 3}, {4, 5, 6}},
               {90, {55, 56, 57}, {65, 75, 89}}, {91, {65, 75, 86}, {75, 85, 90}}, {100, {72, 83, 95}, {82, 93, 99}}};
  for (const auto& [rank, lowest, highest] : cases) {
    // The lowest values start at the rank itself, which no draw reaches. With 20000 draws, both
    // ends of these small ranges are practically certain to turn up.
    std::array<int, 3> low{rank, rank, rank}, high{};
    for (int draw = 0; draw < 20000; ++draw) {
      const std::array<int, 3> drawn = MenPaiFight::getRandPlr(rank);
      for (std::size_t at = 0; at < 3; ++at) {
        low[at] = std::min(low[at], drawn[at]);
        high[at] = std::max(high[at], drawn[at]);
      }
    }
    EXPECT_EQ(low, lowest) << rank;
    EXPECT_EQ(high, highest) << rank;
  }
}

}  // namespace
}  // namespace kx::global
