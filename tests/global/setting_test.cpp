/*
 * Checks the common building blocks of the settings: lists, dates, the records made of them, the
 * set of special characters and the words for random names. The last two belong together, since a
 * generated name must not contain a special character and has to respect the length limits of
 * names.
 */
#include "global/records.hpp"

#include "base/text.hpp"
#include "global/GameSet.hpp"
#include "global/SpString.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::global {
namespace {

TEST(Setting, ListsAreBoundsChecked) {
  static constexpr List fromOne{10, 20, 30};
  static constexpr ListFrom0 fromZero{10, 20, 30};
  ASSERT_NE(fromOne.find(1), nullptr);
  EXPECT_EQ(*fromOne.find(1), 10);
  EXPECT_EQ(*fromZero.find(2), 30);
  // Positions arrive as double, so fractions, NAN and huge numbers must be turned down before they
  // become an index. 4 is the first position past the end.
  for (const double position : {0.0, -1.0, 1.5, 4.0, 1e300, double{NAN}}) {
    EXPECT_EQ(fromOne.find(position), nullptr) << position;
    EXPECT_THROW(fromOne[position], Error) << position;
  }
}

TEST(Setting, DatesAreInTheMachinesTimeZone) {
  const std::tm calendar = [] {
    const auto time = static_cast<std::time_t>(Date{2015, 10, 13, 0, 0, 1}.time());
    // Converting back with localtime makes the expected hour 0 in whatever zone the machine uses.
    return *std::localtime(&time);
  }();
  EXPECT_EQ(calendar.tm_mday, 13);
  EXPECT_EQ(calendar.tm_hour, 0);
  EXPECT_EQ(calendar.tm_sec, 1);
}

TEST(Setting, EveryRecordShowsItsValues) {
  test::TestLayer layer;
  for (const SettingsRecord& record : records()) {
    const Value shown = record.show();
    ASSERT_NE(shown.record(), nullptr) << record.name;
    EXPECT_NE(shown.record()->count(), 0u) << record.name;
  }
}

TEST(SpString, ContainsWholeCharacters) {
  for (const char* character : {" ", "#", "，", "￥", "“"}) EXPECT_TRUE(SpString.contains(character)) << character;
  // Parts of a character, such as a lone UTF-8 byte, must not match, nor must the empty string or
  // two characters at once.
  for (const char* character : {"", "+", "'", "…", "’", "侠", "\x80", "\xe3", "  "})
    EXPECT_FALSE(SpString.contains(character)) << character;
}

TEST(RandomName, EveryWordFitsIntoAName) {
  test::TestLayer layer;
  std::size_t longest = 0;
  for (const NamePart& part : GameSet::RandomName) {
    std::size_t longestWord = 0;
    for (const Words& words : {part.randomInfo, part.randomInfoMale, part.randomInfoFemale})
      for (int position = 1; position <= words.size(); ++position) {
        const std::string word = words[position];
        longestWord = std::max(longestWord, utf8Length(word));
        // takeCharacter shortens the view by the character it returns, which ends the loop.
        for (std::string_view left = word; !left.empty();)
          EXPECT_FALSE(SpString.contains(takeCharacter(left))) << word;
      }
    // Adding up the longest word of each part gives the longest name that can be drawn.
    longest += longestWord;
  }
  EXPECT_LE(longest, GameSet::NameMaxLength);
  EXPECT_GE(longest, GameSet::NameMinLength);
}

}  // namespace
}  // namespace kx::global
