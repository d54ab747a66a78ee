/*
 * Checks the tables and texts that turn payments into VIP levels, prices and benefits. Some
 * functions of Vip take the amount paid and others the level or the number of a purchase, so the
 * same number means different things to them. Values outside a table are part of the expected
 * behaviour: they yield a fallback price, an empty result or an Error, depending on the function.
 */
#include "global/Vip.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::global {
namespace {

TEST(Vip, LevelDependsOnPayments) {
  // A level starts exactly at its amount, and amounts beyond the last one stay at 15. NAN counts
  // as no payment.
  const std::pair<double, int> cases[] = {{-5, 0},
                                          {0, 0},
                                          {Vip::Rmb[1] - 1, 0},
                                          {Vip::Rmb[1], 1},
                                          {Vip::Rmb[2] - 1, 1},
                                          {Vip::Rmb[2], 2},
                                          {Vip::Rmb[15] - 1, 14},
                                          {Vip::Rmb[15], 15},
                                          {1e12, 15},
                                          {NAN, 0}};
  for (const auto& [paid, level] : cases) EXPECT_EQ(Vip::vipLvl(paid), level) << paid;

  EXPECT_EQ(Vip::MaxNormalFriendCount(0), 50);
  // The arguments here are amounts paid, not levels: 300 selects the entry of level 3.
  EXPECT_EQ(Vip::MenpaiFightCount(300), 1);
  EXPECT_EQ(Vip::MenpaiFightRmb(300), Vip::MenpaiFight[3].rmb);
  EXPECT_EQ(Vip::EventOnceCount(300), 5);
  EXPECT_EQ(Vip::DiffGrowCount(10000), 9);
  EXPECT_EQ(Vip::SweepCount(150000), 310);
}

TEST(Vip, PricesDependOnTheNumberOfPurchases) {
  struct Case {
    double number;
    double price;
  };
  // The lambdas convert each result to double, so that functions with other return types fit one
  // pointer type. The tower's function already has this type.
  const struct {
    const char* name;
    double (*priceOf)(double);
    // Counting differs between the tables: energy, silver, learning points and elite resets have a
    // price for 0, while the tower is tested from 1. Past its end, a table may fall back to a low
    // price, as energy does with 50 at 17, or keep a high one, as elite resets do with 200 at 99.
    std::vector<Case> cases;
  } rules[] = {
      {"energy",
       [](double n) -> double { return Vip::BuyEnergyRmb(n); },
       {{-1, 50}, {0, 50}, {2, 50}, {3, 100}, {7, 200}, {16, 400}, {17, 50}}},
      {"events",
       [](double n) -> double { return Vip::EventOnceRmb(n); },
       {{1, 0}, {2, 10}, {3, 20}, {12, 160}, {17, 320}, {18, 0}}},
      {"silver",
       [](double n) -> double { return Vip::BuyMoneyRmb(n); },
       {{-1, 100}, {0, 10}, {1, 20}, {3, 20}, {4, 40}, {8, 40}, {9, 100}}},
      {"learning points",
       [](double n) -> double { return Vip::BuyPointRmb(n); },
       {{-1, 1000}, {0, 10}, {3, 20}, {6, 50}, {7, 100}, {10, 100}, {11, 200}, {81, 900}, {90, 900}, {91, 1000}}},
      {"elite resets",
       [](double n) -> double { return Vip::DiffGrowRmb(n); },
       {{0, 20}, {2, 20}, {3, 50}, {5, 50}, {6, 100}, {10, 200}, {99, 200}}},
      {"trade runs",
       [](double n) -> double { return Vip::BuyRunBusinessRmb(n); },
       {{1, 50}, {2, 100}, {5, 500}, {6, 500}}},
      {"the tower", &Vip::BuydengfengtowerRmb, {{1, 50}, {2, 150}, {3, 300}, {4, 700}, {5, 950}, {10, 4750}}},
  };
  for (const auto& [name, priceOf, cases] : rules)
    for (const auto& [number, price] : cases) EXPECT_EQ(priceOf(number), price) << name << ", " << number;
}

TEST(Vip, InvalidCountsOfMissedSignInsHaveNoPrice) {
  EXPECT_EQ(Vip::CmpRetroactiveRmb(1), 20);
  EXPECT_EQ(Vip::CmpRetroactiveRmb(31), 620);
  // Only whole numbers from 1 to 31 have a price, which is 20 for each day.
  for (const double count : {0.0, -3.0, 1.5, 32.0, 1e300, double{NAN}})
    EXPECT_EQ(Vip::CmpRetroactiveRmb(count), std::nullopt) << count;
}

TEST(Vip, ProductsAreFoundByTheirPrice) {
  EXPECT_EQ(Vip::GetItemIdByReal(648), 3);
  EXPECT_EQ(Vip::GetItemIdByReal(68), Vip::ForeverItemId);
  EXPECT_EQ(Vip::GetItemIdByReal(7), 0);
}

TEST(Vip, TowerRunsAreSoldFromLevel3) {
  // This function takes the level. Levels below 3 and the missing level 16 give an empty result
  // rather than 0.
  const std::pair<double, std::optional<int>> cases[] = {{-1, {}}, {2, {}}, {3, 1},  {7, 1},  {8, 3},
                                                         {12, 3},  {13, 5}, {15, 5}, {16, {}}};
  for (const auto& [level, runs] : cases) EXPECT_EQ(Vip::BuydengfengtowerCount(level), runs) << level;
}

TEST(Vip, RightsDescribeTheBenefitsOfALevel) {
  test::TestLayer layer;
  // Searches the text of a level for a phrase. Numbers are wrapped in colour markup, so the
  // phrases that include one must contain the markup as well.
  const auto tells = [](int level, std::string_view what) { return Vip::Right[level].find(what) != std::string::npos; };
  EXPECT_TRUE(tells(1, "聊天"));
  EXPECT_FALSE(tells(2, "聊天"));
  EXPECT_TRUE(tells(2, "VIP1"));
  EXPECT_FALSE(tells(2, "门派比武"));
  EXPECT_TRUE(tells(3, "门派比武</{color:0,255,0,255}1/>"));
  EXPECT_FALSE(tells(4, "捐献"));
  EXPECT_TRUE(tells(5, "捐献</{color:0,255,0,255}1000/>"));
  EXPECT_TRUE(tells(10, "</{color:0,255,0,255}6/>回合"));
  EXPECT_FALSE(tells(11, "回合"));
  // The converted record must use the same positions from 1 as the list itself.
  for (const int level : {1, 15}) EXPECT_EQ(Vip::Right.toValue().record()->get(level), Value(Vip::Right[level]));
  EXPECT_THROW(Vip::Right[0], Error);
  EXPECT_THROW(Vip::Right[16], Error);
}

}  // namespace
}  // namespace kx::global
