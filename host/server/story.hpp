#pragma once

#include "host/player/player.hpp"
#include "settings/Story/Chapter.hpp"

namespace kx::host {

struct StoryBattle {
  bool isWin = false;
  fight::FightReport report{};
};

StoryBattle fightNpc(const Player& player, int npcId);
StoryBattle fightLevel(const Player& player, const settings::ChapterRow& level);

/// The request `CS_StartChapter`. Ids of levels, copies and tower chambers overlap, so `type` is needed too.
struct StartChapter {
  static constexpr int kTower = 3;

  int id = 0;
  int type = 0;       // a `MapType`, or `kTower`
  int despairId = 0;  // the activity of a copy; 0 for a trial hall

  bool isCopy() const { return type == code(egame::MapType::Copy) || despairId != 0; }
};
BOOST_DESCRIBE_STRUCT(StartChapter, (), (id, type, despairId))

struct ChapterRun {
  Outcome check{};  // if it is a refusal, nothing has happened
  StoryBattle battle{};
  common_fun::PriceBlock paid{};
  std::optional<int> stageId{};  // for story levels
};
/// Whether the player may enter.
Outcome checkChapter(const Player& player, const StartChapter& request);
/// Enters a level, a copy or a chamber: takes the energy, fights, and adds the rewards.
ChapterRun runChapter(Player& player, const StartChapter& request);

/// Refuses if the bag has no room for the largest rewards that these packages can pay.
Outcome checkSpace(const Player& player, const std::vector<int>& priceIds);
inline constexpr platform::Player::PriceReasons kForWinning{elog::LogMoney::ChapterGet, elog::LogPoint::ChapterGet,
                                                            elog::LogItem::ChapterGet};
common_fun::PriceBlock payPackage(Player& player, int priceId, platform::Player::PriceReasons why = kForWinning);

struct SeeDrama {
  int idx = 0;  // the dialogue's id
};
BOOST_DESCRIBE_STRUCT(SeeDrama, (), (idx))
/// Marks a dialogue as seen.
Outcome seeDrama(Player& player, const SeeDrama& request);

}  // namespace kx::host
