#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct ItemCost {
  Id<"Item"> id;
  int num = 0;
};
BOOST_DESCRIBE_STRUCT(ItemCost, (), (id, num))

/// A move of a kung fu. Its id is the kung fu's id times 10 plus the move's index, 0 to 4.
struct ActionRow {
  int id = 0;
  Text name;
  Text desc;  // on the first move: the name of the kung fu
  std::string icon;
  std::string effect;
  int damage = 0;
  int rate = 0;  // per mille, the move's weight in the power figure of its kung fu
  int needLv = 0;
  int needMoney = 0;
  int needPoint = 0;
  std::vector<ItemCost> needInfo;
  std::vector<Id<"Skill">> skills;
};
BOOST_DESCRIBE_STRUCT(ActionRow, (), (id, name, desc, icon, effect, damage, rate, needLv, needMoney, needPoint, needInfo,
                                      skills))

inline constinit Table<ActionRow> Action{"Kongfu/Action"};

}  // namespace kx::settings
