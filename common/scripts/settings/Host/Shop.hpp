#pragma once

#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An article of a shop. Each shop has a currency of its own.
struct ShopRow {
  static constexpr std::string_view kNeeded[] = {"itemId"};
  static constexpr std::string_view kDistinct[] = {"shopType", "itemId"};  // what a purchase names

  int id = 0;
  egame::ShopType shopType{};
  Id<"Item"> itemId;
  Positive num = 1;  // in stock
  Positive price;
};
BOOST_DESCRIBE_STRUCT(ShopRow, (), (id, shopType, itemId, num, price))

inline constinit Table<ShopRow> Shop{"Host/Shop"};

}  // namespace kx::settings
