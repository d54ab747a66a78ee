#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A figure for each quality; a row writes one number where all are the same.
struct ByQuality {
  std::array<int, 6> figures{};

  int operator[](egame::Quality quality) const { return figures[static_cast<std::size_t>(code(quality) - 1)]; }
  Value toValue() const { return kx::toValue(figures); }
  template <class Json>
  static ByQuality from(const Json& json) {
    ByQuality made;
    if (json.is_number()) {
      int all = 0;
      read(json, all);
      made.figures.fill(all);
      return made;
    }
    read(json, made.figures);
    if (json.get_array().size() != made.figures.size())
      convert::wrongValue("a number is wanted, or one for each of the 6 qualities");
    return made;
  }
};

/// A forge level of equipment: the points that it takes, what they cost and what they give.
struct ItemForgeRow {
  int lv = 0;
  ByQuality needPoint;  // from the level below to this one
  ByQuality getPoint;   // what a consumed piece of this level is worth, in points
  int money = 0;        // silver for each point ...
  int lvMoney = 0;      // ... and what each tier above the first adds to it
  ByQuality val;        // growth of the attributes, per ten thousand

  // The factor on `getPoint`, per mille: its change for each level by which the consumed piece is higher or lower than
  // the forged one, and how far it goes.
  int hToLPer = 500;
  int hToLMax = 2000;
  int lToHPer = 200;
  int lToHMax = 100;

  static void finish(std::vector<ItemForgeRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ItemForgeRow, (), (lv, needPoint, getPoint, money, lvMoney, val, hToLPer, hToLMax, lToHPer,
                                         lToHMax))

inline constinit Table<ItemForgeRow, &ItemForgeRow::lv> ItemForge{"Item/ItemForge"};

}  // namespace kx::settings
