#pragma once

#include <initializer_list>
#include <string>

namespace kx::common_fun {

struct Variable {
  const char* name;
  double value;
};

/// The value of a design formula such as "math.floor(lv/10+1)*30": arithmetic on the given variables, with `math.floor`
/// and `math.ceil`. An empty text gives 0; a text that is no formula raises an error. It is compiled on every call, so
/// what the battle needs is computed once and kept.
double getFormulaVal(const std::string& str, std::initializer_list<Variable> params);

}  // namespace kx::common_fun
