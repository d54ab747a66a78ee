#pragma once

#include "base/i18n.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A level of the story: a battle against one opponent. The normal levels are 1 to 180, fifteen per stage; the elite
/// twin of each has the same id plus 1000. The row of a normal level sets the opponent, the map and the required power;
/// that of an elite level only the differences from its twin. Stage, requirement and rewards are computed from the id.
struct ChapterRow {
  static constexpr std::string_view kComputed[] = {"diffId", "stageId", "sort",       "diffType",
                                                   "class",  "needId",  "firstPrice", "price"};

  int id = 0;
  Text name;
  Text desc;
  int diffId = 1;  // 1 normal, 2 elite
  int stageId = 0;
  int sort = 0;      // the position in its stage
  int diffType = 1;  // 2: a key level
  int class_ = 0;    // its tier
  std::optional<Id<"Chapter">> needId;  // the level that must be cleared first
  Positive energy = 6;
  int firstEnergy = 2;
  Id<"Price"> firstPrice;  // the reward of the first clear
  Id<"Price"> price;
  std::optional<Positive> times;  // runs per day; absent: unlimited
  int talkId = 0;
  std::string icon;
  std::vector<Id<"Npc">> npc;
  Id<"FightMap.list"> battleMap;
  int fight = 0;  // the recommended power, which is only shown: players need several times as much to win
  /// Two items that the level is known for. Only the rows of the first tier set them; corresponding levels of the other
  /// tiers drop the same items of their own tier.
  Id<"Item"> price1;
  Id<"Item"> price2;

  void complete();
  RowReference followsFrom() const;
  static void finish(std::vector<ChapterRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ChapterRow, (), (id, name, desc, diffId, stageId, sort, diffType, class_, needId, energy,
                                       firstEnergy, firstPrice, price, times, talkId, icon, npc, battleMap, fight,
                                       price1, price2))

inline constinit Table<ChapterRow> Chapter{"Story/Chapter"};

/// The client's list of levels, by difficulty, stage and position.
struct ChapterCLRow {
  static constexpr std::string_view kHidden[] = {"diffId", "stageId", "sort"};

  int diffId = 0;
  int stageId = 0;
  int sort = 0;
  Id<"Chapter"> chapterId;
  Id<"Chapter"> needId;  // 0: none
  Text name;

  static void finish(std::vector<ChapterCLRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ChapterCLRow, (), (diffId, stageId, sort, chapterId, needId, name))

inline constinit Table<ChapterCLRow, &ChapterCLRow::diffId, &ChapterCLRow::stageId, &ChapterCLRow::sort> ChapterCL{
    "Story/ChapterCL"};

}  // namespace kx::settings
