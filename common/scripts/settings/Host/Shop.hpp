#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An article of a shop. Each shop has a currency of its own.
struct ShopRow {
  int id = 0;
  egame::ShopType shopType{};
  Id<"Item"> itemId;
  int num = 1;  // how many are in stock
  int price = 0;

  void complete() const {
    if (price < 1) convert::wrongValue("an article has a price");
  }
};
BOOST_DESCRIBE_STRUCT(ShopRow, (), (id, shopType, itemId, num, price))

inline constinit Table<ShopRow> Shop{"Host/Shop"};

}  // namespace kx::settings
