#include "network/msgtemplate.hpp"

#include "base/error.hpp"
#include "base/json.hpp"
#include "network/gmmsgdef.hpp"
#include "network/msgdefine.hpp"

#include <gtest/gtest.h>

namespace kx::msgtemplate {
namespace {

Templates read(std::string_view text) { return parse(std::span(&text, 1)); }

std::string jsonOf(const std::string& form) {
  return json::write(read("A = {a, b: text, c: [boolean]}\nId = number\nM " + form).at("M"));
}

TEST(MsgTemplate, ReadsEveryForm) {
  EXPECT_EQ(jsonOf("text"), R"("")");
  EXPECT_EQ(jsonOf("{}"), "{}");
  EXPECT_EQ(jsonOf("{x, y: boolean, z: any}"), R"({"x":0,"y":false,"z":"ALL"})");
  EXPECT_EQ(jsonOf("[[number]]"), "[[0]]");
  EXPECT_EQ(jsonOf("{x: Id, y: [Id]}"), R"({"x":0,"y":[0]})");
  EXPECT_EQ(jsonOf("{\n  x,  // why\n  [text]\n}"), R"({"1":"","x":0})");
  EXPECT_EQ(jsonOf("A + {d}"), R"({"a":0,"b":"","c":[false],"d":0})");
  EXPECT_EQ(jsonOf("[A(c, a) + {d: A(b)}]"), R"([{"c":[false],"a":0,"d":{"b":""}}])");
}

TEST(MsgTemplate, KeepsMessagesWithoutPayload) {
  const Templates templates = read("// first\nGo\n\nStop  // at once\n\"\" {}\n");
  EXPECT_EQ(templates.size(), 3u);
  EXPECT_TRUE(templates.at("Stop").isAbsent());
  EXPECT_TRUE(templates.at("").record());
}

TEST(MsgTemplate, RefusesWhatIsNotExact) {
  const std::pair<const char*, const char*> cases[] = {
      {"M {a, a}", "template of M: \"a\" stands here twice"},
      {"M {a b}", "\",\" should stand here: b}"},
      {"M {a,}", "a name should stand here: }"},
      {"M {a", "\",\" should stand here"},
      {"M {a: numbre}", "no type or record \"numbre\""},
      {"M B\nB = {b}", "no type or record \"B\" before this"},
      {"M {a} {b}", "the definition should end here: {b}"},
      {"M {a}\nM {a}", "the message is defined twice"},
      {"B = {b}\nM B + {b}", "\"b\" stands here twice"},
      {"B = {b}\nM B(c)", "the record has no field \"c\""},
      {"M {a} + text", "only records have fields to add"},
      {"M [number", "\"]\" should stand here"},
  };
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
