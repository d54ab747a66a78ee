#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An experience level. The last row closes the table: nobody reaches it.
struct YueliLvRow {
  static constexpr std::string_view kNeeded[] = {"exp", "name"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int lv = 0;
  int exp = -1;  // the experience at which it is reached
  Tier playerLv = 1;
  std::map<egame::PlayerAttr, int> attrs;  // of a player at this level
  Text name;                               // of its band, five levels each
  Text info;                               // what opens at this level

  static void finish(const std::vector<YueliLvRow>& rows);
};
BOOST_DESCRIBE_STRUCT(YueliLvRow, (), (lv, exp, playerLv, attrs, name, info))

inline constinit Table<YueliLvRow, &YueliLvRow::lv> YueliLv{"Player/YueliLv"};

/// A level that a player reaches on a study tour. Names, and what opens, are those of the experience levels.
struct StudyTourLvRow {
  static constexpr std::string_view kNeeded[] = {"exp"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int lv = 0;
  int exp = 0;                             // of the step to this level
  Tier playerLv;                           // to which the level belongs
  std::map<egame::PlayerAttr, int> attrs;  // what the level adds to a player's
  Text name;
  Text info;

  static void finish(std::vector<StudyTourLvRow>& rows);
};
BOOST_DESCRIBE_STRUCT(StudyTourLvRow, (), (lv, exp, playerLv, attrs, name, info))

inline constinit Table<StudyTourLvRow, &StudyTourLvRow::lv> StudyTourLv{"Player/StudyTourLv"};

}  // namespace kx::settings
