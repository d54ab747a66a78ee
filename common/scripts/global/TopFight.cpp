/*
 * Computes betting odds, from fighting power before any bets and from the betting pools
 * afterwards, then scales and clamps them.
 */
#include "global/TopFight.hpp"

#include <algorithm>

namespace kx::global {

static double openingOdds(double fightA, double fightB) {
  if (fightA == 0) fightA = 1;
  if (fightB == 0) fightB = 1;
  // Equal sides give 1.75; twice the opponent's power gives 1.25, and half of it 2.25.
  return fightB <= fightA ? 1.75 - (1 - fightB / fightA) : 1.75 + (1 - fightA / fightB);
}

int TopFight::Odds(egame::TopOdds type, double fightA, double fightB, double allA, double allB) {
  const bool isOpening = allA == 0 && allB == 0;
  // Adding 1 avoids a division by zero when only side B has bets.
  const double odds = isOpening ? openingOdds(fightA, fightB) : (allB * 0.75 + allA) / (allA + 1);
  const double most = type == egame::TopOdds::Money ? 100000 : 50000;
  return static_cast<int>(std::clamp(std::floor(odds * 1000), 1010.0, most));
}

}  // namespace kx::global
