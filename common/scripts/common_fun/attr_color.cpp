/*
 * Colours an extra attribute of equipment by its share of the maximum in the attribute table. An
 * unknown item, or an attribute without a maximum, has a share of 0 and so ends up white.
 */
#include "common_fun/attr_color.hpp"

#include "settings/Item/Item.hpp"
#include "settings/Item/ItemAttrs.hpp"

namespace kx::common_fun {

/// The attribute's maximum; nothing if equipment of this kind can't have it.
static std::optional<int> maximumOf(const settings::ItemRow& item, egame::PlayerAttr key) {
  if (item.class_ != egame::ItemType::Equip || !item.limitLv || !item.equipPoint) return {};
  const settings::ItemAttrsRow* row = settings::ItemAttrs.find({*item.limitLv, item.quality, *item.equipPoint});
  std::optional<int> maximum;
  // If an attribute is listed twice, the last maximum counts.
  if (row != nullptr)
    for (const settings::ExtraAttr& attr : row->attrs)
      if (attr.id == key) maximum = attr.max;
  return maximum;
}

egame::Color getEquipAttrQuality(int typeId, egame::PlayerAttr key, double val) {
  using enum egame::Quality;
  const settings::ItemRow* item = settings::Item.find(typeId);
  const auto maximum = item ? maximumOf(*item, key) : std::nullopt;
  const double share = maximum ? val / *maximum : 0;
  // With a maximum of 200, 180 is red (0.9) and 170 gold (0.85), but 160 is white, as 0.8 itself
  // is excluded.
  return egame::RichTextColor(share >= 0.9 ? Red : share > 0.8 ? Gold : White);
}

}  // namespace kx::common_fun
