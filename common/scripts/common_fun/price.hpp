#pragma once

#include "base/convert.hpp"
#include "base/state_layout.hpp"

namespace kx::common_fun {

/// What a reward package was rolled into.
struct PriceInfo {
  std::optional<int> money{};     // silver
  std::optional<int> rmb{};       // premium currency
  std::optional<int> point{};     // learning points
  std::optional<int> yueliExp{};  // experience
  std::map<int, int> item{};      // counts by item id
};
BOOST_DESCRIBE_STRUCT(PriceInfo, (), (money, rmb, point, yueliExp, item))

/// What a reward has paid, as answers to the client tell it.
struct PriceBlock {
  struct Item {
    int get = 0;
    int noGet = 0;  // for which there was no room
  };

  std::optional<double> money{};
  std::optional<double> rmb{};
  std::optional<double> point{};
  std::optional<double> yueliExp{};
  std::optional<double> energy{};
  std::map<int, Item> item{};    // by item id
  std::map<int, int> getItem{};  // units by slot of the item bag

  void add(const PriceBlock& more);
};
BOOST_DESCRIBE_STRUCT(PriceBlock::Item, (), (get, noGet))
BOOST_DESCRIBE_STRUCT(PriceBlock, (), (money, rmb, point, yueliExp, energy, item, getItem))

/// Rolls a row of `Price`; paying it is up to the caller. Nothing, with an error line, for an unknown id. With a
/// player, packages that say so draw their items by his own history, which the server keeps.
PriceInfo getPriceInfo(int priceId, std::optional<std::int64_t> pseudo_playerId = {});

}  // namespace kx::common_fun
