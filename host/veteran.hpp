#pragma once

#include "host/player/player.hpp"
#include "settings/Story/Chapter.hpp"

namespace kx::host {

/// Brings a player to a level of the story: the way there is behind him, and he has learned from his sect what it takes
/// to win.
void bringTo(Player& player, const settings::ChapterRow& level);

}  // namespace kx::host
