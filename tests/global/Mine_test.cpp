/*
 * Checks the money and the item package that Mine::getPrice yields for a dig, depending on fight,
 * tier and type.
 */
#include "global/Mine.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(Mine, ASecretDigPaysLessAndGivesOtherItems) {
  using enum egame::MineFightType;
  // A secret dig pays 80%, rounded up: 22423 becomes 17939. Its package id is 10 higher. Tiers
  // outside 1 to 6 have no package but still pay money.
  const struct {
    std::optional<double> fight;
    double tier;
    egame::MineFightType type;
    double money;
    std::optional<int> priceId;
  } cases[] = {
      {{}, 3, Openly, 22423, 202},     {{}, 3, Secretly, 17939, 212},  {0, 1, Openly, 22415, 200},
      {100000, 6, Openly, 29700, 205}, {1e6, 6, Secretly, 45360, 215}, {100, 7, Openly, 22423, {}},
      {100, 0, Openly, 22423, {}},
  };
  for (const auto& [fight, tier, type, money, priceId] : cases) {
    const Mine::Prize prize = Mine::getPrice(fight, tier, type);
    EXPECT_EQ(prize.money, money) << tier;
    EXPECT_EQ(prize.priceId, priceId) << tier;
  }
}

}  // namespace
}  // namespace kx::global
