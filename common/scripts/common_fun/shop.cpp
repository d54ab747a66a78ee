/*
 * Determines how many items a shop lists and at what stock and price, combining the settings with
 * an optional activity. An activity counts only while it is open; otherwise the standing values
 * apply. The offer and the discount icon share one lookup, so they agree on which rows are
 * discounted.
 */
#include "common_fun/shop.hpp"

#include "global/Faction.hpp"
#include "global/ShopUpdate.hpp"
#include "settings/Host/Shop.hpp"

namespace kx::common_fun {

static int standingSlots(egame::ShopType shopType, std::optional<int> factionLv) {
  using enum egame::ShopType;
  using global::ShopUpdate;
  switch (shopType) {
    case Mysterious: return ShopUpdate::MysteriousShop.Num;
    case Menpai: return ShopUpdate::MenpaiShop.Num;
    case Fight: return ShopUpdate::FightShop.Num;
    case SumPoint: return ShopUpdate::SumPointShop.Num;
    case Hongwutang: return ShopUpdate::HongwutangShop.Num;
    case Hongwuguan: return ShopUpdate::HongwuguanShop.Num;
    case Jinwutang: return ShopUpdate::JinwutangShop.Num;
    case Shengbaotang: return ShopUpdate::ShengbaotangShop.Num;
    case Faction: {
      // A missing level, or one that isn't in the table, gives a single slot.
      const int* slots = factionLv ? global::Faction::UpdateShopNum.find(*factionLv) : nullptr;
      return slots ? *slots : 1;
    }
  }
  return 1;
}

int getShopItemMaxNum(egame::ShopType shopType, const ActInfo& actInfo, std::optional<int> factionLv) {
  return actInfo.num && actInfo.isOpen() ? *actInfo.num : standingSlots(shopType, factionLv);
}

static const ActItem* findDiscount(const settings::ShopRow& row, const ActInfo& actInfo) {
  // Activities list items by item id, not by the row's id, so all rows that sell the same item are
  // affected.
  const auto item = actInfo.items.find(row.itemId);
  return item != actInfo.items.end() && actInfo.isOpen() ? &item->second : nullptr;
}

ShopOffer getShopNumPrice(int id, const ActInfo& actInfo) {
  const settings::ShopRow& row = settings::Shop[id];
  const ActItem* item = findDiscount(row, actInfo);
  if (item == nullptr) return {row.num, row.price};
  // Stock and discount fall back separately: an item without its own number keeps the row's stock,
  // and an activity without a discount keeps the price. Fractions are dropped in the player's
  // favour: 99 at 0.85 is 84.15 and becomes 84.
  return {item->num.value_or(row.num), static_cast<int>(std::floor(row.price * actInfo.discount.value_or(1)))};
}

bool isShopSwitchIcon(int id, const ActInfo& actInfo) { return findDiscount(settings::Shop[id], actInfo) != nullptr; }

}  // namespace kx::common_fun
