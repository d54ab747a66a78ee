#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct ExtraAttr {
  egame::PlayerAttr id{};
  int min = 1;
  int max = 0;
};
BOOST_DESCRIBE_STRUCT(ExtraAttr, (), (id, min, max))

/// The extra attributes that a piece of equipment can have, with their ranges.
struct ItemAttrsRow {
  int limitLv = 0;
  egame::Quality quality{};
  egame::EquipPoint equipPoint{};
  std::vector<ExtraAttr> attrs;

  static void finish(std::vector<ItemAttrsRow>& rows);
  Value toValue() const { return kx::toValue(attrs); }
};
BOOST_DESCRIBE_STRUCT(ItemAttrsRow, (), (limitLv, quality, equipPoint, attrs))

inline constinit Table<ItemAttrsRow, &ItemAttrsRow::limitLv, &ItemAttrsRow::quality, &ItemAttrsRow::equipPoint>
    ItemAttrs{"Item/ItemAttrs"};

}  // namespace kx::settings
