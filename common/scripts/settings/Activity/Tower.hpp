#pragma once

#include "base/i18n.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

constexpr int kChambersOfFloor = 6;

/// A chamber of the tower: a battle with a reward. Each floor has six, though not all can be entered.
struct DengfengtowerCopiesRow {
  static constexpr std::string_view kHidden[] = {"id"};

  int id = 0;
  Text name;
  std::string text;
  Id<"Npc"> batNpc;
  Id<"FightMap.list"> battleMap;
  Id<"Price"> pricesId;
  std::int64_t specialOpenTime = -1;
  std::int64_t specialCloseTime = -1;

  static void finish(std::vector<DengfengtowerCopiesRow>& rows);
};
BOOST_DESCRIBE_STRUCT(DengfengtowerCopiesRow, (), (id, name, text, batNpc, battleMap, pricesId, specialOpenTime,
                                                   specialCloseTime))
inline constinit Table<DengfengtowerCopiesRow> DengfengtowerCopies{"Activity/DengfengtowerCopies"};

/// A floor of the tower.
struct DengfengtowerActivityRow {
  static constexpr std::string_view kNeeded[] = {"name", "text", "dropText", "copiesList"};
  static constexpr std::string_view kHidden[] = {"id"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  Text name;
  Text text;  // the label of its category
  Text dropText;
  std::string bgIcon;
  Positive battleNum;  // runs per day
  std::vector<int> battleList;
  std::vector<Id<"DengfengtowerCopies">> copiesList;  // the chambers that can be entered, in ascending order

  void complete() const;
};
BOOST_DESCRIBE_STRUCT(DengfengtowerActivityRow, (), (id, name, text, dropText, bgIcon, battleNum, battleList,
                                                     copiesList))
inline constinit Table<DengfengtowerActivityRow> DengfengtowerActivity{"Activity/DengfengtowerActivity"};

}  // namespace kx::settings
