/*
 * Checks the colour given to an attribute of a piece of equipment, which follows from the value's
 * share of the maximum in the table row for the item's level, quality and equip point.
 */
#include "common_fun/attr_color.hpp"

#include "settings/Item/Item.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {

TEST(AttrColor, DependsOnTheShareOfTheMaximum) {
  using namespace settings;
  using enum egame::PlayerAttr;
  using enum egame::Quality;
  const TestRows<ItemRow> items(Item, {{.id = 1, .class_ = egame::ItemType::Equip, .quality = Blue,
                                        .equipPoint = egame::EquipPoint::Coat, .limitLv = 2},
                                       {.id = 2, .class_ = egame::ItemType::Prop, .quality = Blue,
                                        .equipPoint = egame::EquipPoint::Coat, .limitLv = 2}});
  const TestRows<ItemAttrsRow, &ItemAttrsRow::limitLv, &ItemAttrsRow::quality, &ItemAttrsRow::equipPoint> attrs(
      ItemAttrs, {{2, Blue, egame::EquipPoint::Coat, {{Hp, 1, 10}, {Hp, 1, 50}}}});
  // The larger Hp entry, 50, is the reference: 40 is 80% and still White, 41 is 82% and Gold, 45
  // is 90% and already Red. An attribute without an entry, an item of another type and an unknown
  // item give White.
  const struct {
    int typeId;
    egame::PlayerAttr key;
    double val;
    egame::Quality quality;
  } cases[] = {{1, Hp, 40, White}, {1, Hp, 41, Gold}, {1, Hp, 44, Gold},  {1, Hp, 45, Red},
               {1, Hp, 50, Red},   {1, Mp, 50, White}, {2, Hp, 50, White}, {3, Hp, 50, White}};
  for (const auto& [typeId, key, val, quality] : cases)
    EXPECT_EQ(getEquipAttrQuality(typeId, key, val), egame::RichTextColor(quality)) << typeId << ", " << val;
}

}  // namespace kx::common_fun
