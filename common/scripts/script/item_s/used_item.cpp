/*
 * Finds the item in a slot, lets the derived script judge it, and on use takes one unit before
 * calling `use`.
 */
#include "script/item_s/used_item.hpp"

namespace kx::item_s {

using egame::BagType;

Check UsedItem::isCanUse(int idx, const Player& plr, const Value& choice) const {
  const auto item = plr.getItem(BagType::Item, idx);
  if (!item) return {eopr::UseItemLess};
  if (plr.getItemCountByTypeId(item->typeId) < 1) return {eopr::UseItemNumLess};
  return check(plr, item->typeId, choice);
}

Used UsedItem::useItem(Player& plr, int idx, const Value& choice) const {
  // The type is read before the removal, which may empty the slot. An empty slot throws here, so
  // `isCanUse` must come first.
  const int typeId = plr.getItem(BagType::Item, idx).value().typeId;
  plr.removeItemByTypeId(typeId, 1, LogItem::Use);
  return use(plr, typeId, choice);
}

}  // namespace kx::item_s
