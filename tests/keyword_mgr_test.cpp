/*
 * Checks the search for listed words (isFilterWord) and their masking (alterWord). A listed word
 * is either plain, and then found in other scripts, cases and widths, or a pattern, which is
 * case-sensitive. With `precise` set, a word may stand anywhere in the text; without it, the text
 * as a whole must equal one. The words come from rows that each test puts in place first.
 */
#include "keyword_mgr.hpp"

#include "settings/Host/FilterWord.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace kx::keyword_mgr {
namespace {

using settings::FilterWord;
using settings::TestRows;

constexpr auto kNames = egame::KeyWrodType::PlayerNameLimit;

std::vector<settings::FilterWordRow> listed(const std::vector<std::string>& words) {
  std::vector<settings::FilterWordRow> rows;
  for (const std::string& word : words) rows.push_back({kNames, word});
  return rows;
}

TEST(KeywordMgr, FindsListedWords) {
  const TestRows rows(FilterWord, listed({"ab", "坏人", "a.c", "[x", "y%", "^z+$"}));
  const test::TestLayer layer;
  const struct {
    const char* text;
    bool precise;
    std::optional<std::string> found;
  } cases[] = {
      {"ab", false, "ab"},      {"a.c", false, "a.c"}, {"xabx", false, {}},   {"xabx", true, "ab"},
      {"大坏人", true, "坏人"}, {"xaXcx", true, "a.c"}, {"zzz", true, "^z+$"}, {"zzzx", true, {}},
      {"[x", false, "[x"},      {"[xy%", true, {}},    {"a", true, {}},       {"", true, {}},
      {"坏人ab", true, "坏人"},  // the first in the text
  };
  // The result is the word as listed, not the text it matched: "xaXcx" gives "a.c". "[x" is found
  // as a whole text, but as a pattern it is invalid, so "[xy%" finds nothing.
  for (const auto& [text, precise, found] : cases) EXPECT_EQ(isFilterWord(kNames, text, precise), found) << text;
  EXPECT_TRUE(layer.lines.empty());
}

TEST(KeywordMgr, FindsPlainWordsInAnyScriptCaseAndWidth) {
  const TestRows rows(FilterWord, listed({"管理员", "GM", "ａ１", "x.Z", "❤直播", "⚔\uFE0F+群"}));
  const test::TestLayer layer;
  const struct {
    const char* text;
    std::optional<std::string> found;
    const char* masked;
  } cases[] = {
      {"我是管理員。", "管理员", "我是***。"},
      {"新ＧＭ", "GM", "新**"},
      {"gm號外", "GM", "**號外"},
      {"A1\xe7ＧＭ", "ａ１", "**\xe7**"},
      {"x1z", {}, "x1z"},  // patterns are case-sensitive
      {"管理", {}, "管理"},
      {"❤\uFE0F 看❤\uFE0F直播", "❤直播", "❤ 看***"},
      {"❤\uFE0F", {}, "❤\uFE0F"},
      {"⚔群", "⚔+群", "***"},
  };
  // A plain word gets one star per character, and an invalid byte such as \xe7 stays without
  // swallowing what follows. The pattern "⚔+群" is masked by its own length, so the two characters
  // of "⚔群" become three stars.
  for (const auto& [text, found, masked] : cases) {
    EXPECT_EQ(isFilterWord(kNames, text, true), found) << text;
    EXPECT_EQ(alterWord(kNames, text), masked) << text;
  }
  // Without `precise`, the text comes back in its own writing, not as the listed GM.
  EXPECT_EQ(isFilterWord(kNames, "ｇＭ"), "ｇＭ");
}

TEST(KeywordMgr, FindsStandaloneWordsOutsideLatinWordsOnly) {
  // The third field makes GM count only where no Latin letter, é included, touches it; digits and
  // Chinese may. After the refused GM in "SigmaGM GM" the search goes on to the second.
  const TestRows rows(FilterWord, {{kNames, "GM", true}, {kNames, "官方"}});
  const test::TestLayer layer;
  const struct {
    const char* text;
    const char* masked;
  } cases[] = {{"Sigma", "Sigma"}, {"enigma官方", "enigma**"}, {"GMA", "GMA"}, {"éGM", "éGM"},
               {"gm", "**"},       {"我是ＧＭ", "我是**"},     {"GM7", "**7"}, {"SigmaGM GM", "SigmaGM **"}};
  for (const auto& [text, masked] : cases) {
    EXPECT_EQ(alterWord(kNames, text), masked) << text;
    EXPECT_EQ(isFilterWord(kNames, text, true).has_value(), std::string_view(text) != masked) << text;
  }
}

TEST(KeywordMgr, FindsTheEmptyWordEverywhere) {
  const TestRows rows(FilterWord, listed({"", "b"}));
  const test::TestLayer layer;
  EXPECT_EQ(isFilterWord(kNames, "any", true), "");
  EXPECT_FALSE(isFilterWord(kNames, "any"));
  EXPECT_EQ(alterWord(kNames, "abc"), "a*c");
}

TEST(KeywordMgr, MasksListedWords) {
  const struct {
    std::vector<std::string> words;
    const char* text;
    const char* masked;
  } cases[] = {
      {{"ab"}, "xabyab", "x**y**"},
      {{"大坏人"}, "一个大坏人。", "一个***。"},
      {{"坏", "坏人"}, "坏人坏", "***"},
      {{"aa"}, "aaaaa", "****a"},
      {{"a.+c", "d"}, "xabbcd", "x*****"},
      {{"b*"}, "abba", "a**a"},
  };
  for (const auto& [words, text, masked] : cases) {
    const TestRows rows(FilterWord, listed(words));
    const test::TestLayer layer;
    // Longer words go first, or 坏 would leave the 人 of 坏人 standing. Matches do not overlap, so
    // "aaaaa" holds "aa" twice and keeps an a, and the empty matches of "b*" add no stars.
    EXPECT_EQ(alterWord(kNames, text), masked) << text;
    EXPECT_TRUE(layer.lines.empty());
  }
}

TEST(KeywordMgr, SkipsInvalidPatternsWithAWarning) {
  const TestRows rows(FilterWord, listed({"[\"", "b"}));
  const test::TestLayer layer;
  EXPECT_EQ(alterWord(kNames, "a\\b"), "a\\*");
  // The logged source already has its star: the plain b is masked before the pattern is tried,
  // though it is listed after it.
  EXPECT_TRUE(layer.logged(R"(过滤关键字失败，源串："a\\*" 关键字："[\"" 结果："missing ]")"));
}

TEST(KeywordMgr, TreatsEveryTextAsFilteredWithoutAList) {
  const TestRows rows(FilterWord, listed({"b"}));
  const test::TestLayer layer;
  // 3 is no known type, so both calls log it and neither lets the text pass; the other type is
  // known but has no words, so its texts pass.
  const auto unknown = egame::KeyWrodType(3), withoutWords = egame::KeyWrodType::MulitChatLimit;
  EXPECT_EQ(isFilterWord(unknown, "text", true), "text");
  EXPECT_FALSE(alterWord(unknown, "text"));
  EXPECT_EQ(layer.count("非法的屏蔽类型：3"), 2);
  EXPECT_FALSE(isFilterWord(withoutWords, "text", true));
  EXPECT_EQ(alterWord(withoutWords, "text"), "text");
}

/// Masking all plain words at once must equal masking them one by one, the longest first.
TEST(KeywordMgr, MasksTheLongestOfOverlappingWords) {
  std::mt19937 random(1);
  const auto text = [&](std::size_t size) {
    std::string made;
    while (made.size() < size) made += "abc"[random() % 3];
    return made;
  };
  for (int round = 0; round < 2000; ++round) {
    const std::set<std::string> some{text(4), text(3), text(3), text(2), text(2), text(1)};
    std::vector<std::string> words(some.begin(), some.end());
    std::ranges::stable_sort(words, std::greater(), &std::string::size);
    const std::string source = text(random() % 20);
    std::string wanted = source;
    // A star matches no word, so each replacement brings the inner loop nearer its end. Order
    // matters: in "abca", masking "abc" first gives "***a", and "ca" is no longer there to find.
    for (const std::string& word : words)
      for (auto at = wanted.find(word); at != std::string::npos; at = wanted.find(word))
        wanted.replace(at, word.size(), word.size(), '*');

    const TestRows rows(FilterWord, listed(words));
    const test::TestLayer layer;
    ASSERT_EQ(alterWord(kNames, source), wanted) << source;
    ASSERT_EQ(isFilterWord(kNames, source, true).has_value(), wanted != source) << source;
  }
}

}  // namespace
}  // namespace kx::keyword_mgr
