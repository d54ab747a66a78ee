#pragma once

#include "base/value.hpp"
#include "settings/read.hpp"

#include <limits>

namespace kx::settings {

/// Throws if the number isn't from 1 to `most`.
int readFromOne(const Json& json, int most);

/// An integer from 1 to `Most`. It is required unless the row type sets a default.
template <int Most>
struct FromOneTo {
  static constexpr int kMost = Most;
  int value = 0;

  constexpr FromOneTo(int number = 0) : value(number) {}
  constexpr operator int() const { return value; }
  Value toValue() const { return value; }
  static FromOneTo from(const Json& json) { return readFromOne(json, Most); }
};
/// A price or a divisor.
using Positive = FromOneTo<std::numeric_limits<int>::max()>;
/// Of players, story levels, equipment and kung fu.
using Tier = FromOneTo<6>;

template <class T>
constexpr bool kIsFromOne = false;
template <int Most>
constexpr bool kIsFromOne<FromOneTo<Most>> = true;

}  // namespace kx::settings
