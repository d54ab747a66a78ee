#pragma once

#include "base/value.hpp"
#include "settings/read.hpp"

#include <initializer_list>
#include <string>

namespace kx::settings {

struct Variable {
  const char* name;
  double value;
};

/// The maximum level of kung fu, the variable `lv` of formulas. Attacks without kung fu have level 0.
constexpr int kHighestLv = 120;

/// Evaluates a design formula such as "math.floor(lv/10+1)*30": arithmetic with the given variables and mathematical
/// functions. An empty text is 0; an invalid formula throws. The formula is parsed on every call, so cache results that
/// a battle needs.
///
/// Powers, logarithms and trigonometric functions can differ in the last digits between systems: round them with
/// `math.floor`.
double getFormulaVal(const std::string& str, std::initializer_list<Variable> params);

/// A formula in the variable `lv`, or empty. A row can also write a number.
struct Formula {
  std::string text;

  /// Throws if the formula has no finite value at some level.
  void check() const;

  bool empty() const { return text.empty(); }
  operator std::string_view() const { return text; }

  Value toValue() const { return text; }
  static Formula fromValue(const Value& value);
};

/// The value of a formula at a level. It can be negative.
struct ByLevel {
  double value = 0;

  ByLevel(double amount = 0) : value(amount) {}
  operator double() const { return value; }

  /// The number; 0 for a formula, which isn't evaluated here.
  static ByLevel from(const Json& json);
};

}  // namespace kx::settings
