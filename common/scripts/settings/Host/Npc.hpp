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

/// An opponent in battles. Those of the story say who they are and what they fight with; how strong they are follows from
/// their level, unless their row says it. The elite ones are the same people, three times as strong.
struct NpcRow {
  int id = 0;
  Text name;
  std::map<egame::PlayerFightAttr, int> attrs;
  std::vector<NpcKongfu> kongfu;
  std::map<egame::KongfuAttrType, int> practice;  // practice level by kind

  static void finish(std::vector<NpcRow>& rows);
};
BOOST_DESCRIBE_STRUCT(NpcRow, (), (id, name, attrs, kongfu, practice))

inline constinit Table<NpcRow> Npc{"Host/Npc"};

}  // namespace kx::settings
