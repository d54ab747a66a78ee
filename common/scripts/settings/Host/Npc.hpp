#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct NpcKongfu {
  static constexpr std::string_view kNeeded[] = {"kongfuId"};

  Id<"Kongfu"> kongfuId;
  int kongfuLv = 1;
  int skillLv = 0;  // how many of its moves are learned
};
BOOST_DESCRIBE_STRUCT(NpcKongfu, (), (kongfuId, kongfuLv, skillLv))

/// How a battle is told with somebody who doesn't fight as others do: what he does, and what is done to him. An empty
/// list leaves the usual words.
struct NpcManner {
  std::vector<Text> attacks;  // without kung fu
  std::vector<Text> hits;
  std::vector<Text> dodges;
  std::vector<Text> struck;  // by those who don't want to hurt him
};
BOOST_DESCRIBE_STRUCT(NpcManner, (), (attacks, hits, dodges, struck))

/// An opponent in battles. A row says who he is and what he fights with. What he can do follows from his power, unless
/// the row says it; and in the story the power follows from the level, in the arena from the id. The elite ones are the
/// same people, who have trained.
struct NpcRow {
  static constexpr std::string_view kNeeded[] = {"name"};

  int id = 0;
  Text name;
  Text end;  // how he gives in, behind his name; without one, as others do
  NpcManner manner;
  // In the story: per cent of what his level asks for, so that it takes its share of the climb, and of his elite twin.
  int strength = 100;
  int eliteStrength = 300;
  int power = 0;  // fighting power, as `fight` of the story's levels
  std::map<egame::PlayerFightAttr, int> attrs;
  std::vector<NpcKongfu> kongfu;
  std::map<egame::KongfuAttrType, int> practice;  // practice level by kind

  static void finish(std::vector<NpcRow>& rows);
};
BOOST_DESCRIBE_STRUCT(NpcRow, (), (id, name, end, manner, strength, eliteStrength, power, attrs, kongfu, practice))

inline constinit Table<NpcRow> Npc{"Host/Npc"};

}  // namespace kx::settings
