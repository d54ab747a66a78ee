#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A level of the story: one battle against one opponent. The normal levels are 1 to 180; the elite twin of each has
/// the same id plus 1000.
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
  int energy = 0;
  int firstEnergy = 0;
  Id<"Price"> firstPrice;  // the reward of the first clear
  Id<"Price"> price;
  std::optional<int> times;  // runs a day; absent: as many as one likes
  int talkId = 0;
  std::string icon;
  std::vector<int> npc;
  int battleMap = 0;
  int fight = 0;  // the power that a player should have
  Id<"Item"> price1;  // two items that it is known for
  Id<"Item"> price2;
};
BOOST_DESCRIBE_STRUCT(ChapterRow, (), (id, name, desc, diffId, stageId, sort, diffType, class_, needId, energy,
                                       firstEnergy, firstPrice, price, times, talkId, icon, npc, battleMap, fight,
                                       price1, price2))

inline constinit Table<ChapterRow> Chapter{"Story/Chapter"};

}  // namespace kx::settings
