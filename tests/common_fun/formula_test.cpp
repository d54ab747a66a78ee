/*
 * Checks the evaluator for formulas given as text, with variables passed by name, and its refusal
 * of anything outside a small set of functions.
 */
#include "common_fun/formula.hpp"

#include "base/error.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::common_fun {

TEST(Formula, EvaluatesInTheOrderWritten) {
  // Division keeps its fraction: 506/100000 and 4821/10000 lift the fifth result from 67 to 72. An
  // empty text evaluates to 0.
  const struct {
    const char* text;
    double lv, value;
  } cases[] = {
      {"", 3, 0},
      {"-120", 3, -120},
      {"math.ceil(math.floor((3121/1000*lv+2543/100)/3))", 3, 11},
      {"math.ceil(math.floor((3121/1000*lv+2543/100)/3))", 1, 9},
      {"math.floor(506/100000*lv*lv+4821/10000*lv+67)", 10, 72},
      {"-lv*2+-3-4", 5, -17},
      {"math.ceil(lv/2)*10+math.floor(lv/2)", 5, 32},
      {"math.max(lv,3,7)-math.min(lv,4)+math.abs(-lv)", 5, 8},
      {"math.floor(math.sqrt(lv)+math.pow(lv,2)+math.log10(100)+math.fmod(lv,5)+math.pi)", 9, 93},
  };
  for (const auto& [text, lv, value] : cases) EXPECT_EQ(getFormulaVal(text, {{"lv", lv}}), value) << text;
  // With another order of operations, rounding errors would change some of these.
  for (double lv = 1; lv <= 200; ++lv)
    EXPECT_EQ(getFormulaVal("math.floor(lv*3/7+lv*0.1)", {{"lv", lv}}), std::floor(lv * 3 / 7 + lv * 0.1)) << lv;
}

TEST(Formula, RejectsUnknownNamesAndBadSyntax) {
  // Known functions need the `math.` prefix and the right number of arguments; assignments,
  // strings and `math.random` are refused too.
  for (const char* text :
       {"lv", "math.random()", "_pi", "os.exit()", "1+", "(1", "x=1", "\"a\"", "1,2", "math.floor(1,2)"})
    EXPECT_THROW(getFormulaVal(text, {}), Error) << text;
}

}  // namespace kx::common_fun
