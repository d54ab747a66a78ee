#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct ReCreateCost {
  Id<"Item"> needId;
  int needNum = 0;
  int needMoney = 0;
};
BOOST_DESCRIBE_STRUCT(ReCreateCost, (), (needId, needNum, needMoney))

/// What it costs to open a further extra attribute of a piece of equipment, and to make its extra attributes anew.
struct EquipReCreateRow {
  int limitLv = 0;
  egame::Quality quality{};
  egame::EquipPoint equipPoint{};
  Id<"Item"> openNeedId;
  int openNeedNum = 0;
  int openNeedMoney = 0;
  std::array<ReCreateCost, 6> reCreateInfo;  // by the number of attributes that stay locked, 0 to 5

  static void finish(std::vector<EquipReCreateRow>& rows);
};
BOOST_DESCRIBE_STRUCT(EquipReCreateRow, (), (limitLv, quality, equipPoint, openNeedId, openNeedNum, openNeedMoney,
                                             reCreateInfo))

inline constinit Table<EquipReCreateRow, &EquipReCreateRow::limitLv, &EquipReCreateRow::quality,
                       &EquipReCreateRow::equipPoint>
    EquipReCreate{"Item/EquipReCreate"};

}  // namespace kx::settings
