#pragma once

#include "base/loop.hpp"

/// A pseudo-random distribution: each miss raises the chance and a hit resets it, so that long runs of misses and
/// clusters of hits are rarer than with independent rolls. Chances are per mille.
namespace kx::pseudo_random {

/// The chance of the first try after a hit, and its increment after each miss, for a nominal chance.
std::int64_t getCByP(double p);

/// One sequence of rolls, such as a player's for one purpose.
class CPseudoRandom : public Class<CPseudoRandom> {
 public:
  explicit CPseudoRandom(double p = 0);

  struct Result {
    bool hit;
    std::int64_t rolled;     // 1 to 1000
    std::int64_t threshold;  // a roll up to this hits
  };
  /// Rolls once. `p` sets a new nominal chance from this try on.
  Result getResult(std::optional<double> p = {});
  /// Begins at a random try since the last hit. Otherwise short sequences would hit less often than the chance says.
  void beginAnywhere();

  std::int64_t getCVal() const { return mCVal; }
  std::int64_t getTimes() const { return mTimes; }

 private:
  bool mIsHit = false;
  std::int64_t mTimes = 1;  // the next try's number since the last hit
  double mPVal;
  std::int64_t mCVal;
  KX_FIELDS(CPseudoRandom, mIsHit, mTimes, mPVal, mCVal)
};

}  // namespace kx::pseudo_random
