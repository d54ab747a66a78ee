/*
 * Adds up the values of both attribute lists and returns half, rounded up: 7 gives 4.
 */
#include "global/Sell.hpp"

namespace kx::global {

double Sell::getSellEquipPrice(double, std::span<const EquipAttr> attrs, std::span<const EquipAttr> addAttrs) {
  double sum = 0;
  for (const EquipAttr& attr : attrs) sum += attr.val;
  for (const EquipAttr& attr : addAttrs) sum += attr.val;
  return std::ceil(sum / 2);
}

}  // namespace kx::global
