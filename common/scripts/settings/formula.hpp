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

/// The levels of kung fu, which formulas see as `lv`. Who strikes without kung fu has level 0.
constexpr int kHighestLv = 120;

/// The value of a design formula such as "math.floor(lv/10+1)*30": arithmetic on the given variables, with the usual
/// functions of mathematics. An empty text gives 0; a text that is no formula raises an error. It is compiled on every
/// call, so what the battle needs is computed once and kept.
///
/// Powers, logarithms and angles can differ in their last digits from system to system: `math.floor` makes them alike.
double getFormulaVal(const std::string& str, std::initializer_list<Variable> params);

/// A design formula: an expression in the level `lv`, a number, or empty. A row may write a number plainly.
struct Formula {
  std::string text;

  /// An error for a text that can't be computed at every level.
  void check() const;

  bool empty() const { return text.empty(); }
  operator std::string_view() const { return text; }

  Value toValue() const { return text; }
  static Formula fromValue(const Value& value);
};

/// What a formula comes to at a level. It can be less than nothing.
struct ByLevel {
  double value = 0;

  ByLevel(double amount = 0) : value(amount) {}
  operator double() const { return value; }

  /// A number, or a formula, which has no value yet.
  static ByLevel from(const Json& json);
};

}  // namespace kx::settings
