#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemForge.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

using namespace egame;

TEST(EquipmentCare, ExtraAttributesReachFurtherWithEachTierAndInTheirSlot) {
  const auto reach = [](int tier, Quality quality, EquipPoint slot) {
    const auto& pool = ItemAttrs[{tier, quality, slot}].attrs;
    return std::ranges::find(pool, PlayerAttr::Hp, &ExtraAttr::id)->max;
  };
  EXPECT_EQ(reach(1, Quality::White, EquipPoint::Coat), 139);
  EXPECT_EQ(reach(1, Quality::White, EquipPoint::Girdle), 46);
  EXPECT_EQ(reach(1, Quality::Red, EquipPoint::Coat), 278);
  EXPECT_EQ(reach(6, Quality::White, EquipPoint::Coat), 776);
}

TEST(EquipmentCare, LocksAndLevelsRaiseThePrice) {
  const EquipReCreateRow& shoes = EquipReCreate[{1, Quality::White, EquipPoint::Shoes}];
  EXPECT_EQ(shoes.openNeedMoney, 220);
  EXPECT_EQ(shoes.reCreateInfo[2].needNum, 4);
  EXPECT_EQ(shoes.reCreateInfo[2].needMoney, 720);

  EXPECT_EQ(ItemForge[8].needPoint[Quality::Red], 80);
  EXPECT_EQ(ItemForge[8].getPoint[Quality::Red], 1051);
  EXPECT_EQ(ItemForge.size(), 301u);
}

}  // namespace
}  // namespace kx::settings
