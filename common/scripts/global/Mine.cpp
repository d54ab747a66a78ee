/*
 * Computes a mine's money from fighting power and looks up its price row by tier. Secret digging
 * uses its own rows and 80% of the money.
 */
#include "global/Mine.hpp"

namespace kx::global {

Mine::Prize Mine::getPrice(std::optional<double> fight, double tier, egame::MineFightType mineType) {
  static constexpr List kOpen{200, 201, 202, 203, 204, 205};
  static constexpr List kSecret{210, 211, 212, 213, 214, 215};
  const bool isSecret = mineType == egame::MineFightType::Secretly;

  const double power = fight.value_or(100);
  // Grows with power but levels off below 64000 + 16700 = 80700.
  const double money = (64000 * power + 4000000000) / (power + 700000) + 16700;
  const int* priceId = (isSecret ? kSecret : kOpen).find(tier);
  return {.money = std::ceil(isSecret ? money * 0.8 : money),
          .priceId = priceId ? std::optional(*priceId) : std::nullopt};
}

}  // namespace kx::global
