/*
 * Checks what extra runs cost and who may buy how many.
 */
#include "global/RunsForSale.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::global {
namespace {

TEST(RunsForSale, EachRunHasItsPrice) {
  // The price sums up the single runs that follow those already bought: 350 for the first three
  // and 600 for the next two make 950 for five.
  const struct {
    double count, bought, price;
  } cases[] = {{1, 0, 50}, {3, 0, 350}, {2, 3, 600}, {5, 0, 950}, {12, 0, 8050}, {0, 4, 0}, {-5, 4, 0}};
  for (const auto& [count, bought, price] : cases)
    EXPECT_EQ(RunsForSale::getPrice(count, bought), price) << count << " after " << bought;
}

TEST(RunsForSale, OnlyWholeCountsWithinTheAllowanceAreSold) {
  // Level 15 allows 5 runs, including earlier purchases, so 4 + 1 passes and 4 + 2 doesn't. Level
  // 16 doesn't exist.
  const struct {
    double vipLv, count, bought;
    bool sold;
  } cases[] = {{15, 5, 0, true},  {15, 1, 4, true},    {10, 3, 0, true},        {15, 2, 4, false},
               {4, 1, 0, false},  {15, 0, 0, false},   {15, -3, 0, false},      {15, 1.5, 0, false},
               {16, 1, 0, false}, {15, NAN, 0, false}, {15, INFINITY, 0, false}};
  for (const auto& [vipLv, count, bought, sold] : cases)
    EXPECT_EQ(RunsForSale::canBuy(vipLv, count, bought), sold) << count << " after " << bought << " at level " << vipLv;

  EXPECT_THROW(RunsForSale::getPrice(1e300, 0), Error);
}

}  // namespace
}  // namespace kx::global
