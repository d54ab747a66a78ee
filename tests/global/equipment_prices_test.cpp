/*
 * Checks what equipment sells for and what inheriting or fusing it costs.
 */
#include "global/EquipMoney.hpp"
#include "global/Sell.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(Sell, EquipmentSellsForHalfOfItsAttributes) {
  const EquipAttr attrs[] = {{egame::PlayerAttr::Hp, 120}, {egame::PlayerAttr::Attk, 35}};
  const EquipAttr addAttrs[] = {{egame::PlayerAttr::Hp, 10}};
  // Half of 120 + 35 + 10 is 82.5, rounded up to 83. The first argument has no influence: without
  // attributes, the price is 0 despite the 9999.
  EXPECT_EQ(Sell::getSellEquipPrice(9999, attrs, addAttrs), 83);
  EXPECT_EQ(Sell::getSellEquipPrice(9999, {}, {}), 0);
}

TEST(Sell, ForgeLevelsRaiseThePrice) {
  // Each forge level adds a fifth of the price, and the addition is rounded down: 100 at level 3
  // gives 100 + 60. For 45 at level 7, the addition becomes 62 instead of 63.
  const struct {
    double price, lv, sold;
  } cases[] = {{100, 0, 100}, {100, 3, 160}, {200, 10, 600}, {45, 7, 107}};  // 7 / 5 * 45 is just below 63
  for (const auto& [price, lv, sold] : cases) EXPECT_EQ(Sell::getSellFrogeEquipPrice(price, lv), sold) << price;
}

TEST(EquipMoney, InheritanceCostDependsOnQualityLevelAndForge) {
  const struct {
    double srcQuality, srcLv, forgeLv, descQuality, descLv, price;
  } cases[] = {{3, 2, 5, 5, 4, 10500}, {5, 3, 0, 2, 3, 1334}, {4, 5, 10, 4, 2, 6500}, {6, 1, 0, 1, 1, 1200}};
  for (const auto& [srcQuality, srcLv, forgeLv, descQuality, descLv, price] : cases)
    EXPECT_EQ(EquipMoney::Inherit(srcQuality, srcLv, forgeLv, descQuality, descLv), price);
}

TEST(EquipMoney, FusionCostDependsOnTheTarget) {
  EXPECT_EQ(EquipMoney::Fusion(4, 3), 7500);
  EXPECT_EQ(EquipMoney::FusionBack(6, 3), 30);
}

}  // namespace
}  // namespace kx::global
