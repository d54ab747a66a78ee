#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The part of its range, per mille, from which an extra attribute is drawn.
struct ItemAttrsRateRow {
  static constexpr std::string_view kHidden[] = {"limitLv", "quality", "position"};

  int limitLv = 0;
  egame::Quality quality{};
  int position = 0;  // of the extra attribute, 1 to 6
  int min = 0;
  int max = 0;

  static void finish(std::vector<ItemAttrsRateRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ItemAttrsRateRow, (), (limitLv, quality, position, min, max))

inline constinit Table<ItemAttrsRateRow, &ItemAttrsRateRow::limitLv, &ItemAttrsRateRow::quality,
                       &ItemAttrsRateRow::position>
    ItemAttrsRate{"Item/ItemAttrsRate"};

}  // namespace kx::settings
