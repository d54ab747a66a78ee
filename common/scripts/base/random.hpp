#pragma once

#include "base/error.hpp"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <functional>

namespace kx {

/// The layer's random number generator: xoshiro256**, small and fast enough for every roll of a battle.
class Random {
 public:
  explicit Random(std::uint64_t seed) {
    for (std::uint64_t& word : mState) {
      seed += 0x9e3779b97f4a7c15ull;
      std::uint64_t mixed = (seed ^ (seed >> 30)) * 0xbf58476d1ce4e5b9ull;
      mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111ebull;
      word = mixed ^ (mixed >> 31);
    }
  }

  std::uint64_t next() {
    const std::uint64_t result = std::rotl(mState[1] * 5, 7) * 9;
    const std::uint64_t shifted = mState[1] << 17;
    mState[2] ^= mState[0];
    mState[3] ^= mState[1];
    mState[1] ^= mState[2];
    mState[0] ^= mState[3];
    mState[2] ^= shifted;
    mState[3] = std::rotl(mState[3], 45);
    return result;
  }

  /// A uniformly distributed integer from `low` to `high`, inclusive.
  std::int64_t between(std::int64_t low, std::int64_t high) {
    if (high < low) throwEmpty();
    const auto from = static_cast<std::uint64_t>(low);
    const std::uint64_t span = static_cast<std::uint64_t>(high) - from + 1;
    if (span == 0) return static_cast<std::int64_t>(next());
    const std::uint64_t biased = -span % span;
    for (;;) {
      const auto product = static_cast<unsigned __int128>(next()) * span;
      if (static_cast<std::uint64_t>(product) >= biased) return static_cast<std::int64_t>(from + (product >> 64));
    }
  }

  /// Draws one of the entries by weight. `all` is the sum of the weights; if they add up to less, the result can be the
  /// end iterator.
  template <class Entries, class Weight>
  auto pick(Entries&& entries, std::int64_t all, Weight weightOf) {
    std::int64_t left = all < 1 ? 1 : between(1, all);
    return std::ranges::find_if(entries, [&](auto&& entry) { return (left -= std::invoke(weightOf, entry)) <= 0; });
  }

  /// Whether both will generate the same sequence.
  friend bool operator==(const Random&, const Random&) = default;

 private:
  [[noreturn, gnu::cold, gnu::noinline]] static void throwEmpty() {
    throw Error("the range for a random number is empty");
  }

  std::uint64_t mState[4];
};

}  // namespace kx
