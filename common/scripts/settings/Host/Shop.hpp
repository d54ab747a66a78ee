#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An article of a shop. Each shop has a currency of its own.
struct ShopRow {
  static constexpr std::string_view kNeeded[] = {"itemId", "price"};

  int id = 0;
  egame::ShopType shopType{};
  Id<"Item"> itemId;
  int num = 1;  // how many are in stock
  int price = 0;
};
BOOST_DESCRIBE_STRUCT(ShopRow, (), (id, shopType, itemId, num, price))

inline constinit Table<ShopRow> Shop{"Host/Shop"};

}  // namespace kx::settings
