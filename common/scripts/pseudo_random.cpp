/*
 * Derives an increment from the nominal chance with a two-piece cubic and compares each roll with
 * that increment times the try's number since the last hit.
 */
#include "pseudo_random.hpp"

#include <cmath>

namespace kx::pseudo_random {

std::int64_t getCByP(double p) {
  const double P = p / 1000;
  const double c = P <= 0.67 ? -0.4 * P * P * P + 1.372 * P * P + 0.02144 * P - 0.0004831
                             : 2.097 * P * P * P - 7.03 * P * P + 8.787 * P - 2.854;
  constexpr double kRounding = 1e-9;  // so that p = 1000 gives 1000 on every processor
  return static_cast<std::int64_t>(std::floor(1000 * c + kRounding));
}

CPseudoRandom::CPseudoRandom(double p) : mPVal(p), mCVal(getCByP(p)) {}

CPseudoRandom::Result CPseudoRandom::getResult(std::optional<double> p) {
  if (p) {
    mPVal = *p;
    mCVal = getCByP(*p);
  }
  const std::int64_t rolled = Layer::current().random().between(1, 1000);
  // At p = 500, mCVal is 303: the thresholds run 303, 606, 909 and then 1212, which no roll
  // exceeds.
  const std::int64_t threshold = mTimes * mCVal;
  const bool hit = rolled <= threshold;
  mTimes = hit ? 1 : mTimes + 1;
  return {hit, rolled, threshold};
}

void CPseudoRandom::beginAnywhere() {
  // Guards the division, as tiny chances give an increment below 1. At p = 500 this begins at try
  // 1 or 2.
  if (mCVal > 0) mTimes = Layer::current().random().between(1, std::lround(2 * mPVal / mCVal) - 1);
}

}  // namespace kx::pseudo_random
