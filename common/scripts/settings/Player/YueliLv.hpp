#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An experience level. The last row closes the table: nobody reaches it.
struct YueliLvRow {
  int lv = 0;
  int exp = 0;                              // the experience at which it is reached
  std::map<egame::PlayerAttr, int> attrs;  // of a player at this level
};
BOOST_DESCRIBE_STRUCT(YueliLvRow, (), (lv, exp, attrs))

inline constinit Table<YueliLvRow, &YueliLvRow::lv> YueliLv{"Player/YueliLv"};

}  // namespace kx::settings
