#include "common_fun/text.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using Texts = std::vector<std::string>;

TEST(Text, IsSplitIntoCharacters) {
  EXPECT_EQ(splitString("a大侠!"), (Texts{"a", "大", "侠", "!"}));
  EXPECT_EQ(splitString("a\xe5\xa4"), (Texts{"a", "\xe5\xa4"}));
  EXPECT_EQ(getStringLength("a\xe5\xa4"), 2u);
  EXPECT_EQ(vertString("大侠a"), "大\n侠\na\n");
}

TEST(Text, IsSplitAtSeparators) {
  const struct {
    const char* text;
    const char* separator;
    Texts stretches;
  } cases[] = {
      {"a,,b", ",", {"a", "", "b"}},
      {",a,", ",", {"", "a", ""}},
      {"a", ",", {"a"}},
      {"", ",", {""}},
      {"a1b22c", "%d+", {"a", "b", "c"}},
      {"a||b", "||", {"a", "b"}},
      {"a, b,,c", "[, ]*", {"a", "b", "c"}},
  };
  for (const auto& [text, separator, stretches] : cases) EXPECT_EQ(subString(text, separator), stretches) << text;
}

TEST(Text, LosesWhatGbkCannotHold) {
  const test::TestLayer layer;
  const std::pair<std::string, std::string> cases[] = {
      {"大侠，你好！（ab）", "大侠，你好！（ab）"},
      {"a\uFFFDb\uFFFD", "a*b*"},
      {"😀笑\U000E0041", "*笑*"},
      {"\u07ff", "*"},
      {"大\xe5\xa4", "大*"},
      {"\xe5zz", "*zz"},
      {"\x80z", "\x80z"},
  };
  for (const auto& [text, kept] : cases) EXPECT_EQ(cheakString(text), kept) << text;
}

}  // namespace
}  // namespace kx::common_fun
