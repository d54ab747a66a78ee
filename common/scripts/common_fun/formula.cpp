/*
 * Evaluates a formula text with muParser, with the given variables as constants. An empty text
 * yields 0, and a parser error is rethrown with the formula in its message.
 */
#include "common_fun/formula.hpp"

#include "base/error.hpp"

#include <muParser.h>

#include <cmath>

namespace kx::common_fun {

static double floorOf(double value) { return std::floor(value); }
static double ceilOf(double value) { return std::ceil(value); }

double getFormulaVal(const std::string& str, std::initializer_list<Variable> params) {
  if (str.empty()) return 0;
  try {
    mu::Parser parser;
    // Without the built-ins, a formula knows just the two functions below and its variables.
    parser.ClearFun();
    parser.ClearConst();
    // The dot lets "math.floor" be read as one name.
    parser.DefineNameChars("0123456789_.abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
    parser.DefineFun("math.floor", floorOf);
    parser.DefineFun("math.ceil", ceilOf);
    for (const Variable& variable : params) parser.DefineConst(variable.name, variable.value);
    parser.SetExpr(str);
    return parser.Eval();
  } catch (const mu::Parser::exception_type& fault) {
    throw Error("formula \"" + str + "\": " + fault.GetMsg());
  }
}

}  // namespace kx::common_fun
