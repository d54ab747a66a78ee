#pragma once

#include "common_fun/activity.hpp"
#include "consts/egame.hpp"

namespace kx::common_fun {

/// How many articles a shop lists. That of a faction grows with its level.
int getShopItemMaxNum(egame::ShopType shopType, const ActInfo& actInfo = {}, std::optional<int> factionLv = {});

struct ShopOffer {
  int num;  // in stock
  int price;
  friend bool operator==(const ShopOffer&, const ShopOffer&) = default;
};
/// What a row of `Shop` is offered for now.
ShopOffer getShopNumPrice(int id, const ActInfo& actInfo = {});
/// Whether the row has a discount now.
bool isShopSwitchIcon(int id, const ActInfo& actInfo);

}  // namespace kx::common_fun
