/*
 * Checks the betting odds of TopFight, given in whole numbers, for both currencies.
 */
#include "global/TopFight.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(TopFight, OddsFollowPowerUntilSomebodyBets) {
  using enum egame::TopOdds;
  // Without bets, the odds follow the fight values and are rounded down: 3 to 1 gives 1083 and 1
  // to 3 gives 2416. Once there are bets, their totals decide. The result stays between 1010 and a
  // maximum of 100000 for Money or 50000 for Rmb.
  const struct {
    egame::TopOdds type;
    double fightA, fightB, allA, allB;
    int odds;
  } cases[] = {
      {Money, 1000, 1000, 0, 0, 1750},  {Money, 2000, 1000, 0, 0, 1250}, {Money, 1000, 2000, 0, 0, 2250},
      {Money, 3, 1, 0, 0, 1083},        {Money, 1, 3, 0, 0, 2416},       {Money, 0, 0, 0, 0, 1750},
      {Money, 10000, 1000, 0, 0, 1010},  // the minimum
      {Money, 5, 5, 1000, 3000, 3246},  {Money, 5, 5, 0, 100, 75000},    {Money, 5, 5, 100, 0, 1010},
      {Money, 5, 5, 0, 200, 100000},    {Rmb, 5, 5, 0, 100, 50000},      {Rmb, 5, 5, 0, 1e300, 50000},
  };
  for (const auto& [type, fightA, fightB, allA, allB, odds] : cases)
    EXPECT_EQ(TopFight::Odds(type, fightA, fightB, allA, allB), odds)
        << fightA << " against " << fightB << ", bets " << allA << " and " << allB;
}

}  // namespace
}  // namespace kx::global
