#pragma once

#include "host/player/player.hpp"

namespace kx::host {

struct UseItem {
  egame::BagType bagType = egame::BagType::Item;
  int index = 0;
  int count = 1;
  Value args{};                 // what the player has picked for the use
  std::optional<int> desIdx{};  // or for a needle: the acupoint
};
BOOST_DESCRIBE_STRUCT(UseItem, (), (bagType, index, count, args, desIdx))

/// Other players wait for no more than this.
inline constexpr int kMostAtOnce = 1000;

/// Gives the answer `SC_UseItemRet`. A batch ends early where a unit can't be used, or after `kMostAtOnce`; the answer
/// tells how many were.
RecordRef useItem(Player& player, const UseItem& request);

}  // namespace kx::host
