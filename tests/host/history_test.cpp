/*
 * Checks how getPriceInfo draws from packages marked pseudoRandom, whose draws depend on a record
 * of waits. One test clears each package many times and compares the totals and the longest gap
 * with the plain rates. The other shows that the waits belong to the player's data, so a change
 * that throws must leave them as they were.
 */
#include "common_fun/price.hpp"
#include "host/player/player.hpp"
#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::host {
namespace {

using settings::PriceRow;

TEST(History, KeepsTheRatesAndLimitsTheWaits) {
  const test::TestLayer layer;
  constexpr int clears = 200'000;
  int packages = 0;
  for (const PriceRow& row : settings::Price) {
    if (!row.pseudoRandom) continue;
    ++packages;
    Waits waits;
    // Each package gets new waits, and this stays open for all its clears; 7 is the same number
    // that getPriceInfo is given below.
    const OpenHistory history(7, waits);
    const int rarer = row.itemInfo.rateInfo.at(0).id, other = row.itemInfo.rateInfo.at(1).id;
    std::map<int, int> paid;
    int wait = 0, longest = 0;
    for (int clear = 0; clear < clears; ++clear) {
      const std::map<int, int> items = common_fun::getPriceInfo(row.id, 7).item;
      ASSERT_FALSE(items.empty()) << row.id;
      for (const auto& [item, count] : items) paid[item] += count;
      longest = std::max(longest, ++wait);
      if (items.contains(rarer)) wait = 0;
    }
    const double one = row.numRate.rateInfo.at(1) / static_cast<double>(row.numRate.allRate);
    const double rarerOfOne = row.itemInfo.rateInfo.at(0).rate / static_cast<double>(row.itemInfo.allRate);
    // An item is missing only if one item is drawn and it is the other one. With one = 0.5 and
    // rarerOfOne = 0.2, the shares are 1 - 0.5 * 0.8 = 0.6 and 1 - 0.5 * 0.2 = 0.9.
    const double rarerShare = 1 - one * (1 - rarerOfOne), otherShare = 1 - one * rarerOfOne;
    // Four standard deviations of a count of independent draws: for a share of 0.5, 4 *
    // sqrt(50,000), or about 894 of 200,000.
    const auto tolerance = [](double share) { return 4 * std::sqrt(share * (1 - share) * clears); };
    EXPECT_NEAR(paid[rarer], rarerShare * clears, tolerance(rarerShare)) << row.id;
    EXPECT_NEAR(paid[other], otherShare * clears, tolerance(otherShare)) << row.id;
    EXPECT_LT(longest, 2 / rarerShare) << row.id;
  }
  EXPECT_EQ(packages, 36);
}

TEST(History, IsRolledBackWithAFailedChange) {
  const test::TestLayer layer;
  Player player = Player::create(7, "段青", 1, egame::Male).value();
  const auto clear = [](Player&) { common_fun::getPriceInfo(102165, 7); };
  player.change(clear);
  const Waits waits = player.data().waits;
  EXPECT_EQ(waits.size(), 1u);
  // The clear comes first, so the waits have already been touched when addEnergy throws.
  EXPECT_THROW(player.change([&](Player& changed) {
    clear(changed);
    changed.addEnergy(-1000, elog::LogValue::Chapter);  // more than there is
  }), Error);
  EXPECT_EQ(player.data().waits, waits);
  EXPECT_THROW(clear(player), Error) << "outside of a change";
}

}  // namespace
}  // namespace kx::host
