#pragma once

#include "global/EquipAttr.hpp"
#include "global/setting.hpp"

#include <span>

namespace kx::global {

/// What equipment fetches, in silver.
struct Sell {
  /// By a piece's own and its extra attributes; its listed price doesn't count.
  static double getSellEquipPrice(double price, std::span<const EquipAttr> attrs, std::span<const EquipAttr> addAttrs);

  /// By the listed price and the forge level.
  static double getSellFrogeEquipPrice(double price, double lv) { return price + std::floor(lv / 5 * price); }
};

}  // namespace kx::global
