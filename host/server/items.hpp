#pragma once

#include "host/player/player.hpp"

namespace kx::host {

struct UseItem {
  egame::BagType bagType = egame::BagType::Item;
  int index = 0;
  int count = 1;
  Value args{};                 // the player's choice, if the item offers one
  std::optional<int> desIdx{};  // the acupoint for a needle
};
BOOST_DESCRIBE_STRUCT(UseItem, (), (bagType, index, count, args, desIdx))

/// Limits a request, because other players have to wait for it.
inline constexpr int kMaxUnits = 1000;

/// Uses items and returns the response `SC_UseItemRet`. Its `count` is less than requested if a unit can't be used, or
/// above `kMaxUnits`.
RecordRef useItem(Player& player, const UseItem& request);

}  // namespace kx::host
