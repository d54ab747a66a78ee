/*
 * Checks the rules for text that players enter: names of characters and factions, faction
 * descriptions, chat intervals and account data. The fixture fills the word filter with one word
 * for names and one for chat, and installs a name database that records each lookup. The tests use
 * that record to check the results and also when the database is asked at all. Results carry a
 * code and, where it helps the player, the limit or the offending text.
 */
#include "common_fun/player_text.hpp"

#include "common_fun/account.hpp"
#include "common_fun/text.hpp"
#include "global/Faction.hpp"
#include "global/GameSet.hpp"
#include "global/names.hpp"
#include "platform/names.hpp"
#include "settings/Host/FilterWord.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <set>

namespace kx::common_fun {

// GoogleTest finds this through the namespace of its argument, so it can't move into the unnamed
// namespace below.
static void PrintTo(const TextCheck& check, std::ostream* out) {
  *out << check.result.name << " " << textOf(check.value);
}

namespace {

using egame::KeyWrodType;
using global::Faction;
using global::GameSet;

// Answers name lookups from memory and records them in order. Character and faction names share
// the same set and counter.
class Database : public platform::Names {
 public:
  std::set<std::string> taken{"大侠", "大"};
  int freeAfter = 0;  // the number of lookups that report a name as taken
  std::vector<std::string> asked;

  bool checkPlayerName(const std::string& name) override {
    asked.push_back(name);
    // The counter drops with each lookup, so exactly `freeAfter` of them report a taken name
    // before the set alone decides.
    return freeAfter-- > 0 || taken.contains(name);
  }
  bool checkFactionName(const std::string& name) override { return checkPlayerName(name); }
};

class PlayerText : public testing::Test {
 protected:
  const settings::TestRows<settings::FilterWordRow, &settings::FilterWordRow::list, &settings::FilterWordRow::word>
      filter{settings::FilterWord, {{KeyWrodType::PlayerNameLimit, "坏人"}, {KeyWrodType::MulitChatLimit, "外挂"}}};
  // Declared before the layer, whose services point to it, so that it is destroyed after them.
  Database database;
  test::TestLayer layer{1, nullptr, [this](Services& services) { services.names = &database; }};
};

// The character takes three bytes in UTF-8, so the length cases would fail if bytes were counted.
std::string characters(int count) {
  std::string text;
  while (count-- > 0) text += "一";
  return text;
}

TEST_F(PlayerText, NamesAreChecked) {
  constexpr int kLeast = GameSet::NameMinLength, kMost = GameSet::NameMaxLength;
  // Spaces, punctuation, control and invisible characters, private and unassigned code points, and
  // lookalikes are refused, as is invalid UTF-8. The selector U+FE0F is allowed once after a
  // symbol and adds nothing to the length: a name of maximum length may end in such a pair, but
  // the pair alone is too short.
  const struct {
    std::string name;
    TextCheck check;
  } cases[] = {
      {characters(kMost), {}},
      {characters(kMost + 1), {eopr::CheckNameTooLong, kMost}},
      {characters(kLeast - 1), {eopr::CheckNameTooLess, kLeast}},
      {"", {eopr::CheckNameTooLess, kLeast}},
      {"大坏人", {eopr::CheckNameFilter}},
      {"大 侠", {eopr::CheckNameFilter}},
      {"大侠，", {eopr::CheckNameFilter}},
      {"大\n侠", {eopr::CheckNameFilter}},
      {"大侠\u200b", {eopr::CheckNameFilter}},  // looks like 大侠
      {"\u202e侠大", {eopr::CheckNameFilter}},
      {"大侠\u0085", {eopr::CheckNameFilter}},
      {"大\u00a0侠", {eopr::CheckNameFilter}},
      {"\u3000\u3000", {eopr::CheckNameFilter}},
      {"\u3164\u3164", {eopr::CheckNameFilter}},
      {"\u2f24侠客", {eopr::CheckNameFilter}},  // a radical that looks like 大
      {"大侠\u0301", {eopr::CheckNameFilter}},
      {"\ue000\ue000", {eopr::CheckNameFilter}},
      {"\ufffc大侠", {eopr::CheckNameFilter}},
      {"大侠\u0378", {eopr::CheckNameFilter}},  // unassigned
      {"Ünal大侠", {}},
      {"𠮷田あい", {}},
      {"가힣", {}},  // the first and the last of their range
      {"剑客⚔\ufe0f", {}},
      {characters(kMost - 1) + "⚔\ufe0f", {}},
      {"⚔\ufe0f", {eopr::CheckNameTooLess, kLeast}},
      {"龙王🪄", {}},
      {"山﨑", {}},
      {"山\ufa10", {eopr::CheckNameFilter}},     // a double of 塚
      {"大侠\ufe0f", {eopr::CheckNameFilter}},  // only symbols have a second form
      {"剑客⚔\ufe0f\ufe0f", {eopr::CheckNameFilter}},
      {"大侠\xe5", {eopr::CheckNameFilter}},
  };
  for (const auto& [name, check] : cases) EXPECT_EQ(checkName(name), check) << name;
  // Without the second argument the check stays local.
  EXPECT_TRUE(database.asked.empty());
}

TEST_F(PlayerText, FactionNamesAreChecked) {
  constexpr int kLeast = Faction::NameMinLength, kMost = Faction::NameMaxLength;
  // A name that reads as a number is refused, and `1e3` reads as one. Filtered names return the
  // word or character at fault, with U+FFFD in place of an invalid byte.
  const struct {
    std::string name;
    TextCheck check;
  } cases[] = {
      {"添柴会", {}},
      {"12a", {}},
      {"123", {eopr::FactionNameNoNumber}},
      {"1e3", {eopr::FactionNameNoNumber}},
      {"1", {eopr::FactionNameNoNumber}},
      {characters(kLeast - 1), {eopr::CheckNameTooLess, kLeast}},
      {characters(kMost + 1), {eopr::CheckNameTooLong, kMost}},
      {"坏人派", {eopr::FactionNameFilter, "坏人"}},
      {"添#柴", {eopr::FactionNameFilter, "#"}},
      {"添柴\xff", {eopr::FactionNameFilter, "\uFFFD"}},
  };
  for (const auto& [name, check] : cases) EXPECT_EQ(checkFactionName(name), check) << name;
}

TEST_F(PlayerText, ServersCheckForTakenNamesFirst) {
  // A single character is too short for a name, yet the result is that it's taken: the lookup
  // comes before the other checks.
  EXPECT_EQ(checkName("大", true).result, eopr::LoginPlayerReName);
  EXPECT_EQ(checkFactionName("大侠", true).result, eopr::FactionRepeatName);
  EXPECT_EQ(checkName("大侠客", true), TextCheck{});
  // Drops the lookups made above, so that the record shows only the two calls that follow.
  database.asked.clear();
  checkName("大侠\xff", true);
  checkFactionName("大侠\xff", true);
  EXPECT_TRUE(database.asked.empty()) << "invalid UTF-8 doesn't reach the database";
}

TEST_F(PlayerText, DescriptionsAreChecked) {
  // Punctuation is allowed here, unlike in names.
  EXPECT_EQ(checkFactionDesc("欢迎，各位侠客!"), TextCheck{});
  EXPECT_EQ(checkFactionDesc(characters(Faction::DescMinLength - 1)),
            (TextCheck{eopr::CheckNameTooLess, Faction::DescMinLength}));
  EXPECT_EQ(checkFactionDesc(characters(Faction::DescMaxLength + 1)),
            (TextCheck{eopr::CheckNameTooLong, Faction::DescMaxLength}));
  // Descriptions are held to the chat filter, while names use the word list of their own type.
  EXPECT_EQ(checkFactionDesc("本派出售外挂"), (TextCheck{eopr::FactionDescFilter, "外挂"}));
  EXPECT_EQ(checkFactionDesc("欢迎各位侠客\xe5"), (TextCheck{eopr::FactionDescFilter, "\uFFFD"}));
}

TEST_F(PlayerText, RandomNamesMatchTheSexAndTheLengthLimits) {
  const auto endsIn = [](const std::string& name, const global::Words& words) {
    // `Words` counts from 1, so the last index equals the size.
    for (int word = 1; word <= words.size(); ++word)
      if (name.ends_with(words[word])) return true;
    return false;
  };
  for (int time = 0; time < 200; ++time) {
    // With `true` as the first argument no lookup is made, which the check after the loop
    // confirms.
    const std::string male = *randomName(true, egame::Male), any = *randomName(true);
    EXPECT_TRUE(endsIn(male, global::names::givenMale)) << male;
    // `Sex::None` draws from the female names, while leaving the sex out draws from the combined
    // list.
    EXPECT_TRUE(endsIn(*randomName(true, egame::Sex::None), global::names::givenFemale));
    EXPECT_TRUE(endsIn(any, global::names::given)) << any;
    // The word lists must not produce names that a player couldn't enter.
    EXPECT_EQ(checkName(any), TextCheck{}) << any;
    EXPECT_GE(getStringLength(male), 4u);
  }
  EXPECT_TRUE(database.asked.empty());
}

TEST_F(PlayerText, ServersDrawRandomNamesUntilOneIsFree) {
  const char* soon = "随机生成的角色名将要用尽,请更改算法!!!!!!!!";
  const char* failed = "随机生成的角色名将用尽,创建角色名失败!!!!!!!!";
  // At most 101 names are drawn, and each taken one after the 50th logs a warning. With 100 taken,
  // the 101st is free after 50 warnings; with 101 taken, there are 51 and no name is returned.
  const struct {
    int freeAfter;
    std::size_t asked;
    int warnings;
    bool isFound;
  } cases[] = {{0, 1, 0, true}, {50, 51, 0, true}, {51, 52, 1, true}, {100, 101, 50, true}, {101, 101, 51, false}};
  for (const auto& expected : cases) {
    // The log, the record and the counter carry over between cases, so each starts by resetting
    // them.
    layer.lines.clear();
    database.asked.clear();
    database.freeAfter = expected.freeAfter;
    const auto name = randomName(false, egame::Female);
    EXPECT_EQ(database.asked.size(), expected.asked);
    // The name returned must be the last one asked about, the one found free.
    EXPECT_EQ(name, expected.isFound ? std::optional(database.asked.back()) : std::nullopt);
    EXPECT_EQ(layer.count(soon), expected.warnings);
    EXPECT_EQ(layer.logged(failed), !expected.isFound);
  }
}

TEST_F(PlayerText, ChatIsRateLimited) {
  constexpr global::ChatDelays delays = global::GameSet::ChatDelay;
  for (int tier = 1; tier <= delays.Lv.last(); ++tier) EXPECT_EQ(getChatLimitTime(tier, 0), delays.Lv[tier]) << tier;
  EXPECT_EQ(getChatLimitTime(1, 1), delays.vip1);
  // Above the last tier in the settings there is no limit, which an empty result expresses.
  EXPECT_EQ(getChatLimitTime(delays.Lv.last() + 1, 0), std::nullopt);
}

TEST(Account, HasAFixedFormat) {
  // The samples sit at the length limits: 6 to 11 letters or digits for an account, 4 to 11 for a
  // password and exactly 11 digits for a phone number.
  const struct {
    bool (*check)(std::string_view);
    std::vector<std::string_view> good;
    std::vector<std::string_view> bad;
  } forms[] = {
      {checkAccount, {"abc123", "ABCdef12345"}, {"", "abc12", "abcdef123456", "abc_123", "大侠"}},
      {checkPassword, {"ab12", "12345678901"}, {"", "abc", "123456789012", "ab 12"}},
      {checkPhone, {"13800138000"}, {"", "1380013800", "138001380000", "1380013800a"}},
  };
  for (const auto& [check, good, bad] : forms) {
    for (const std::string_view text : good) EXPECT_TRUE(check(text)) << text;
    for (const std::string_view text : bad) EXPECT_FALSE(check(text)) << text;
  }
}

}  // namespace
}  // namespace kx::common_fun
