/*
 * Checks the rising refresh prices of three shops, the last of which needs a TestLayer for the
 * faction's data.
 */
#include "global/ShopUpdate.hpp"

#include "base/data_mgr.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(ShopUpdate, RefreshesGetMoreExpensive) {
  // A price holds until the next step is reached, so 7 and 8 refreshes both cost 200. Negative
  // counts are priced like 0.
  const std::pair<double, double> rmb[] = {{-3, 50}, {0, 50},    {2, 50},    {3, 100},   {7, 200},  {8, 200},
                                           {9, 350}, {15, 1100}, {16, 2000}, {17, 2250}, {24, 5400}};
  for (const auto& [count, price] : rmb) EXPECT_EQ(ShopUpdate::MysteriousShop.Rmb(count), price) << count;

  const std::pair<double, double> prestige[] = {{-3, 20}, {0, 20}, {2, 20}, {3, 40}, {5, 60}};
  for (const auto& [count, price] : prestige) EXPECT_EQ(ShopUpdate::FightShop.Prestige(count), price) << count;
}

TEST(ShopUpdate, TheFactionShopsPriceDependsOnTheFaction) {
  test::TestLayer layer;
  EXPECT_EQ(ShopUpdate::FactionShop.FactionPoint(4), 60);
  // Sets the level in the shared faction data, since the price function takes nothing but the
  // count.
  data_mgr::get("faction_info")->set("lv", 3);
  EXPECT_EQ(ShopUpdate::FactionShop.FactionPoint(0), 10);
}

}  // namespace
}  // namespace kx::global
