/*
 * Tests a random generator whose chance of a hit grows with each miss and starts again after a
 * hit. Chances and rolls are in thousandths.
 */
#include "pseudo_random.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <set>

namespace kx::pseudo_random {

TEST(PseudoRandom, DerivesTheIncrementFromTheChance) {
  const std::pair<int, int> steps[] = {{0, -1},    {12, -1},   {13, 0},    {26, 0},    {27, 1},
                                       {50, 3},    {100, 14},  {200, 55},  {300, 118}, {500, 303},
                                       {670, 509}, {671, 510}, {800, 750}, {900, 888}, {1000, 1000}};
  for (const auto& [chance, step] : steps) EXPECT_EQ(getCByP(chance), step) << chance;
}

TEST(PseudoRandom, HitsAtTheNominalRateWithBoundedMisses) {
  test::TestLayer layer;
  CPseudoRandom roller(100);
  int hits = 0;
  std::int64_t tries = 1;
  std::set<std::int64_t> rolled;
  for (int at = 0; at < 100'000; ++at) {
    ASSERT_EQ(roller.getTimes(), tries);
    const auto result = roller.getResult();
    // The step for a chance of 100 is 14. After 71 tries the threshold is 994, and the 72nd
    // reaches 1008, above the highest roll of 1000, so it must hit.
    ASSERT_EQ(result.threshold, tries * 14);
    ASSERT_EQ(result.hit, result.rolled <= result.threshold);
    ASSERT_LE(tries, 72);
    tries = result.hit ? 1 : tries + 1;
    hits += result.hit;
    rolled.insert(result.rolled);
  }
  EXPECT_NEAR(hits, 10'000, 500);
  EXPECT_EQ(rolled.size(), 1000u);
  EXPECT_EQ(*rolled.begin(), 1);
}

TEST(PseudoRandom, KeepsItsCountWhenTheChanceChanges) {
  test::TestLayer layer;
  CPseudoRandom roller;
  for (int miss = 0; miss < 5; ++miss) EXPECT_FALSE(roller.getResult().hit);
  // Five misses make this the sixth try, and the new chance has a step of 55: the threshold is 330
  // at once.
  EXPECT_EQ(roller.getResult(200).threshold, 6 * 55);
  EXPECT_EQ(roller.get("mPVal"), Value(200));
}

}  // namespace kx::pseudo_random
