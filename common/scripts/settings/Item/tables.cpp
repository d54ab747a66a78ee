/*
 * Returns the eight tables of items as one list, so that a caller can go through them without
 * naming the row type of each.
 */
#include "settings/any_table.hpp"

#include "settings/Item/EquipChangeAttrs.hpp"
#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemAttrsRate.hpp"
#include "settings/Item/ItemForge.hpp"
#include "settings/Item/Needle.hpp"
#include "settings/Item/TierBox.hpp"

namespace kx::settings {

Tables itemTables() {
  return listOf(Needle, TierBox, EquipChangeAttrs, EquipReCreate, Item, ItemAttrs, ItemAttrsRate, ItemForge);
}

}  // namespace kx::settings
