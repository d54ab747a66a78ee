#pragma once

#include "host/player/player.hpp"

/// What players make of their items: silver, learning points, and other items. Each operation changes all, or refuses.
namespace kx::host {

struct SellItem {
  int idx = 0;  // slot of the item bag
  int count = 0;
};
BOOST_DESCRIBE_STRUCT(SellItem, (), (idx, count))
Outcome sellItems(Player& player, const std::vector<SellItem>& items);

/// Whole slots: needles into shards, everything else into learning points.
Outcome resolveItems(Player& player, const std::vector<int>& slots);

/// Each slot once: a fragment into what it produces, a needle into the next quality.
Outcome compose(Player& player, const std::vector<int>& slots);

struct Casting {
  egame::ItemType classId{};  // needles are what can be cast
  int count = 1;
};
BOOST_DESCRIBE_STRUCT(Casting, (), (classId, count))
/// New needles out of shards, a hundred at most; chance decides on their kind and quality.
Outcome cast(Player& player, const Casting& request);

struct ShopBuy {
  egame::ShopType shopType{};
  int itemId = 0;
  int count = 0;
};
BOOST_DESCRIBE_STRUCT(ShopBuy, (), (shopType, itemId, count))
Outcome buy(Player& player, const ShopBuy& request);

}  // namespace kx::host
