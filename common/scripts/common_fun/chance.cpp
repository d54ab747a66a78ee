/*
 * Rolls a chance by comparing one random draw with the rate.
 */
#include "common_fun/chance.hpp"

#include "base/layer.hpp"

#include <algorithm>

namespace kx::common_fun {

bool randomResult(double rate, int allRate) {
  const auto draw = [&] { return static_cast<double>(Layer::current().random().between(1, allRate)); };
  // Small ranges draw even for a certain outcome, and a rate below 1 isn't raised.
  if (allRate <= 10) return draw() <= rate;
  if (rate >= allRate) return true;
  if (rate <= 0) return false;
  return draw() <= std::max(rate, 1.0);
}

}  // namespace kx::common_fun
