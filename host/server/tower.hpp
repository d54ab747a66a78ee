#pragma once

#include "host/server/story.hpp"

/// The tower. A challenge starts at the first chamber and ends with the first defeat.
namespace kx::host {

// The parts of `runChapter` for a chamber
Outcome checkChamber(const Player& player, int id);
ChapterRun runChamber(Player& player, int id);

Outcome challengeTower(Player& player, const Value& = {});
Outcome buyChallenge(Player& player, const Value& = {});
/// The player's progress, for `SC_GetGetTowerInfoRet`.
Outcome towerInfo(Player& player, const Value& = {});

}  // namespace kx::host
