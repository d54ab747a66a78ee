/*
 * Checks the helpers for numbers, versions, positions, angles and records with small inputs worked
 * out by hand. The record tests distinguish two kinds of equality: isSameTable() compares
 * contents, while == between Values tells whether both are the very same record. That shows where
 * a function copies, reuses or shares nested records. Records that contain themselves are emptied
 * with cleanupTable() at the end to break the circle.
 */
#include "base/algo.hpp"

#include "base/import.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

namespace kx::algo {
namespace {

TEST(Numbers, AreClamped) {
  // The upper bound 3 is below the lower bound 7, and the lower one wins. An absent bound, as in
  // the next two lines, doesn't limit.
  EXPECT_EQ(limit(5, 7, 3), 7);
  EXPECT_EQ(limit(5, {}, 3), 3);
  EXPECT_EQ(limit(5, 1), 5);
  EXPECT_TRUE(isIntNumber(-3));
  EXPECT_FALSE(isIntNumber(0.5));
  EXPECT_FALSE(isIntNumber(INFINITY));
}

TEST(Numbers, AreDrawnWithoutReplacement) {
  test::TestLayer layer;
  const auto drawn = genRandoms(1, 3, 3);
  ASSERT_TRUE(drawn);
  EXPECT_EQ(std::set(drawn->begin(), drawn->end()), (std::set<std::int64_t>{1, 2, 3}));
  // The ends of the range may be given in either order.
  EXPECT_EQ(genRandoms(3, 1, 3)->size(), 3u);
  EXPECT_TRUE(genRandoms(1, 3, 0)->empty());
  EXPECT_TRUE(layer.lines.empty());
  // There aren't four different numbers from 1 to 3, so the result is empty and the log says why.
  EXPECT_FALSE(genRandoms(1, 3, 4));
  EXPECT_TRUE(layer.logged("调用genRandoms出错，随机个数小于可选范围"));
}

TEST(Version, CombinesThreeNumbers) {
  // The second number starts at bit 16 and the first at bit 24, so 1.2.3 is 16777216 + 131072 + 3
  // = 16908291, and the 256 in 1.256.0 carries over into the first. In "7 1..2.3.4" the double dot
  // interrupts the row, which leaves 2.3.4. Without three numbers the version is 0.0.0.
  const struct {
    const char* text;
    const char* version;
  } cases[] = {{"1.2.3", "1.2.3"},   {"v1-2_40000 beta", "1.2.40000"}, {"7 1..2.3.4", "2.3.4"},
               {"1.256.0", "2.0.0"}, {"1.2", "0.0.0"},                 {"", "0.0.0"}};
  for (const auto& [text, version] : cases) EXPECT_EQ(version2String(string2Version(text)), version) << text;
  EXPECT_EQ(string2Version("1.2.3"), 16908291u);
}

TEST(Position, IsExtendedBeyondTheOther) {
  // The line from (0, 0) to (3, 4) is 5 long, so 5 more doubles it to (6, 8). Two equal points
  // give no direction, and the position stays.
  EXPECT_EQ(calcDistancePos(3, 4, 0, 0, 5), (Position{6, 8}));
  EXPECT_EQ(calcDistancePos(3, 4, 3, 4, 5), (Position{3, 4}));
  EXPECT_EQ(distance(0, 0, 3, 4), 5);
  EXPECT_TRUE(ptInRect(1, 2, 1, 1, 2, 2));
  EXPECT_FALSE(ptInRect(1, 2.1, 1, 1, 2, 2));
}

TEST(Angle, IsMeasuredInTheShorterDirection) {
  // From 0.1 to 6.2 the way through zero is shorter: 6.2832 - 6.1 = 0.1832, with the full circle
  // rounded to four decimals. The pair -0.1 and 0.0832 is just as far apart directly.
  const double expected = 0.1832 * 360 / M_PI;
  EXPECT_NEAR(calcDiffAngle(0.1, 6.2), expected, 1e-9);
  EXPECT_NEAR(calcDiffAngle(6.2, 0.1), expected, 1e-9);
  EXPECT_NEAR(calcDiffAngle(-0.1, 0.0832), expected, 1e-9);
  EXPECT_NEAR(calcAngle(1, 1, 1, 2), M_PI / 2, 1e-9);
  EXPECT_EQ(angle(1, 1, 1, 1, 0.7), 0.7);
}

TEST(Record, MergesDeeply) {
  const RecordRef a = record({{"x", record({{"one", 1}, {"two", 2}})}, {"y", 1}});
  const RecordRef added = record();
  const RecordRef b = record({{"x", record({{"two", 3}})}, {"y", added}});
  // The merge changes the first record in place and returns it: x.two becomes 3, x.one stays, and
  // y becomes the added record itself, not a copy.
  EXPECT_EQ(mergeTable(a, b), Value(a));
  EXPECT_TRUE(isSameTable(a, record({{"x", record({{"one", 1}, {"two", 3}})}, {"y", record()}})));
  EXPECT_EQ(a->get("y"), Value(added));
  EXPECT_EQ(mergeTable(a, 5), Value(a));
  EXPECT_EQ(mergeTable(5, a), Value(5));
}

TEST(Record, CopiesKeepTheirShape) {
  const RecordRef shared = record({{"n", 1}});
  const RecordRef source = record({{"a", shared}, {"b", shared}, {"off", false}});
  source->set("self", source);
  source->boundClass = &Module::sClass;
  const RecordRef copy = copyTable(*source);
  EXPECT_EQ(copy->boundClass, &Module::sClass);
  EXPECT_NE(copy->get("a"), Value(shared));
  EXPECT_EQ(copy->get("a"), copy->get("b"));
  EXPECT_EQ(copy->get("off"), Value(false));
  // The `self` of the copy is neither the source nor the copy but one further record, which then
  // contains itself.
  Record* second = copy->get("self").record();
  ASSERT_NE(second, nullptr);
  EXPECT_NE(second, copy.get());
  EXPECT_NE(second, source.get());
  EXPECT_EQ(second->get("self").record(), second);
  cleanupTable(*second);
  cleanupTable(*source);
  EXPECT_EQ(source->count(), 0u);
}

TEST(Record, OverwritingReusesRecords) {
  const RecordRef held = record({{"old", 1}});
  const RecordRef dest = record({{"gone", 1}, {"a", held}});
  const RecordRef source = record({{"a", record({{"n", 1}})}});
  overwriteTable(*dest, *source);
  EXPECT_TRUE(isSameTable(dest, source));
  // The nested record is still the one held outside; only its content was replaced.
  EXPECT_EQ(dest->get("a"), Value(held));
}

TEST(Record, CanBeMergedWithAPartOfItself) {
  const RecordRef merged = record({{"saved", record({{"saved", 5}, {"lv", 6}, {"name", "li"}})}});
  // Setting `saved` to 5 removes the record that is being read from its place, yet lv and name
  // must still arrive.
  mergeTable(merged, merged->get("saved"));
  EXPECT_TRUE(isSameTable(merged, record({{"saved", 5}, {"lv", 6}, {"name", "li"}})));
  const RecordRef bag = record({{"n", 1}}), saved = record({{"old", 1}});
  const RecordRef player = record({{"saved", saved}, {"bag", bag}, {"lv", 5}});
  // Here the destination lies inside the source, so its old content has to survive as the new
  // nested `saved`. The later call goes the other way and brings lv back from 6 to 5.
  overwriteTable(*saved, *player);
  EXPECT_TRUE(isSameTable(saved, record({{"saved", record({{"old", 1}})}, {"bag", bag}, {"lv", 5}})));
  player->set("lv", 6);
  overwriteTable(*player, *saved);
  EXPECT_TRUE(isSameTable(player, record({{"saved", record({{"old", 1}})}, {"bag", bag}, {"lv", 5}})));
}

/// A record that occurs twice in the destination, or in the source too, must not receive two records.
TEST(Record, OverwritingSeparatesSharedRecords) {
  const RecordRef held = record();
  const RecordRef first = record({{"n", 1}});
  const RecordRef second = record({{"n", 2}});
  const RecordRef source = record({{"a", first}, {"b", second}});
  // The first destination has one record in both places, and filling it twice would leave n = 2 in
  // both. The second has the source's own records swapped, so writing 1 into `second` would
  // destroy the 2 that b still needs.
  for (const RecordRef& dest : {record({{"a", held}, {"b", held}}), record({{"a", second}, {"b", first}})}) {
    overwriteTable(*dest, *source);
    EXPECT_EQ(dest->get("a").record()->get("n"), Value(1));
    EXPECT_EQ(dest->get("b").record()->get("n"), Value(2));
    EXPECT_EQ(first->get("n"), Value(1));
  }
}

TEST(Record, IsComparedByStructure) {
  const auto make = [](Value inner) { return record({{1, "a"}, {"x", record({{"y", inner}})}}); };
  EXPECT_TRUE(isSameTable(make(1), make(1.0)));
  EXPECT_FALSE(isSameTable(make(1), make("1")));
  EXPECT_FALSE(isSameTable(make(1), make(record())));
  EXPECT_FALSE(isSameTable(record(), {}));
  EXPECT_FALSE(isSameTable(record({{"a", 1}}), record({{"b", 1}})));
}

TEST(Record, IsSearchedByValueAndByKey) {
  const RecordRef key = record({{"inKey", 6}});
  const RecordRef table = record({{"x", record({{"y", 5}})}, {key, 7}});
  EXPECT_EQ(getTableCount(table), 2u);
  EXPECT_EQ(getTableCount(5), 0u);
  const auto byValue = testTableValue(table, 5);
  ASSERT_TRUE(byValue);
  EXPECT_EQ(byValue->key, Value("y"));
  // The search by value doesn't enter records that serve as keys, so the 6 isn't found;
  // testTableKey() below does look there.
  EXPECT_FALSE(testTableValue(table, 6));
  EXPECT_FALSE(testTableValue(table, {}));
  const auto byKey = testTableKey(table, "inKey");
  ASSERT_TRUE(byKey);
  EXPECT_EQ(byKey->value, Value(6));
  EXPECT_FALSE(testTableKey(table, "y"));
}

TEST(Record, CanContainItself) {
  const auto circle = [] {
    const RecordRef made = record({{"n", 1}});
    made->set("self", made);
    return made;
  };
  const RecordRef a = circle(), b = circle();
  EXPECT_TRUE(isSameTable(a, b));
  EXPECT_FALSE(testTableValue(a, 2));
  mergeTable(a, b);
  for (const RecordRef& each : {a, b}) cleanupTable(*each);
}

TEST(Record, IsPrintedAsATree) {
  const RecordRef shared = record({{"on", true}});
  testing::internal::CaptureStdout();
  // The second occurrence of a record is printed as the path of the first, even where there is no
  // circle.
  printTable(record({{1, "text"}, {"a", record()}, {"b", list({shared, shared})}}));
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "Value = {\n"
            "    [1] = \"text\"\n"
            "    a = {}\n"
            "    b = {\n"
            "        [1] = {\n"
            "            on = true\n"
            "        }\n"
            "        [2] = {} -- Value.b.[1] (self reference)\n"
            "    }\n"
            "}\n");
}

TEST(Record, IsStoredAndReadBack) {
  test::TestLayer layer;
  const RecordRef table = record({{"name", "侠客"}, {"levels", list({1, 2.5, -3})}});
  for (const bool raw : {false, true}) EXPECT_TRUE(isSameTable(unpack(pack(table, raw), raw), table));
  EXPECT_NE(pack(table), pack(table, true));
  EXPECT_TRUE(isSameTable(unpack(R"({"name": "侠客", "levels": [1, 2.5, -3]})", true), table));
  EXPECT_TRUE(unpack("neither", true).isAbsent());
}

}  // namespace
}  // namespace kx::algo
