#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

#include <map>

namespace kx::settings {

struct ReCreateCost {
  Id<"Item"> needId;
  int needNum = 0;
  int needMoney = 0;
};
BOOST_DESCRIBE_STRUCT(ReCreateCost, (), (needId, needNum, needMoney))

/// The prices of unlocking another extra attribute of a piece of equipment, and of replacing its extra attributes.
struct EquipReCreateRow {
  static constexpr std::string_view kHidden[] = {"limitLv", "quality", "equipPoint"};

  int limitLv = 0;
  egame::Quality quality{};
  egame::EquipPoint equipPoint{};
  Id<"Item"> openNeedId;
  int openNeedNum = 0;
  int openNeedMoney = 0;
  std::map<int, ReCreateCost> reCreateInfo;  // by the number of locked attributes, 0 to 5

  static void finish(std::vector<EquipReCreateRow>& rows);
};
BOOST_DESCRIBE_STRUCT(EquipReCreateRow, (), (limitLv, quality, equipPoint, openNeedId, openNeedNum, openNeedMoney,
                                             reCreateInfo))

inline constinit Table<EquipReCreateRow, &EquipReCreateRow::limitLv, &EquipReCreateRow::quality,
                       &EquipReCreateRow::equipPoint>
    EquipReCreate{"Item/EquipReCreate"};

}  // namespace kx::settings
