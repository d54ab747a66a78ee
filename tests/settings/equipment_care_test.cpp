/*
 * Compares a few rows of the tables for extra attributes, recreating and forging with known
 * values, so that a changed formula or step shows up.
 */
#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemAttrsRate.hpp"
#include "settings/Item/ItemForge.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

using namespace egame;

TEST(EquipmentCare, ExtraAttributesDependOnTierAndSlot) {
  const auto reach = [](int tier, Quality quality, EquipPoint slot) {
    const auto& pool = ItemAttrs[{tier, quality, slot}].attrs;
    // Every pool asked for here must contain Hp, since the result of the search is dereferenced
    // directly.
    return std::ranges::find(pool, PlayerAttr::Hp, &ExtraAttr::id)->max;
  };
  // Red reaches twice the value of white, 278 = 2 * 139, and a girdle about a third of a coat, 46
  // of 139.
  EXPECT_EQ(reach(1, Quality::White, EquipPoint::Coat), 139);
  EXPECT_EQ(reach(1, Quality::White, EquipPoint::Girdle), 46);
  EXPECT_EQ(reach(1, Quality::Red, EquipPoint::Coat), 278);
  EXPECT_EQ(reach(6, Quality::White, EquipPoint::Coat), 776);
}

TEST(EquipmentCare, GoodPiecesHaveHighFirstExtraAttributes) {
  const struct {
    Quality quality;
    int position, min, max;
  } cases[] = {{Quality::Blue, 1, 0, 500}, {Quality::Purple, 1, 500, 700}, {Quality::Red, 1, 900, 1000},
               {Quality::Gold, 2, 0, 500}, {Quality::Red, 2, 400, 700},    {Quality::Red, 3, 0, 500}};
  // The range falls with the position: red has 900 to 1000 at position 1, but only 0 to 500 at
  // position 3.
  for (const auto& [quality, position, min, max] : cases) {
    const ItemAttrsRateRow& rate = ItemAttrsRate[{6, quality, position}];
    EXPECT_EQ(std::pair(rate.min, rate.max), std::pair(min, max)) << code(quality) << ", " << position;
  }
}

TEST(EquipmentCare, LocksAndLevelsRaiseThePrice) {
  const EquipReCreateRow& shoes = EquipReCreate[{1, Quality::White, EquipPoint::Shoes}];
  EXPECT_EQ(shoes.openNeedMoney, 220);
  EXPECT_EQ(shoes.reCreateInfo.at(2).needNum, 4);
  EXPECT_EQ(shoes.reCreateInfo.at(2).needMoney, 720);
  // Tier 2 and blue together multiply the price by 6, from 220 to 1320.
  EXPECT_EQ((EquipReCreate[{2, Quality::Blue, EquipPoint::Shoes}].openNeedMoney), 6 * 220);

  EXPECT_EQ(ItemForge[8].needPoint[Quality::Red], 80);
  EXPECT_EQ(ItemForge[8].getPoint[Quality::Red], 1051);
  EXPECT_EQ(ItemForge.size(), 301u);
}

}  // namespace
}  // namespace kx::settings
