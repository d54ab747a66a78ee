/*
 * Evaluates arithmetic formulas with muParser. Plain numbers skip the parser; other texts go
 * through `parse`, which builds a parser for one formula, and `valueOf`, which takes its single
 * result. `Formula::check` tries a formula with `lv` at each level, while `getFormulaVal` computes
 * it once with the caller's variables. A fault in the formula becomes an error that quotes its
 * text.
 */
#include "settings/formula.hpp"

#include "base/convert.hpp"
#include "base/text.hpp"

#include <boost/json/value.hpp>
#include <fast_float/fast_float.h>
#include <muParser.h>

#include <cmath>
#include <cstring>
#include <numbers>
#include <set>
#include <span>
#include <string>

namespace kx::settings {

struct Function {
  std::string_view name;
  double (*of)(double value);
};
constexpr Function kFunctions[] = {{"math.abs", [](double value) { return std::abs(value); }},
                                   {"math.acos", [](double value) { return std::acos(value); }},
                                   {"math.asin", [](double value) { return std::asin(value); }},
                                   {"math.atan", [](double value) { return std::atan(value); }},
                                   {"math.ceil", [](double value) { return std::ceil(value); }},
                                   {"math.cos", [](double value) { return std::cos(value); }},
                                   {"math.cosh", [](double value) { return std::cosh(value); }},
                                   {"math.deg", [](double value) { return value * 180 / std::numbers::pi; }},
                                   {"math.exp", [](double value) { return std::exp(value); }},
                                   {"math.floor", [](double value) { return std::floor(value); }},
                                   {"math.log", [](double value) { return std::log(value); }},
                                   {"math.log10", [](double value) { return std::log10(value); }},
                                   {"math.rad", [](double value) { return value * std::numbers::pi / 180; }},
                                   {"math.sin", [](double value) { return std::sin(value); }},
                                   {"math.sinh", [](double value) { return std::sinh(value); }},
                                   {"math.sqrt", [](double value) { return std::sqrt(value); }},
                                   {"math.tan", [](double value) { return std::tan(value); }},
                                   {"math.tanh", [](double value) { return std::tanh(value); }}};

struct FunctionOfTwo {
  std::string_view name;
  double (*of)(double a, double b);
};
constexpr FunctionOfTwo kFunctionsOfTwo[] = {{"math.atan2", [](double y, double x) { return std::atan2(y, x); }},
                                             {"math.fmod", [](double a, double b) { return std::fmod(a, b); }},
                                             {"math.pow", [](double a, double b) { return std::pow(a, b); }}};

struct FunctionOfAny {
  std::string_view name;
  double (*of)(const double* values, int count);
};
constexpr FunctionOfAny kFunctionsOfAny[] = {
    {"math.max", [](const double* values, int count) { return std::ranges::max(std::span(values, count)); }},
    {"math.min", [](const double* values, int count) { return std::ranges::min(std::span(values, count)); }}};

static double same(double value) { return value; }
static double negative(double value) { return -value; }

// muParser calls this where a value may stand. It returns 1 and moves `place` past the number, or
// returns 0. For 2.5*lv it takes three characters and gives 2.5.
static int readValue(const char* text, int* place, double* value) {
  // A sign is left to the operators, and words such as inf and nan, which from_chars would take,
  // are refused.
  if (*text != '.' && (*text < '0' || *text > '9')) return 0;
  const auto [end, fault] = fast_float::from_chars(text, text + std::strlen(text), *value);
  *place += static_cast<int>(end - text);
  return fault == std::errc() && std::isfinite(*value);
}

/// Defines only the functions that occur in the formula: defining all takes longer than evaluating most formulas.
class Parser : public mu::ParserBase {
 public:
  explicit Parser(const std::string& formula) {
    AddValIdent(readValue);
    // The character sets must come before the definitions, whose names contain a dot and are
    // checked against them. muParser reads the formula only when it is evaluated, so variables can
    // still be defined after construction.
    InitCharSets();
    InitOprt();
    define(formula, kFunctions);
    define(formula, kFunctionsOfTwo);
    define(formula, kFunctionsOfAny);
    if (formula.find("math.pi") != formula.npos) DefineConst("math.pi", std::numbers::pi);
    SetExpr(formula);
  }

 private:
  void InitCharSets() override {
    DefineNameChars("0123456789_.abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
    DefineOprtChars("+-*/");
    DefineInfixOprtChars("+-");
  }
  void define(const std::string& formula, const auto& functions) {
    // A plain search may define too much, as math.atan is also found in math.atan2, but never too
    // little.
    for (const auto& [name, of] : functions)
      if (formula.find(name) != formula.npos) DefineFun(std::string(name), of);
  }
  void InitFun() override {}
  void InitConst() override {}
  void InitOprt() override {
    // ParserBase itself knows no sign in front of a value, so -lv and +2 need these.
    DefineInfixOprt("-", negative);
    DefineInfixOprt("+", same);
  }
};

/// Parses a formula and passes the parser to `compute`. Parser errors become an `Error`.
static void parse(const std::string& formula, const std::function<void(Parser& parser)>& compute) {
  try {
    // Errors thrown by `compute` are caught here too, which is how those of `valueOf` get the
    // formula's text.
    Parser parser(formula);
    compute(parser);
  } catch (const mu::ParserError& fault) {
    throw Error("formula \"" + formula + "\": " + fault.GetMsg());
  }
}

static double valueOf(const Parser& parser) {
  int results = 0;
  // A formula such as 1,2 has two results, one per part between commas.
  const double value = *parser.Eval(results);
  if (results != 1) throw mu::ParserError("unexpected comma");
  return value;
}

double getFormulaVal(const std::string& str, std::initializer_list<Variable> params) {
  if (str.empty()) return 0;
  if (const auto number = readNumber(str)) return *number;
  double value = 0;
  parse(str, [&](Parser& parser) {
    // A variable that the formula uses but `params` lacks is an error. Unlike in `check`, the
    // result may be infinite.
    for (const Variable& variable : params) parser.DefineConst(variable.name, variable.value);
    value = valueOf(parser);
  });
  return value;
}

void Formula::check() const {
  if (text.empty() || readNumber(text)) return;
  constexpr std::size_t kMaxCached = 512;
  thread_local std::set<std::string> sound;  // valid formulas of previous rows, which neighbours often share
  if (sound.contains(text)) return;
  const auto tryAllLevels = [](Parser& parser) {
    double lv = 0;
    // The parser keeps the address of `lv`, so the loop changes the variable without parsing
    // again. Level 0 is included: 100/lv fails there, as its value is infinite.
    parser.DefineVar("lv", &lv);
    for (; lv <= kHighestLv; ++lv)
      if (!std::isfinite(valueOf(parser))) throw mu::ParserError("no finite value at level " + numberText(lv));
  };
  try {
    parse(text, tryAllLevels);
  } catch (const Error& error) {
    convert::wrongValue(error.what());
  }
  // Emptying the whole set keeps it small; a formula that is forgotten is just tried again.
  if (sound.size() == kMaxCached) sound.clear();
  sound.insert(text);
}

ByLevel ByLevel::from(const Json& json) { return json.is_number() ? json.to_number<double>() : 0; }

Formula Formula::fromValue(const Value& value) {
  // A number is kept as its text, which `check` and `getFormulaVal` then read without a parser.
  if (value.number() == nullptr && value.text() == nullptr) convert::wrongType("a formula or a number", value);
  return {textOf(value)};
}

}  // namespace kx::settings
