#include "settings/formula.hpp"

#include "base/convert.hpp"
#include "base/text.hpp"

#include <muParser.h>

#include <cmath>

namespace kx::settings {

static double floorOf(double value) { return std::floor(value); }
static double ceilOf(double value) { return std::ceil(value); }

double getFormulaVal(const std::string& str, std::initializer_list<Variable> params) {
  if (str.empty()) return 0;
  if (const auto number = readNumber(str)) return *number;
  try {
    mu::Parser parser;
    parser.ClearFun();
    parser.ClearConst();
    parser.DefineNameChars("0123456789_.abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
    parser.DefineFun("math.floor", floorOf);
    parser.DefineFun("math.ceil", ceilOf);
    for (const Variable& variable : params) parser.DefineConst(variable.name, variable.value);
    parser.SetExpr(str);
    int results = 0;
    const double value = *parser.Eval(results);
    if (results != 1) throw Error("formula \"" + str + "\": a comma stands in it");
    return value;
  } catch (const mu::Parser::exception_type& fault) {
    throw Error("formula \"" + str + "\": " + fault.GetMsg());
  }
}

void Formula::check() const {
  try {
    getFormulaVal(text, {{"lv", 1}});
  } catch (const Error& error) {
    convert::wrongValue(error.what());
  }
}

Formula Formula::fromValue(const Value& value) {
  if (value.number() == nullptr && value.text() == nullptr) convert::wrongType("a formula or a number", value);
  return {textOf(value)};
}

}  // namespace kx::settings
