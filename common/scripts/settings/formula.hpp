#pragma once

#include "base/value.hpp"

#include <string>

namespace kx::settings {

/// A design formula: an expression in the level `lv`, a number, or empty. A row may write a number plainly.
struct Formula {
  std::string text;

  bool empty() const { return text.empty(); }
  operator std::string_view() const { return text; }

  Value toValue() const { return text; }
  static Formula fromValue(const Value& value);
};

}  // namespace kx::settings
