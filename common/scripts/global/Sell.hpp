#pragma once

#include "global/EquipAttr.hpp"
#include "global/setting.hpp"

#include <span>

namespace kx::global {

/// The selling price of equipment, in silver.
struct Sell {
  /// By the base and extra attributes. `price` doesn't count.
  static double getSellEquipPrice(double price, std::span<const EquipAttr> attrs, std::span<const EquipAttr> addAttrs);

  /// By the list price and the forge level. This is what the server pays.
  static double getSellFrogeEquipPrice(double price, double lv) { return price + std::floor(lv / 5 * price); }
};

}  // namespace kx::global
