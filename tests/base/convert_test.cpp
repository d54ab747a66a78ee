/*
 * Checks the conversion between described structs and Values, mostly by way of JSON, and the JSON
 * parser and writer themselves. fromValue() fills a struct from a Value and throws an Error whose
 * text names the place of the problem; toValue() goes the other way.
 */
#include "base/convert.hpp"

#include "base/json.hpp"

#include <gtest/gtest.h>

namespace kx {
namespace {

enum class Colour { Red = 1, Blue = 2 };
KX_DESCRIBE_CODES(Colour, Red, Blue)

struct Part {
  int id = 0;
  double weight = 5;
};
BOOST_DESCRIBE_STRUCT(Part, (), (id, weight))

struct Sample {
  std::string name;
  Colour colour = Colour::Red;
  std::optional<int> count;
  std::optional<bool> isSold;
  std::vector<Part> parts;
  std::map<int, std::string> names;
};
BOOST_DESCRIBE_STRUCT(Sample, (), (name, colour, count, isSold, parts, names))

TEST(Convert, RoundTripsStructs) {
  // The first part has no weight and keeps the default 5. A code can be read by its name but is
  // written as a number, here Blue as 2, and empty optionals are left out.
  const Value read =
      json::parse(R"({"name":"x","colour":"Blue","parts":[{"id":3},{"id":4,"weight":2}],"names":{"7":"y"}})");
  const auto sample = fromValue<Sample>(read);
  EXPECT_EQ(sample.colour, Colour::Blue);
  EXPECT_EQ(sample.parts.at(0).weight, 5);
  EXPECT_EQ(sample.names.at(7), "y");
  EXPECT_EQ(json::write(toValue(sample)),
            R"({"name":"x","colour":2,"parts":[{"id":3,"weight":5},{"id":4,"weight":2}],"names":{"7":"y"}})");
  EXPECT_EQ(json::write(toValue(fromValue<Sample>(toValue(sample)))), json::write(toValue(sample)));
}

TEST(Convert, SaysWhichFieldIsWrongAndWhy) {
  // The path before the colon counts list elements from one, so parts[2] is the second part.
  // 2147483648 and -2147483649 lie just outside the range of a 32-bit int.
  const struct {
    const char* json;
    const char* problem;
  } cases[] = {
      {R"({"nam":"x"})", ": unknown field \"nam\""},
      {R"({"name":5})", "name: expected a text, not number"},
      {R"({"colour":"Green"})", "colour: unknown code Green"},
      {R"({"colour":3})", "colour: unknown code 3"},
      {R"({"parts":[{"id":1},{"id":1.5}]})", "parts[2].id: expected a whole number, not 1.5"},
      {R"({"parts":[{"id":2147483648}]})", "parts[1].id: 2147483648 is out of range"},
      {R"({"count":-2147483649})", "count: -2147483649 is out of range"},
      {R"({"isSold":1})", "isSold: expected true or false, not number"},
      {R"({"parts":{"2":{}}})", "parts: expected a list without gaps"},
      {R"({"names":{"7":5}})", "names[7]: expected a text, not number"},
  };
  for (const auto& [json, problem] : cases) {
    try {
      fromValue<Sample>(json::parse(json));
      ADD_FAILURE() << json;
    } catch (const Error& error) {
      EXPECT_STREQ(error.what(), problem);
    }
  }
}

TEST(Json, KeepsNumbersExactly) {
  // 2^53 + 2 is 9007199254740994, so a writer that kept fewer than sixteen digits would change it.
  for (const double number : {-7.0, 2.5, 0x1p53 + 2, 1e300}) EXPECT_EQ(json::parse(json::write(number)), Value(number));
}

TEST(Json, RejectsInvalidJson) {
  for (const char* text : {"", "{", R"({"a":1)", R"({"a":1} x)", "[1,]"})
    EXPECT_THROW(json::parse(text), Error) << text;
}

}  // namespace
}  // namespace kx
