/*
 * Checks the splitting of UTF-8 text into characters and stretches, and the masking of characters
 * that GBK doesn't hold. Short examples cover broken input, and the last test compares the mask
 * with iconv's GBK table, character by character.
 */
#include "common_fun/text.hpp"

#include <boost/locale/encoding_utf.hpp>
#include <gtest/gtest.h>
#include <iconv.h>

#include <set>

namespace kx::common_fun {
namespace {

using Texts = std::vector<std::string>;

TEST(Text, IsSplitIntoCharacters) {
  EXPECT_EQ(splitString("a大侠!"), (Texts{"a", "大", "侠", "!"}));
  // The last character lacks its third byte. The two remaining bytes stay together as one piece,
  // so the length is 2.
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
  // Separators may be plain text or Lua patterns. Neighbouring plain ones leave an empty stretch
  // between them, whereas a repeating pattern takes the whole run as one separator.
  for (const auto& [text, separator, stretches] : cases) EXPECT_EQ(subString(text, separator), stretches) << text;
}

TEST(Text, MasksCharactersOutsideGbk) {
  const std::pair<std::string, std::string> cases[] = {
      {"大侠，你好！（ab）", "大侠，你好！（ab）"},
      {"a\uFFFDb\uFFFD", "a*b*"},
      {"😀笑\U000E0041", "*笑*"},
      {"\u07ff", "*"},
      {"大\xe5\xa4", "大*"},
      {"\xe5zz", "*zz"},
      {"\x80z", "\x80z"},
  };
  // A masked character becomes one star however many bytes it has. After a broken start such as
  // \xe5 the letters that follow are kept, and a stray \x80 passes unchanged.
  for (const auto& [text, kept] : cases) EXPECT_EQ(cheakString(text), kept) << text;
}

/// Compares with the C library's table, which phones may not have.
TEST(Text, KeepsEveryCharacterOfGbk) {
  const iconv_t toUtf8 = iconv_open("UTF-8", "GBK");
  std::set<std::string> held;
  for (int high = 0x80; high <= 0xff; ++high)
    for (int low = 0; low <= 0xff; ++low) {
      char gbk[] = {static_cast<char>(high), static_cast<char>(low)}, utf8[8];
      char *from = gbk, *to = utf8;
      // 0x80 is tried as a single byte, and other leading bytes with a second one. The set absorbs
      // the repeats this causes.
      std::size_t left = high == 0x80 ? 1 : 2, room = sizeof utf8;
      if (iconv(toUtf8, &from, &left, &to, &room) == 0) held.emplace(utf8, to);
    }
  iconv_close(toUtf8);

  // Makes sure that iconv really delivered the table before it is used as the measure.
  EXPECT_GT(held.size(), 20000u);
  for (char32_t character = 0x80; character < 0x20000; ++character) {
    const std::string text = boost::locale::conv::utf_to_utf<char>(&character, &character + 1);
    // Surrogates aren't valid characters, so utf_to_utf drops them and the text is empty. An empty
    // text must come back empty, not as a star.
    const bool isSurrogate = text.empty();
    EXPECT_EQ(cheakString(text), isSurrogate || held.contains(text) ? text : "*");
  }
}

}  // namespace
}  // namespace kx::common_fun
