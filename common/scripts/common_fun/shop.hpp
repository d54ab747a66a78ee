#pragma once

#include "common_fun/activity.hpp"
#include "consts/egame.hpp"

namespace kx::common_fun {

/// The number of items that a shop lists. A faction's shop grows with the faction's level.
int getShopItemMaxNum(egame::ShopType shopType, const ActInfo& actInfo = {}, std::optional<int> factionLv = {});

struct ShopOffer {
  int num;  // in stock
  int price;
  friend bool operator==(const ShopOffer&, const ShopOffer&) = default;
};
/// The current stock and price of a row of `Shop`.
ShopOffer getShopNumPrice(int id, const ActInfo& actInfo = {});
/// Whether the row is discounted now.
bool isShopSwitchIcon(int id, const ActInfo& actInfo);

}  // namespace kx::common_fun
