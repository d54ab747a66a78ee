#include "global/FactionRunBusiness.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(FactionRunBusiness, ThePowerTermRisesWithTheDefender) {
  const struct {
    double attacker, defender, term;
  } cases[] = {{1000, 0, -150},   {1000, 250, -75}, {1000, 500, -25},     {1000, 600, -12},
               {1000, 750, 0},    {1000, 1000, 25}, {1000, 1500, 34.375}, {1000, 2000, 50},
               {1000, 3000, 100}, {0, 500, 0},      {1000, -1, 0}};
  for (const auto& [attacker, defender, term] : cases)
    EXPECT_NEAR(FactionRunBusiness::getParamB(attacker, defender), term, 1e-9) << attacker << " against " << defender;
}

TEST(FactionRunBusiness, TheSumOfTheTermsGivesTheNumber) {
  EXPECT_EQ(FactionRunBusiness::getTotal(70, 25, 10), 80);
  const struct {
    double total;
    int number;
  } cases[] = {{-40, 1}, {19.9, 1}, {20, 2}, {59.99, 5}, {60, 6}, {80, 6}, {80.1, 0}};
  for (const auto& [total, number] : cases) EXPECT_EQ(FactionRunBusiness::getNumber(total), number) << total;
}

TEST(FactionRunBusiness, TheRewardGoesByTeamAndFactionLevel) {
  const auto roll = [](int priceId) { return FactionRunBusiness::Items{{priceId, 1}}; };
  const struct {
    FactionRunBusiness::Reward reward;
    int points;
    FactionRunBusiness::Items items;
  } cases[] = {
      {FactionRunBusiness::getPrice(1, true, true, 3, roll), 90, {{21102, 1}}},
      {FactionRunBusiness::getPrice(3, true, true, 3, roll), 90, {{21202, 1}}},
      {FactionRunBusiness::getPrice(3, true, false, 3, roll), 90, {}},
      {FactionRunBusiness::getSweepPrice(1, false, false, 6, roll), 175, {{21205, 1}}},
  };
  for (const auto& [reward, points, items] : cases) {
    EXPECT_EQ(reward.factionpoint, points);
    EXPECT_EQ(reward.items, items);
  }
  EXPECT_THROW(FactionRunBusiness::getPrice(1, true, true, 7, roll), Error);
}

TEST(FactionRunBusiness, AFinishedRunGivesTheFactionMoreExp) {
  EXPECT_EQ(FactionRunBusiness::getFactionExp(3, false, 1, 10), 3900);
  EXPECT_EQ(FactionRunBusiness::getFactionExp(3, true, 1, 10), 6600);
}

}  // namespace
}  // namespace kx::global
