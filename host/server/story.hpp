#pragma once

#include "host/player/player.hpp"
#include "settings/Story/Chapter.hpp"

namespace kx::host {

struct StoryBattle {
  bool isWin = false;
  fight::FightReport report{};
};

/// A player fights the opponent of a story level.
StoryBattle fightLevel(const Player& player, const settings::ChapterRow& level);

/// Levels and copies share their ids.
struct StartChapter {
  int id = 0;
  int type = 0;       // a `MapType`
  int despairId = 0;  // the activity through which a copy is entered; 0 for a trial hall

  bool isCopy() const { return type == code(egame::MapType::Copy) || despairId != 0; }
};
BOOST_DESCRIBE_STRUCT(StartChapter, (), (id, type, despairId))

struct ChapterRun {
  Outcome check{};  // whether the player may enter; where he may not, nothing has happened
  StoryBattle battle{};
  common_fun::PriceBlock paid{};
};
/// Enters a level or a copy, fights there, and pays for it.
ChapterRun runChapter(Player& player, const StartChapter& request);

}  // namespace kx::host
