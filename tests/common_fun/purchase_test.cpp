/*
 * Checks when activities are open and what purchases cost and yield. The fixture fixes the clock,
 * and open() and closed() give activities on either side of it. An activity's values replace the
 * usual ones just while it is open, so several tests change its times or fields and ask again.
 */
#include "common_fun/purchase.hpp"

#include "global/GameSet.hpp"
#include "support/chances.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::common_fun {
namespace {

using global::GameSet;

class Purchases : public testing::Test {
 protected:
  static constexpr std::int64_t kNow = 1'445'000'000;

  // The half second shows that the closing second belongs to the activity: open() ends at kNow and
  // must still count as open at kNow + 0.5.
  Purchases() { layer.now = kNow + 0.5; }
  test::TestLayer layer;

  static ActInfo open() { return {.openTime = kNow, .closeTime = kNow}; }
  static ActInfo closed() { return {.openTime = kNow - 10, .closeTime = kNow - 1}; }
};

TEST_F(Purchases, ActivitiesAreOpenBetweenTheirTimes) {
  const struct {
    std::optional<std::int64_t> open, close;
    bool isOpen, isStrictlyOpen;
  } cases[] = {
      {kNow, kNow + 1, true, true}, {kNow - 1, kNow, true, true}, {kNow - 2, kNow - 1, false, false},
      {kNow + 1, -1, false, false}, {kNow - 1, -1, true, false},  {{}, kNow, false, false},
      {kNow, {}, false, false},
  };
  // A closeTime of -1 means no end, which the strict check refuses. A missing time on either side
  // counts as closed.
  for (const auto& [open, close, isOpen, isStrictlyOpen] : cases) {
    EXPECT_EQ(isActivityInTime(open, close), isOpen);
    EXPECT_EQ(isActivityInTime(open, close, true), isStrictlyOpen);
  }
}

TEST_F(Purchases, PracticesCostMoreWithoutPoints) {
  EXPECT_EQ(getPracticeMoney(3), GameSet::PracticeMoney);
  EXPECT_EQ(getPracticeMoney(0), 2 * GameSet::PracticeMoney);
  EXPECT_EQ(getPracticeRmb(0), 2 * GameSet::PracticeRmb);
  ActInfo cheap = open();
  EXPECT_EQ(getPracticeMoney(3, cheap), GameSet::PracticeMoney);
  cheap.money = 15000;
  // A price of 0 is a real price and makes the practice free, unlike an unset one, which falls
  // back to GameSet.
  cheap.gold = 0;
  EXPECT_EQ(getPracticeMoney(0, cheap), 30000);
  EXPECT_EQ(getPracticeRmb(3, cheap), 0);
  cheap.closeTime = kNow - 1;
  EXPECT_EQ(getPracticeMoney(3, cheap), GameSet::PracticeMoney);
}

TEST_F(Purchases, PracticesHaveRandomMultiples) {
  const auto practice = [](bool isMoney) {
    return [isMoney] {
      const auto [exp, multiple] = getPracticeExp(isMoney);
      // The experience must come from the same roll as the multiple, so both are checked inside
      // the sampled function.
      EXPECT_EQ(exp, 100 * multiple);
      return multiple;
    };
  };
  test::expectChances({{1, 0.7}, {2, 0.3}}, practice(true));
  test::expectChances({{1, 0.7}, {2, 0.15}, {5, 0.1}, {10, 0.05}}, practice(false));
}

TEST_F(Purchases, EnergyGrowsInAnActivity) {
  ActInfo activity = open();
  EXPECT_EQ(getBuyEnergyValue(1, activity), 120);
  activity.energy = 30;
  EXPECT_EQ(getBuyEnergyValue(1, activity), 150);
  EXPECT_EQ(getBuyEnergyValue(1), 120);
}

TEST_F(Purchases, SilverAndPointsGrowWithTheLevelAndTheDaysPurchases) {
  ActInfo activity = open();
  // Both tables are set but empty, which fixes the multiple at 1. Left unset, they would bring in
  // the usual random multiples and the exact amounts below would fail.
  activity.buyMoneyRate = activity.buyPointRate.emplace();  // no multiples
  const struct {
    int lv, count;
    double money, point;
  } cases[] = {{1, 0, 20000, 27000},  {2, 0, 23000, 29000},  {3, 0, 26667, 31000},   {3, 1, 31907, 31100},
               {10, 4, 65720, 45400}, {10, 3, 60340, 45300}, {60, 9, 281454, 145900}};
  // In these rows points are 25000 + 2000 * lv + 100 * count: level 10 after 4 purchases gives
  // 25000 + 20000 + 400 = 45400.
  for (const auto& [lv, count, money, point] : cases) {
    EXPECT_EQ(getBuyMoneyResult(lv, count, activity).amount, money) << lv << ", " << count;
    EXPECT_EQ(getBuyPointResult(lv, count, activity).amount, point) << lv << ", " << count;
  }
  EXPECT_THROW(getBuyMoneyResult(0, 0), Error);
  EXPECT_THROW(getBuyPointResult(1, -1), Error);
}

TEST_F(Purchases, HaveRandomMultiples) {
  ActInfo activity = closed();
  activity.buyMoneyRate = {{7, 1000}};
  // The activity is closed, so its sevenfold table is ignored and the usual chances apply.
  test::expectChances({{1, 0.855}, {2, 0.07}, {3, 0.04}, {5, 0.02}, {8, 0.01}, {10, 0.005}}, [&] {
    const auto [amount, multiple] = getBuyMoneyResult(1, 0, activity);
    EXPECT_EQ(amount, 20000 * multiple);
    return multiple;
  });

  // Without an end the activity is open, and its table with 1000 for 7 leaves no other outcome:
  // 20000 * 7 = 140000.
  activity.closeTime = -1;
  EXPECT_EQ(getBuyMoneyResult(1, 0, activity).amount, 140000);
}

}  // namespace
}  // namespace kx::common_fun
