#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

#include <map>

namespace kx::settings {

/// The price of rerolling the extra attributes of a piece of equipment, except locked ones.
struct EquipChangeAttrsRow {
  int limitLv = 0;
  egame::Quality quality{};
  egame::EquipPoint equipPoint{};
  std::map<int, int> money;  // silver, by the number of locked attributes, 0 to 5

  static void finish(std::vector<EquipChangeAttrsRow>& rows);
  Value toValue() const { return kx::toValue(money); }
};
BOOST_DESCRIBE_STRUCT(EquipChangeAttrsRow, (), (limitLv, quality, equipPoint, money))

inline constinit Table<EquipChangeAttrsRow, &EquipChangeAttrsRow::limitLv, &EquipChangeAttrsRow::quality,
                       &EquipChangeAttrsRow::equipPoint>
    EquipChangeAttrs{"Item/EquipChangeAttrs"};

}  // namespace kx::settings
