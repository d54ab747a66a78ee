#pragma once

#include "host/player/player.hpp"
#include "settings/Story/Chapter.hpp"

namespace kx::host {

struct StoryBattle {
  bool isWin;
  fight::FightReport report;
};

StoryBattle fight(const Player& player, int npcId);
/// A player fights the opponent of a story level.
StoryBattle fightLevel(const Player& player, const settings::ChapterRow& level);

}  // namespace kx::host
