/*
 * Rates a trade-run fight from the two sides' power ratio and the defender's tokens, capping the
 * sum before it becomes a number.
 */
#include "global/FactionRunBusiness.hpp"

#include <algorithm>
#include <cmath>

namespace kx::global {

double FactionRunBusiness::getParamB(double atkFight, double defFight) {
  if (atkFight <= 0 || defFight < 0) return 0;
  const double x = defFight / atkFight;
  // The pieces meet at their borders: 0 at x = 0.75 and 25 at x = 1.
  if (x <= 0.75) return -200 * x * x + 350 * x - 150;
  if (x <= 1) return 100 * x - 75;
  return 12.5 * x * x - 12.5 * x + 25;
}

double FactionRunBusiness::getParamC(double, double defToken) { return defToken; }

double FactionRunBusiness::getTotal(double A, double B, double C) { return std::min(A + B + C, 80.0); }

int FactionRunBusiness::getNumber(double total) {
  // Negated so that NaN also gives 0.
  if (!(total <= 80)) return 0;
  // 35 gives 3; negative sums give 1.
  return static_cast<int>(std::clamp(std::floor(total / 10), 1.0, 6.0));
}

double FactionRunBusiness::getFactionExp(double count, bool finishTeam, double factionLv, double tokens) {
  return count * ((factionLv + 2) * (finishTeam ? 500 : 200) + tokens * 70);
}

}  // namespace kx::global
