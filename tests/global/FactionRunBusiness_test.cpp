/*
 * Checks the steps from the power of both sides to a number, and then the rewards and faction exp.
 * The first two tests need only arithmetic. The reward test puts its own rows in the price table,
 * so its results do not depend on the game's prices.
 */
#include "global/FactionRunBusiness.hpp"

#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(FactionRunBusiness, ThePowerTermRisesWithTheDefender) {
  // The term is 0 when the defender has 750 against 1000, negative below and positive above. An
  // attacker of 0 or a negative defender also gives 0.
  const struct {
    double attacker, defender, term;
  } cases[] = {{1000, 0, -150},   {1000, 250, -75}, {1000, 500, -25},     {1000, 600, -12},
               {1000, 750, 0},     {1000, 800, 5},   {1000, 1000, 25},  {1000, 1500, 34.375},
               {1000, 2000, 50}, {1000, 3000, 100}, {0, 500, 0},      {1000, -1, 0}};
  for (const auto& [attacker, defender, term] : cases)
    EXPECT_NEAR(FactionRunBusiness::getParamB(attacker, defender), term, 1e-9) << attacker << " against " << defender;
}

TEST(FactionRunBusiness, TheSumOfTheTermsGivesTheNumber) {
  // The terms add up to 105, but the total stops at 80. This matters because getNumber gives 6 for
  // 80 and 0 for 80.1.
  EXPECT_EQ(FactionRunBusiness::getTotal(70, 25, 10), 80);
  const struct {
    double total;
    int number;
  } cases[] = {{-40, 1}, {19.9, 1}, {20, 2}, {59.99, 5}, {60, 6}, {80, 6}, {80.1, 0}};
  for (const auto& [total, number] : cases) EXPECT_EQ(FactionRunBusiness::getNumber(total), number) << total;
}

TEST(FactionRunBusiness, TheRewardDependsOnTeamAndFactionLevel) {
  using settings::PriceRow;
  const test::TestLayer layer;
  std::vector<PriceRow> packages;
  // The item id in a reward thus shows which package was chosen.
  for (const int id : {21102, 21202, 21205})  // each gives an item of the same id
    packages.push_back(
        {.id = id, .money = 5, .itemRate = 1000, .numRate = {1, {{1, 1}}}, .itemInfo = {1, {{id, 2, 1}}}});
  // Must stay in scope while the rewards below are computed from these rows.
  const settings::TestRows<PriceRow> rows(settings::Price, packages);
  // The third case gets no items but keeps its 90 points.
  const struct {
    FactionRunBusiness::Reward reward;
    int points;
    std::map<int, int> items;
  } cases[] = {
      {FactionRunBusiness::getPrice(1, true, true, 3), 90, {{21102, 2}}},
      {FactionRunBusiness::getPrice(3, true, true, 3), 90, {{21202, 2}}},
      {FactionRunBusiness::getPrice(3, true, false, 3), 90, {}},
      {FactionRunBusiness::getSweepPrice(1, false, false, 6), 175, {{21205, 2}}},
  };
  for (const auto& [reward, points, items] : cases) {
    EXPECT_EQ(reward.factionpoint, points);
    EXPECT_EQ(reward.items, items);
  }
  EXPECT_THROW(FactionRunBusiness::getPrice(1, true, true, 7), Error);
}

// Only the second argument differs, and it adds 2700.
TEST(FactionRunBusiness, AFinishedRunGivesTheFactionMoreExp) {
  EXPECT_EQ(FactionRunBusiness::getFactionExp(3, false, 1, 10), 3900);
  EXPECT_EQ(FactionRunBusiness::getFactionExp(3, true, 1, 10), 6600);
}

}  // namespace
}  // namespace kx::global
