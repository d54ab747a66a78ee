#pragma once

#include "base/i18n.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A level of the story: one battle against one opponent. The normal levels are 1 to 180, fifteen a stage; the elite
/// twin of each has the same id plus 1000. A normal level's row says whom one meets, where, and what power that takes;
/// an elite one's says only where it differs from its twin. Where a level stands, what it needs and what it pays go by
/// its id.
struct ChapterRow {
  int id = 0;
  Text name;
  Text desc;
  int diffId = 1;  // 1 normal, 2 elite
  int stageId = 0;
  int sort = 0;      // the place in its stage
  int diffType = 1;  // 2: a key level
  int class_ = 0;    // its tier
  std::optional<Id<"Chapter">> needId;  // the level that has to be cleared before
  Positive energy = 6;
  int firstEnergy = 2;
  Id<"Price"> firstPrice;  // the reward of the first clear
  Id<"Price"> price;
  std::optional<Positive> times;  // runs a day; absent: as many as one likes
  int talkId = 0;
  std::string icon;
  std::vector<Id<"Npc">> npc;
  Id<"FightMap.list"> battleMap;
  int fight = 0;  // the power that a player should have
  /// Two items that it is known for. The rows of the first tier say them; in the others the same things drop at the
  /// same places, of the level's tier.
  Id<"Item"> price1;
  Id<"Item"> price2;

  void complete();
  RowName followsFrom() const;
  static void finish(std::vector<ChapterRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ChapterRow, (), (id, name, desc, diffId, stageId, sort, diffType, class_, needId, energy,
                                       firstEnergy, firstPrice, price, times, talkId, icon, npc, battleMap, fight,
                                       price1, price2))

inline constinit Table<ChapterRow> Chapter{"Story/Chapter"};

/// What the client lists of the levels, by difficulty, stage and place.
struct ChapterCLRow {
  int diffId = 0;
  int stageId = 0;
  int sort = 0;
  Id<"Chapter"> chapterId;
  Id<"Chapter"> needId;  // 0: none
  Text name;

  static void finish(std::vector<ChapterCLRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ChapterCLRow, (), (chapterId, needId, name))

inline constinit Table<ChapterCLRow, &ChapterCLRow::diffId, &ChapterCLRow::stageId, &ChapterCLRow::sort> ChapterCL{
    "Story/ChapterCL"};

}  // namespace kx::settings
