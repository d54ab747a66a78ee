#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct NpcKongfu {
  static constexpr std::string_view kNeeded[] = {"kongfuId"};
  static constexpr std::string_view kComputed[] = {"kongfuLv", "skillLv"};

  Id<"Kongfu"> kongfuId;
  int kongfuLv = 1;
  int skillLv = 0;  // the number of moves learned
};
BOOST_DESCRIBE_STRUCT(NpcKongfu, (), (kongfuId, kongfuLv, skillLv))

/// Texts that describe the battle with an unusual opponent, such as an animal: his actions, and those against him. If a
/// list is empty, the usual texts are shown.
struct NpcManner {
  std::vector<Text> attacks;  // without kung fu
  std::vector<Text> hits;
  std::vector<Text> dodges;
  std::vector<Text> struck;  // by players who don't want to hurt him
};
BOOST_DESCRIBE_STRUCT(NpcManner, (), (attacks, hits, dodges, struck))

/// An opponent in battles. His attributes and the levels of his kung fu are computed from his power, which depends on
/// the level in the story and on the id in the arena. Elite opponents are generated from the normal ones.
struct NpcRow {
  static constexpr std::string_view kNeeded[] = {"name"};
  static constexpr std::string_view kComputed[] = {"attrs"};

  int id = 0;
  Text name;
  Text end;  // how he gives up, shown after his name; a default if empty
  NpcManner manner;
  // In the story: per cent of the power that his level requires, for him and for his elite twin.
  Positive strength = 100;
  Positive eliteStrength = 300;
  int power = 0;  // on the scale of the story levels' `fight`; computed in the story and the arena
  std::map<egame::PlayerFightAttr, int> attrs;
  std::vector<NpcKongfu> kongfu;
  std::map<egame::KongfuAttrType, int> practice;  // practice level by kind

  void complete() const;
  static void finish(std::vector<NpcRow>& rows);
};
BOOST_DESCRIBE_STRUCT(NpcRow, (), (id, name, end, manner, strength, eliteStrength, power, attrs, kongfu, practice))

inline constinit Table<NpcRow> Npc{"Host/Npc"};

}  // namespace kx::settings
