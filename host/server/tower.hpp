#pragma once

#include "host/server/story.hpp"

/// The tower. A challenge begins at its foot and leads from chamber to chamber; whoever loses has to leave.
namespace kx::host {

// The parts of `runChapter` for a chamber
Outcome checkChamber(const Player& player, int id);
ChapterRun runChamber(Player& player, int id);

Outcome challengeTower(Player& player, const Value& = {});
Outcome buyChallenge(Player& player, const Value& = {});
/// How far he has come, as `SC_GetGetTowerInfoRet` tells it.
Outcome towerInfo(Player& player, const Value& = {});

}  // namespace kx::host
