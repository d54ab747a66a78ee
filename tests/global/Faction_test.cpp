/*
 * Checks the donation and shop refresh rules of Faction against tables of inputs and expected
 * results. Donated money and rmb turn into exp and points, a daily limit caps what may still be
 * given, and a shop refresh is priced by its type. The limit depends on the current time, which
 * the test sets through a TestLayer.
 */
#include "global/Faction.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::global {
namespace {

using enum egame::FactionUpdateShopType;

TEST(Faction, DonationsYieldExpAndPoints) {
  // The rows fit 1 exp per 1000 money and 10 exp per rmb, rounded down: 12345 and 7 give 12.345 +
  // 70, so 82. Points are a tenth of that, rounded down again.
  const struct {
    double money, rmb, exp, point;
  } cases[] = {{50000, 0, 50, 5}, {12345, 7, 82, 8}, {9999, 0, 9, 0}, {-50000, -7, 0, 0}};
  for (const auto& [money, rmb, exp, point] : cases) {
    EXPECT_EQ(Faction::getPoint(money, rmb).exp, exp) << money;
    EXPECT_EQ(Faction::getPoint(money, rmb).point, point) << money;
  }
}

TEST(Faction, DonationLimitsAreResetDaily) {
  test::TestLayer layer;
  const std::int64_t today = 1445000000;
  layer.now = today;

  EXPECT_EQ(Faction::getMaxPoint(0, 30000, 0, today).money, 20000);
  EXPECT_EQ(Faction::getMaxPoint(0, 30000, 0, today - 86400).money, 50000);

  // More than the limit of 1100000 was given, so the remainder is 0 rather than negative.
  const Faction::DonateLimit spent = Faction::getMaxPoint(12, 2000000, 100, today);
  EXPECT_EQ(spent.money, 0);
  EXPECT_EQ(spent.rmb, 3900);
  EXPECT_EQ(spent.most.money, 1100000);
  EXPECT_EQ(spent.most.rmb, 4000);
}

TEST(Faction, OnlyWholeAmountsWithinTheLimitAreAccepted) {
  // Both limits are inclusive, and at least one amount must be above zero.
  const struct {
    double money, rmb;
    bool isTaken;
  } cases[] = {{20000, 0, true}, {1, 100, true},   {0, 1, true},    {0, 0, false},         {20001, 0, false},
               {0, 101, false},  {-1, 100, false}, {1.5, 0, false}, {NAN, 0, false},       {1, NAN, false},
               {0, -1, false},   {100, 0.5, false}, {INFINITY, 0, false}, {1e300, 1, false}};
  for (const auto& [money, rmb, isTaken] : cases)
    EXPECT_EQ(Faction::canDonate(money, rmb, {.money = 20000, .rmb = 100, .most = {}}), isTaken)
        << money << ", " << rmb;
  for (const double amount : {double{NAN}, double{INFINITY}}) {
    EXPECT_THROW(Faction::getPoint(amount, 0), Error);
    EXPECT_THROW(Faction::getPoint(0, amount), Error);
  }
}

TEST(Faction, ShopRefreshesCostByLevelOrByCount) {
  // Self refreshes go by count, where -5 costs the same as 0. An empty need means that there is no
  // such refresh.
  const struct {
    double level;
    egame::FactionUpdateShopType type;
    double count;
    std::optional<double> need;
  } cases[] = {
      {4, Auto, 99, Faction::AutoUpdateNeed[4]},     {6, Manager, 0, 18900}, {0, Auto, 0, {}}, {7, Manager, 0, {}},
      {1.5, Manager, 0, {}},   {NAN, Auto, 0, {}},     {0, Self, 0, 10}, {0, Self, 1, 10},
      {0, Self, 2, 20},        {0, Self, 3, 30},       {0, Self, 4, 60}, {0, Self, 6, 180},
      {0, Self, 9, 450},       {0, Self, -5, 10},      {1, egame::FactionUpdateShopType(4), 1, {}},
  };
  for (const auto& [level, type, count, need] : cases)
    EXPECT_EQ(Faction::getUpdateShopNeed(level, type, count), need) << level << ", " << code(type) << ", " << count;
}

}  // namespace
}  // namespace kx::global
