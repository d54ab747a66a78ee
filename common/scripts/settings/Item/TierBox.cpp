/*
 * Generates a box for each of the six tiers from every kind, with the tier's numeral filled into
 * its name and description.
 */
#include "settings/Item/TierBox.hpp"

#include "base/format.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"

namespace kx::settings {

using namespace egame;

static ItemRow boxOf(const TierBoxRow& kind, int tier) {
  ItemRow box;
  // Kind 10 of tier 4 becomes 95404010. Kinds need ids below 1000, or they would run into the next
  // tier.
  box.id = 95400000 + 1000 * tier + kind.id;
  box.name = fillIn(kind.name.shown, tierWord(tier));
  box.desc.shown = fillIn(kind.desc.shown, tierWord(tier));
  box.class_ = ItemType::Prop;
  box.quality = kind.quality.value_or(static_cast<Quality>(tier));
  const int icon = tier > 3 ? kind.highIcon.value_or(kind.icon) : kind.icon;
  box.icon = propIcon(icon > 0 ? icon : box.id);
  box.price = 1;
  box.source = "各副本地图";
  BoxParams params;
  // A first price of 50 with a step of 2 gives 54 for tier 3.
  if (kind.price > 0) params.PriceId = kind.price + (tier - 1) * kind.priceStep;
  if (kind.opens) setScript(box, params);
  return box;
}

void addTierBoxes(std::vector<ItemRow>& items) {
  for (const TierBoxRow& kind : TierBox)
    for (int tier = 1; tier <= 6; ++tier) items.push_back(boxOf(kind, tier));
}

}  // namespace kx::settings
