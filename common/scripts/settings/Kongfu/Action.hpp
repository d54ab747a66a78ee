#pragma once

#include "base/i18n.hpp"
#include "settings/Kongfu/MoveSchedule.hpp"

namespace kx::settings {

/// A move of a kung fu. Its id is the kung fu's id times 10, plus the move's index from 0 to 4. The rows are generated
/// from `Art` and `MoveSchedule`.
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

  RowReference followsFrom() const { return {"Art", RowKey(id / 10)}; }
  static void finish(std::vector<ActionRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ActionRow, (),
                      (id, name, desc, icon, effect, damage, rate, needLv, needMoney, needPoint, needInfo, skills))

inline constinit Table<ActionRow> Action{"Kongfu/Action"};

}  // namespace kx::settings
