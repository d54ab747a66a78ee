#pragma once

#include "base/loop.hpp"

/// Rolls whose chance grows with every miss and falls back after a hit, so that long runs of misses and clusters of
/// hits are rarer than with independent rolls. Chances are in per mille.
namespace kx::pseudo_random {

/// The chance of the first try after a hit, which is also the growth with each miss, for a nominal chance.
std::int64_t getCByP(double p);

/// One roller, such as a player's for one purpose.
class CPseudoRandom : public Class<CPseudoRandom> {
 public:
  explicit CPseudoRandom(double p = 0);

  struct Result {
    bool hit;
    std::int64_t rolled;     // 1 to 1000
    std::int64_t threshold;  // a hit up to here
  };
  /// The next try, from now on with another nominal chance where one is given.
  Result getResult(std::optional<double> p = {});

  std::int64_t getCVal() const { return mCVal; }
  std::int64_t getTimes() const { return mTimes; }

 private:
  bool mIsHit = false;
  std::int64_t mTimes = 1;  // the number of the coming try since the last hit
  double mPVal;
  std::int64_t mCVal;
  KX_FIELDS(CPseudoRandom, mIsHit, mTimes, mPVal, mCVal)
};

}  // namespace kx::pseudo_random
