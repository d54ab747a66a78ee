#include "settings/formula.hpp"

#include "base/convert.hpp"
#include "base/text.hpp"

#include <boost/json/value.hpp>
#include <fast_float/fast_float.h>
#include <muParser.h>

#include <cmath>
#include <cstring>
#include <set>
#include <string>

namespace kx::settings {

static double floorOf(double value) { return std::floor(value); }
static double ceilOf(double value) { return std::ceil(value); }
static double same(double value) { return value; }
static double negative(double value) { return -value; }

static int readValue(const char* text, int* place, double* value) {
  if (*text != '.' && (*text < '0' || *text > '9')) return 0;
  const auto [end, fault] = fast_float::from_chars(text, text + std::strlen(text), *value);
  *place += static_cast<int>(end - text);
  return fault == std::errc() && std::isfinite(*value);
}

/// Arithmetic with two functions. The library's own parser brings thirty, which take longer than most formulas.
class Parser : public mu::ParserBase {
 public:
  explicit Parser(const std::string& formula) {
    AddValIdent(readValue);
    InitCharSets();
    InitFun();
    InitOprt();
    SetExpr(formula);
  }

 private:
  void InitCharSets() override {
    DefineNameChars("0123456789_.abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
    DefineOprtChars("+-*/");
    DefineInfixOprtChars("+-");
  }
  void InitFun() override {
    DefineFun("math.floor", floorOf);
    DefineFun("math.ceil", ceilOf);
  }
  void InitConst() override {}
  void InitOprt() override {
    DefineInfixOprt("-", negative);
    DefineInfixOprt("+", same);
  }
};

/// Hands on a formula, ready to be computed as often as is wanted.
static void parse(const std::string& formula, const std::function<void(Parser& parser)>& compute) {
  try {
    Parser parser(formula);
    compute(parser);
  } catch (const mu::ParserError& fault) {
    throw Error("formula \"" + formula + "\": " + fault.GetMsg());
  }
}

static double valueOf(const Parser& parser) {
  int results = 0;
  const double value = *parser.Eval(results);
  if (results != 1) throw mu::ParserError("a comma stands in it");
  return value;
}

double getFormulaVal(const std::string& str, std::initializer_list<Variable> params) {
  if (str.empty()) return 0;
  if (const auto number = readNumber(str)) return *number;
  double value = 0;
  parse(str, [&](Parser& parser) {
    for (const Variable& variable : params) parser.DefineConst(variable.name, variable.value);
    value = valueOf(parser);
  });
  return value;
}

void Formula::check() const {
  if (text.empty() || readNumber(text)) return;
  constexpr std::size_t kMostKnown = 512;
  thread_local std::set<std::string> sound;  // those of the rows before: neighbours share many
  if (sound.contains(text)) return;
  const auto tryAllLevels = [](Parser& parser) {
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
  if (sound.size() == kMostKnown) sound.clear();
  sound.insert(text);
}

ByLevel ByLevel::from(const Json& json) { return json.is_number() ? json.to_number<double>() : 0; }

Formula Formula::fromValue(const Value& value) {
  if (value.number() == nullptr && value.text() == nullptr) convert::wrongType("a formula or a number", value);
  return {textOf(value)};
}

}  // namespace kx::settings
