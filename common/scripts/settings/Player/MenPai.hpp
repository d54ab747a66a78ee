#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A sect: whom it takes, and what a new member gets.
struct MenPaiRow {
  int id = 0;                           // the sect number
  egame::Sex sex = egame::Sex::None;  // None: both
  std::map<egame::PlayerAttr, int> attrs;
  std::vector<Id<"Kongfu">> kongfu;
  std::vector<Id<"Item">> item{951111201};
  int money = 1500;
  int point = 450;
};
BOOST_DESCRIBE_STRUCT(MenPaiRow, (), (id, sex, attrs, kongfu, item, money, point))

inline constinit Table<MenPaiRow> MenPai{"Player/MenPai"};

}  // namespace kx::settings
