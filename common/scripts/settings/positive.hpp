#pragma once

#include "base/value.hpp"
#include "settings/read.hpp"

namespace kx::settings {

/// A number above 0: what something costs, or what is divided by. A row can leave it out only where the row type gives
/// it a usual value.
struct Positive {
  int value = 0;

  constexpr Positive(int number = 0) : value(number) {}
  constexpr operator int() const { return value; }
  Value toValue() const { return value; }
  static Positive from(const Json& json);
};

}  // namespace kx::settings
