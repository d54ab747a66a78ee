#pragma once

#include "host/player/player.hpp"

namespace kx::host {

/// Empties slots of the player's bag, or fills them by calling `find`, until exactly `slots` are free.
inline void leaveSpace(Player& player, int slots, const std::function<void()>& find) {
  std::vector<int> full;
  for (const auto& [slot, item] : player.data().items) full.push_back(slot);
  for (; player.getFreeSpace() < slots; full.pop_back())
    player.setItem(egame::BagType::Item, full.back(), {}, elog::LogItem::Use);
  while (player.getFreeSpace() > slots) find();
}

/// Numbers of free slots: full, nearly full, room for most things, and half empty.
inline constexpr std::array kSpaces{0, 1, 3, 12, 100};

}  // namespace kx::host
