#pragma once

#include "settings/by_grade.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A forge level of equipment: the points that it needs, their price and their effect.
struct ItemForgeRow {
  int lv = 0;
  ByGrade needPoint;  // from the level below to this one
  ByGrade getPoint;   // what a consumed piece of this level is worth, in points
  int money = 0;      // silver per point ...
  int lvMoney = 0;    // ... and what each tier above the first adds to it
  ByGrade val;        // growth of the attributes, per ten thousand

  // The factor on `getPoint`, per mille: how much it changes for each level that the consumed piece is above or below
  // the forged one, and its limits.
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
