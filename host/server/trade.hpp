#pragma once

#include "host/player/player.hpp"

/// Selling, buying and converting items. Each operation handles all the given items, or refuses.
namespace kx::host {

struct SellItem {
  int idx = 0;  // slot of the item bag
  int count = 0;
};
BOOST_DESCRIBE_STRUCT(SellItem, (), (idx, count))
/// Items without a row are sold for nothing, so that they don't fill the bag.
Outcome sellItems(Player& player, const std::vector<SellItem>& items);

/// Converts whole slots: needles into shards, everything else into learning points.
Outcome resolveItems(Player& player, const std::vector<int>& slots);

/// Composes one item from each slot: from fragments the item that they belong to, from needles one of the next quality.
Outcome compose(Player& player, const std::vector<int>& slots);

struct Casting {
  egame::ItemType classId{};  // only needles can be cast
  int count = 1;
};
BOOST_DESCRIBE_STRUCT(Casting, (), (classId, count))
/// Makes up to 100 needles of random kind and quality from shards.
Outcome cast(Player& player, const Casting& request);

struct ShopBuy {
  egame::ShopType shopType{};
  int itemId = 0;
  int count = 0;
};
BOOST_DESCRIBE_STRUCT(ShopBuy, (), (shopType, itemId, count))
/// The price of one is that of `common_fun::getShopNumPrice`, in the shop's currency.
Outcome buy(Player& player, const ShopBuy& request);
/// The item that represents the currency of a shop.
int currencyOf(egame::ShopType shop);

/// The articles of each shop, with what is left for the player today: `items` in the shop's message.
std::map<egame::ShopType, RecordRef> stockFor(const Player& player);
/// `SC_GetFightShopItemRet` for the shop `Fight`.
std::string stockMessageOf(egame::ShopType shop);

}  // namespace kx::host
