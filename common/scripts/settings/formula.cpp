#include "settings/formula.hpp"

#include "base/convert.hpp"
#include "base/text.hpp"

#include <boost/json/value.hpp>
#include <muParser.h>

#include <cmath>

namespace kx::settings {

static double floorOf(double value) { return std::floor(value); }
static double ceilOf(double value) { return std::ceil(value); }

/// Hands on a formula, ready to be computed as often as is wanted.
static void parse(const std::string& formula, const std::function<void(mu::Parser& parser)>& compute) {
  try {
    mu::Parser parser;
    parser.ClearFun();
    parser.ClearConst();
    parser.DefineNameChars("0123456789_.abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
    parser.DefineFun("math.floor", floorOf);
    parser.DefineFun("math.ceil", ceilOf);
    parser.SetExpr(formula);
    compute(parser);
  } catch (const mu::ParserError& fault) {
    throw Error("formula \"" + formula + "\": " + fault.GetMsg());
  }
}

static double valueOf(const mu::Parser& parser) {
  int results = 0;
  const double value = *parser.Eval(results);
  if (results != 1) throw mu::ParserError("a comma stands in it");
  return value;
}

double getFormulaVal(const std::string& str, std::initializer_list<Variable> params) {
  if (str.empty()) return 0;
  if (const auto number = readNumber(str)) return *number;
  double value = 0;
  parse(str, [&](mu::Parser& parser) {
    for (const Variable& variable : params) parser.DefineConst(variable.name, variable.value);
    value = valueOf(parser);
  });
  return value;
}

void Formula::check() const {
  if (text.empty() || readNumber(text)) return;
  const auto tryAllLevels = [](mu::Parser& parser) {
    double lv = 0;
    parser.DefineVar("lv", &lv);
    for (; lv <= kHighestLv; ++lv)
      if (!std::isfinite(valueOf(parser))) throw mu::ParserError("it has no value at level " + numberText(lv));
  };
  try {
    parse(text, tryAllLevels);
  } catch (const Error& error) {
    convert::wrongValue(error.what());
  }
}

ByLevel ByLevel::from(const Json& json) { return json.is_number() ? json.to_number<double>() : 0; }

Formula Formula::fromValue(const Value& value) {
  if (value.number() == nullptr && value.text() == nullptr) convert::wrongType("a formula or a number", value);
  return {textOf(value)};
}

}  // namespace kx::settings
