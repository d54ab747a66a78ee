/*
 * Checks how many items a shop shows and at what number and price they are offered. The row or the
 * faction table gives the usual values, and an open activity may override them.
 */
#include "common_fun/shop.hpp"

#include "global/Faction.hpp"
#include "settings/Host/Shop.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using egame::ShopType;

TEST(Shop, HasItsNumberOfItems) {
  const test::TestLayer layer;
  ActInfo activity{.openTime = 0, .closeTime = -1};
  EXPECT_EQ(getShopItemMaxNum(ShopType::Mysterious, activity), 13);
  EXPECT_EQ(getShopItemMaxNum(ShopType::Faction), 1);
  EXPECT_EQ(getShopItemMaxNum(ShopType::Faction, {}, 3), global::Faction::UpdateShopNum[3]);
  // Without a usable third argument a faction shop has one item: 7 gives the same result as
  // leaving it out. An activity's num goes before the table.
  EXPECT_EQ(getShopItemMaxNum(ShopType::Faction, {}, 7), 1);
  activity.num = 20;
  EXPECT_EQ(getShopItemMaxNum(ShopType::Faction, activity, 3), 20);
}

TEST(Shop, GivesDiscountsInAnActivity) {
  const settings::TestRows<settings::ShopRow> rows(settings::Shop, {{.id = 1, .itemId = 9001, .num = 3, .price = 99}});
  const test::TestLayer layer;
  ActInfo activity{.openTime = 0, .closeTime = -1, .items = {{9001, {.num = 8}}}};
  EXPECT_EQ(getShopNumPrice(1), (ShopOffer{3, 99}));
  EXPECT_EQ(getShopNumPrice(1, activity), (ShopOffer{8, 99}));
  activity.discount = 0.5;
  // The discounted price is rounded down: 99 * 0.5 = 49.5 becomes 49.
  EXPECT_EQ(getShopNumPrice(1, activity), (ShopOffer{8, 49}));
  EXPECT_TRUE(isShopSwitchIcon(1, activity));

  // Activity items are keyed by itemId, not by the shop row's id. With 9001 no longer listed, the
  // discount of 0.5 doesn't apply either.
  activity.items = {{9002, {.num = 8}}};
  EXPECT_EQ(getShopNumPrice(1, activity), (ShopOffer{3, 99}));
  EXPECT_FALSE(isShopSwitchIcon(1, activity));
  EXPECT_THROW(getShopNumPrice(2), Error);
}

}  // namespace
}  // namespace kx::common_fun
