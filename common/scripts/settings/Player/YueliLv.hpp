#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An experience level. The last row only marks the end: nobody reaches it.
struct YueliLvRow {
  static constexpr std::string_view kNeeded[] = {"exp", "attrs", "name"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int lv = 0;
  int exp = -1;  // the experience required
  Tier playerLv = 1;
  std::map<egame::PlayerAttr, int> attrs;  // of a player at this level
  Text name;                               // shared by five levels
  Text info;                               // what is unlocked at this level

  static void finish(const std::vector<YueliLvRow>& rows);
};
BOOST_DESCRIBE_STRUCT(YueliLvRow, (), (lv, exp, playerLv, attrs, name, info))

inline constinit Table<YueliLvRow, &YueliLvRow::lv> YueliLv{"Player/YueliLv"};

/// A level of study tours. `name` and `info` are those of the experience levels.
struct StudyTourLvRow {
  static constexpr std::string_view kNeeded[] = {"exp"};
  static constexpr std::string_view kComputed[] = {"name", "info"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int lv = 0;
  int exp = 0;                             // from the previous level to this one
  Tier playerLv;                           // the tier of the level
  std::map<egame::PlayerAttr, int> attrs;  // added to the player's
  Text name;
  Text info;

  static void finish(std::vector<StudyTourLvRow>& rows);
};
BOOST_DESCRIBE_STRUCT(StudyTourLvRow, (), (lv, exp, playerLv, attrs, name, info))

inline constinit Table<StudyTourLvRow, &StudyTourLvRow::lv> StudyTourLv{"Player/StudyTourLv"};

}  // namespace kx::settings
