#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// What the client shows of the idle scenes, by tier and position. Activity scenes have tier 10.
struct SceneCLRow {
  static constexpr std::string_view kHidden[] = {"lv", "sort"};

  int lv = 0;
  int sort = 0;
  int id = 0;
  Text name;
  Text desc;
  Text drop;
  std::string map;
  bool pvp = false;
  int type = 1;  // 1 regular, 2 activity
  std::optional<std::array<Id<"Item">, 7>> dropList;  // items by slot; 0: empty

  static void finish(std::vector<SceneCLRow>& rows);
};
BOOST_DESCRIBE_STRUCT(SceneCLRow, (), (lv, sort, id, name, desc, drop, map, pvp, type, dropList))

inline constinit Table<SceneCLRow, &SceneCLRow::lv, &SceneCLRow::sort> SceneCL{"Scene/SceneCL"};

}  // namespace kx::settings
