#pragma once

#include "base/convert.hpp"
#include "base/state_layout.hpp"

namespace kx::common_fun {

/// A rolled reward package.
struct PriceInfo {
  std::optional<int> money{};     // silver
  std::optional<int> rmb{};       // premium currency
  std::optional<int> point{};     // learning points
  std::optional<int> yueliExp{};  // experience
  std::map<int, int> item{};      // counts by item id
};
BOOST_DESCRIBE_STRUCT(PriceInfo, (), (money, rmb, point, yueliExp, item))

/// What a player received from a reward, as reported to the client.
struct PriceBlock {
  struct Item {
    int get = 0;
    int noGet = 0;  // lost for lack of room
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

/// Rolls a row of `Price`; granting it is up to the caller. Empty for an unknown id, which is logged as an error. If a
/// player is given, rows with `pseudoRandom` draw their items according to his previous draws, which the server keeps.
PriceInfo getPriceInfo(int priceId, std::optional<std::int64_t> pseudo_playerId = {});

}  // namespace kx::common_fun
