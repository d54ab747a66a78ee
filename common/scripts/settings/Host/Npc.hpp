#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct NpcKongfu {
  Id<"Kongfu"> kongfuId;
  int kongfuLv = 1;
  int skillLv = 0;  // how many of its moves are learned
};
BOOST_DESCRIBE_STRUCT(NpcKongfu, (), (kongfuId, kongfuLv, skillLv))

/// An opponent in battles. A row says who he is and what he fights with. What he can do follows from his power, unless
/// the row says it; and in the story the power follows from the level, in the arena from the id. The elite ones are the
/// same people, three times as strong.
struct NpcRow {
  int id = 0;
  Text name;
  int strength = 100;  // in the story: per cent of what his level asks for, so that it takes its share of the climb
  int power = 0;  // fighting power, as `fight` of the story's levels
  std::map<egame::PlayerFightAttr, int> attrs;
  std::vector<NpcKongfu> kongfu;
  std::map<egame::KongfuAttrType, int> practice;  // practice level by kind

  static void finish(std::vector<NpcRow>& rows);
};
BOOST_DESCRIBE_STRUCT(NpcRow, (), (id, name, strength, power, attrs, kongfu, practice))

inline constinit Table<NpcRow> Npc{"Host/Npc"};

}  // namespace kx::settings
