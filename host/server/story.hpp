#pragma once

#include "host/player/player.hpp"
#include "settings/Story/Chapter.hpp"

namespace kx::host {

struct StoryBattle {
  bool isWin = false;
  fight::FightReport report{};
};

StoryBattle fightNpc(const Player& player, int npcId);
/// A player fights the opponent of a story level.
StoryBattle fightLevel(const Player& player, const settings::ChapterRow& level);

/// Levels, copies and the tower's chambers share their ids.
struct StartChapter {
  static constexpr int kTower = 3;

  int id = 0;
  int type = 0;       // a `MapType`, or `kTower`
  int despairId = 0;  // the activity through which a copy is entered; 0 for a trial hall

  bool isCopy() const { return type == code(egame::MapType::Copy) || despairId != 0; }
};
BOOST_DESCRIBE_STRUCT(StartChapter, (), (id, type, despairId))

struct ChapterRun {
  Outcome check{};  // where he may not enter, nothing has happened
  StoryBattle battle{};
  common_fun::PriceBlock paid{};
  std::optional<int> stageId{};  // of a level
};
/// Whether the player may enter; it costs him nothing to ask.
Outcome checkChapter(const Player& player, const StartChapter& request);
/// Enters a level, a copy or a chamber, fights there, and pays for it.
ChapterRun runChapter(Player& player, const StartChapter& request);

/// Refuses where there is no room for all that these reward packages can bring.
Outcome checkSpace(const Player& player, const std::vector<int>& priceIds);
inline constexpr platform::Player::PriceReasons kForWinning{elog::LogMoney::ChapterGet, elog::LogPoint::ChapterGet,
                                                            elog::LogItem::ChapterGet};
common_fun::PriceBlock payPackage(Player& player, int priceId, platform::Player::PriceReasons why = kForWinning);

struct SeeDrama {
  int idx = 0;  // the dialogue's id
};
BOOST_DESCRIBE_STRUCT(SeeDrama, (), (idx))
Outcome seeDrama(Player& player, const SeeDrama& request);

}  // namespace kx::host
