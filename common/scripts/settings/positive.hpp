#pragma once

#include "base/value.hpp"
#include "settings/read.hpp"

#include <limits>

namespace kx::settings {

/// The number, or an error where it lies outside.
int readFromOne(const Json& json, int most);

/// A number from 1 on. A row can leave it out only where the row type gives it a usual value.
template <int Most>
struct FromOneTo {
  int value = 0;

  constexpr FromOneTo(int number = 0) : value(number) {}
  constexpr operator int() const { return value; }
  Value toValue() const { return value; }
  static FromOneTo from(const Json& json) { return readFromOne(json, Most); }
};
/// What something costs, or what is divided by.
using Positive = FromOneTo<std::numeric_limits<int>::max()>;
/// Of players, story levels, equipment and kung fu.
using Tier = FromOneTo<6>;

template <class T>
constexpr bool kIsFromOne = false;
template <int Most>
constexpr bool kIsFromOne<FromOneTo<Most>> = true;

}  // namespace kx::settings
