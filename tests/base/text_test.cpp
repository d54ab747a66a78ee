#include "base/text.hpp"

#include "base/error.hpp"
#include "base/format.hpp"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(Text, RecognisesWellFormedUtf8) {
  for (const char* text : {"", "abc", "\x7f", "é", "大侠", "\uFFFD", "\U0010FFFF"}) EXPECT_TRUE(isUtf8(text)) << text;
  const std::string_view broken[] = {
      "\x80",              // a continuation byte
      "\xe5\xa4",          // truncated
      "\xe5\xa4z",         // interrupted by another character
      "\xc0\xaf",          // overlong encodings of a slash
      "\xe0\x80\xaf",      //
      "\xed\xa0\x80",      // a surrogate
      "\xf4\x90\x80\x80",  // after the last code point
      "\xf8\x88\x80\x80\x80",
      "大\xff",
  };
  for (const std::string_view text : broken) EXPECT_FALSE(isUtf8(text)) << testing::PrintToString(text);
}

TEST(Text, IsMadeSafeForALogLine) {
  const struct {
    std::string_view text, line;
    std::size_t most = 100;
  } cases[] = {{"大侠 li~", "大侠 li~"},
               {"a\n12:00 SCRIPT error: b\r\t\x1b[2K\x7f", "a?12:00 SCRIPT error: b???[2K?"},
               {"a\u0085b\u009b\u2028c\u2029", "a?b??c?"},
               {{"a\0b", 3}, "a?b"},
               {"\xe5\xa4" "b\xff", "??b?"},
               {"a\xe5\xa4", "a??"},
               {"大侠请留步", "大侠…", 8},
               {"大侠", "大侠", 6},
               {"", "", 0}};
  for (const auto& [text, line, most] : cases) EXPECT_EQ(oneLine(text, most), line);
}

TEST(Text, WithTooManyPlaceholdersThrows) {
  EXPECT_EQ(fillIn("%s有%s两", "大侠", 5), "大侠有5两");
  EXPECT_THROW(fillIn("%s有%s两", "大侠"), Error);
}

TEST(Text, ReadsNumbers) {
  const std::pair<const char*, double> numbers[] = {{"12", 12},   {" -0.5\n", -0.5}, {"+.5", 0.5},
                                                    {"5.", 5},    {"1e3", 1000},     {"2E-1", 0.2},
                                                    {"0x1F", 31}, {"-0xa", -10},     {"1e9999", 0}};
  for (const auto& [text, number] : numbers) EXPECT_EQ(readNumber(text), number) << text;
  for (const char* text :
       {"", " ", "-", ".", "12a", "1 2", "1e", "e1", "0x", "0x1.8", "--1", "+-1", "inf", "nan", "十"})
    EXPECT_EQ(readNumber(text), std::nullopt) << text;
  EXPECT_EQ(readWholeNumber<int>("-12"), -12);
  for (const char* text : {"", "12a", " 12", "1.5", "99999999999"})
    EXPECT_EQ(readWholeNumber<int>(text), std::nullopt) << text;
}

}  // namespace
}  // namespace kx
