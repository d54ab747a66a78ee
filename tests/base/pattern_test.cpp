#include "base/pattern.hpp"

#include "base/error.hpp"

#include <boost/regex.hpp>
#include <gtest/gtest.h>

#include <random>

namespace kx {
namespace {

TEST(Pattern, FindsTheLeftmostMatch) {
  const struct {
    const char* pattern;
    const char* text;
    const char* match;  // null if there must be none
  } cases[] = {
      {"a.c", "xabcx", "abc"},
      {"%d+", "ab123c4", "123"},
      {"%D+", "12ab3", "ab"},
      {"[^%s,]+", " ,\tab,c", "ab"},
      {"[a-c%-]+", "xa-cd", "a-c"},
      {"[]x]+", "a]x]b", "]x]"},
      {"<.->", "<a><b>", "<a>"},
      {"<.*>", "<a><b>", "<a><b>"},
      {"colou?r", "my color", "color"},
      {"%b()", "f(a(b)c)d)", "(a(b)c)"},
      {"%b()x", "(a)((b)x", "(b)x"},
      {"%b''", "a'b'c'", "'b'"},
      {"^ab", "abab", "ab"},
      {"^b", "ab", nullptr},
      {"b$", "bab", "b"},
      {"^$", "", ""},
      {"a$b", "a$b", "a$b"},
      {"(%a)(%d)", "-a1", "a1"},
      {"50%%", "150%", "50%"},
      {"*", "a*", "*"},
      {"[\xE4-\xE9]", "a\xE5\x88\x80", "\xE5"},
  };
  for (const auto& [pattern, text, wanted] : cases) {
    std::optional<std::string> found;
    if (const auto match = Pattern(pattern).find(text))
      found = std::string(text).substr(match->begin, match->end - match->begin);
    EXPECT_EQ(found, wanted ? std::optional<std::string>(wanted) : std::nullopt) << pattern;
  }
  EXPECT_EQ(Pattern("b+").find("abab", 2)->begin, 3u);
  EXPECT_EQ(Pattern("ab").find("abab", 1)->begin, 2u);
  EXPECT_FALSE(Pattern("").find("ab", 3));
}

TEST(Pattern, RejectsInvalidPatterns) {
  for (const char* source : {"a%", "[a", "[", "[]", "[^", "[a-", "[%", "(a", "a)", "%b", "%b(", "%1", "%q"})
    EXPECT_THROW(Pattern{source}, Error) << source;
}

TEST(Pattern, HasNoExponentialRunTime) {
  const std::string same(200'000, 'a');
  EXPECT_FALSE(Pattern("a*a*a*a*a-a-a-a-a+a+b").find(same));
  EXPECT_EQ(Pattern("a.?a").findAll(same).size(), 66'667u);
  EXPECT_FALSE(Pattern("%b()").find(std::string(200'000, '(')));
}

/// Compares random patterns with equivalent regular expressions.
TEST(Pattern, AgreesWithRegularExpressions) {
  constexpr const char* kBytes[] = {"a", "b", ".", "[ab]", "[^a]"};
  constexpr const char* kRepeats[][2] = {{"", ""}, {"*", "*"}, {"+", "+"}, {"-", "*?"}, {"?", "?"}};
  std::mt19937 random(1);
  for (int round = 0; round < 5000; ++round) {
    std::string pattern, expression, text;
    for (auto left = random() % 6; left != 0; --left) {
      const char* bytes = kBytes[random() % std::size(kBytes)];
      const auto& repeat = kRepeats[random() % std::size(kRepeats)];
      pattern.append(bytes).append(repeat[0]);
      expression.append(bytes).append(repeat[1]);
    }
    if (random() % 4 == 0) pattern += '$', expression += '$';
    for (auto left = random() % 12; left != 0; --left) text += "abc"[random() % 3];

    boost::smatch wanted;
    const bool isFound = boost::regex_search(text, wanted, boost::regex(expression));
    const auto match = Pattern(pattern).find(text);
    ASSERT_EQ(match.has_value(), isFound) << pattern << " in " << text;
    if (!match) continue;
    EXPECT_EQ(match->begin, static_cast<std::size_t>(wanted.position())) << pattern << " in " << text;
    EXPECT_EQ(match->end - match->begin, static_cast<std::size_t>(wanted.length())) << pattern << " in " << text;
  }
}

TEST(Pattern, AcceptsAnyBytes) {
  constexpr std::string_view kBytes = "ab%%%[[]]()^$.*+-?bdws\xE5\x00\xFF";
  std::mt19937 random(2);
  const auto bytes = [&](std::size_t size) {
    std::string made(size, 0);
    for (char& c : made) c = kBytes[random() % kBytes.size()];
    return made;
  };
  int valid = 0;
  for (int round = 0; round < 50'000; ++round) {
    const std::string source = bytes(random() % 10);
    const std::string text = bytes(random() % 20);
    try {
      std::size_t end = 0;
      for (const auto& match : Pattern(source).findAll(text)) {
        ASSERT_TRUE(end <= match.begin && match.begin <= match.end && match.end <= text.size()) << source;
        end = match.end;
      }
      ++valid;
    } catch (const Error&) {
      continue;
    }
  }
  EXPECT_GT(valid, 5000);
}

}  // namespace
}  // namespace kx
