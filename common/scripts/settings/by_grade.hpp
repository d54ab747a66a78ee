#pragma once

#include "base/convert.hpp"
#include "settings/read.hpp"

#include <array>

namespace kx::settings {

/// A number for each quality or tier, from 1 to 6. A row can write a single number for all.
struct ByGrade {
  std::array<int, 6> figures{};

  int operator[](auto grade) const { return figures.at(static_cast<std::size_t>(grade) - 1); }
  Value toValue() const { return kx::toValue(figures); }
  static ByGrade from(const Json& json);
  bool operator==(const ByGrade&) const = default;
};

}  // namespace kx::settings
