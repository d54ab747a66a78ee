/*
 * Tests the parser that turns the text form of message definitions into templates, which are
 * sample values: 0 for a number, an empty text, false, or "ALL" for anything. `read` parses a
 * single text, and `jsonOf` makes the template of one form comparable as JSON. Invalid definitions
 * must throw an error that quotes the place.
 */
#include "network/msgtemplate.hpp"

#include "base/error.hpp"
#include "base/json.hpp"
#include "network/gmmsgdef.hpp"
#include "network/msgdefine.hpp"

#include <gtest/gtest.h>

namespace kx::msgtemplate {
namespace {

Templates read(std::string_view text) { return parse(std::span(&text, 1)); }

// The form can refer to the record `A` and the type `Id`, which must be defined before the message
// that uses them.
std::string jsonOf(const std::string& form) {
  return json::write(read("A = {a, b: text, c: [boolean]}\nId = number\nM " + form).at("M"));
}

TEST(MsgTemplate, ParsesEveryType) {
  EXPECT_EQ(jsonOf("text"), R"("")");
  EXPECT_EQ(jsonOf("{}"), "{}");
  EXPECT_EQ(jsonOf("{x, y: boolean, z: any}"), R"({"x":0,"y":false,"z":"ALL"})");
  EXPECT_EQ(jsonOf("[[number]]"), "[[0]]");
  EXPECT_EQ(jsonOf("{x: Id, y: [Id]}"), R"({"x":0,"y":[0]})");
  // An entry in brackets among the fields stands for a list element, and gets the key 1 with the
  // element's template.
  EXPECT_EQ(jsonOf("{\n  x,  // why\n  [text]\n}"), R"({"1":"","x":0})");
  EXPECT_EQ(jsonOf("A + {d}"), R"({"a":0,"b":"","c":[false],"d":0})");
  EXPECT_EQ(jsonOf("[A(c, a) + {d: A(b)}]"), R"([{"c":[false],"a":0,"d":{"b":""}}])");
}

TEST(MsgTemplate, KeepsMessagesWithoutPayload) {
  // A bare name has no payload, while "{}" stands for an empty record. The quoted empty name is a
  // message, too.
  const Templates templates = read("// first\nGo\n\nStop  // at once\n\"\" {}\n");
  EXPECT_EQ(templates.size(), 3u);
  EXPECT_TRUE(templates.at("Stop").isAbsent());
  EXPECT_TRUE(templates.at("").record());
}

TEST(MsgTemplate, RejectsInvalidDefinitions) {
  const std::pair<const char*, const char*> cases[] = {
      {"M {a, a}", "template of M: duplicate name \"a\" before \"}\""},
      {"M {a b}", "expected \",\" before \"b}\""},
      {"M {a,}", "expected a name before \"}\""},
      {"M {a", "expected \",\" at the end of the line"},
      {"M {a: numbre}", "undefined type or record \"numbre\""},
      {"M B\nB = {b}", "undefined type or record \"B\""},
      {"M {a} {b}", "expected the end of the line before \"{b}\""},
      {"M {a}\nM {a}", "duplicate message"},
      {"B = {b}\nM B + {b}", "duplicate name \"b\""},
      {"B = {b}\nM B(c)", "the record has no field \"c\""},
      {"M {a} + text", "only records can be added"},
      {"M [number", "expected \"]\""},
  };
  // The whole loop body is a try block, so each case is caught by itself and the loop goes on.
  for (const auto& [text, problem] : cases) try {
      read(text);
      ADD_FAILURE() << text;
    } catch (const Error& error) {
      EXPECT_NE(std::string(error.what()).find(problem), std::string::npos) << error.what();
    }
}

TEST(MsgTemplate, ReadsTheCatalogues) {
  EXPECT_NO_THROW(msgdefine::templates());
  EXPECT_NO_THROW(gmmsgdef::templates());
}

}  // namespace
}  // namespace kx::msgtemplate
