/*
 * Checks the record, a container that holds list elements under numbers from 1 and fields under
 * names, and the values that serve as its keys. Setting an empty value removes an entry, which
 * most tests here rely on. The last test compares long random sequences of changes with a
 * `std::map`.
 */
#include "base/value.hpp"

#include "base/error.hpp"

#include <gtest/gtest.h>

#include <limits>
#include <map>
#include <random>

namespace kx {
namespace {

// Joins the keys in the order of iteration, so that comparisons check the order as well as the
// content.
std::string keysOf(const Record& record) {
  std::string keys;
  for (const auto& [key, value] : record) keys += textOf(key) + " ";
  return keys;
}

TEST(Value, HasOneNumberTypeAndCountsFromOne) {
  const RecordRef record = kx::list({"a", "b"});
  EXPECT_EQ(record->get(Value(1.0)), Value("a"));
  EXPECT_EQ(record->get(2), Value("b"));
  // The text "1" and `true` are keys of their own and don't find element 1.
  EXPECT_TRUE(record->get("1").isAbsent());
  EXPECT_TRUE(record->get(true).isAbsent());
  EXPECT_EQ(numberText(20), "20");
  EXPECT_EQ(numberText(951111201000777), "951111201000777");
  EXPECT_EQ(numberText(6.1), "6.1");
  EXPECT_EQ(numberText(-0.25), "-0.25");
  EXPECT_THROW(record->set(Value(), 1), Error);
  EXPECT_THROW(record->set(std::numeric_limits<double>::quiet_NaN(), 1), Error);
}

TEST(Record, AcceptsListElementsInAnyOrder) {
  const RecordRef record = kx::record({{"name", "x"}, {3, "c"}, {2, "b"}, {1, "a"}});
  EXPECT_EQ(record->length(), 3u);
  EXPECT_EQ(record->count(), 4u);
  // Iteration yields the list in ascending order before the fields, although 3 was given first.
  EXPECT_EQ(keysOf(*record), "1 2 3 name ");
  record->set(3, {});
  record->set(1, {});
  EXPECT_EQ(keysOf(*record), "2 name ");
}

TEST(Record, CanBeClearedWhileIterating) {
  const RecordRef record = kx::record({{1, 1}, {2, 2}, {3, 3}, {"a", 4}, {"b", 5}});
  int seen = 0;
  for (const auto& [key, value] : *record) {
    ++seen;
    // Removes the entry the loop stands on; the remaining ones must still be visited.
    record->set(Value(key), {});
  }
  EXPECT_EQ(seen, 5);
  EXPECT_EQ(record->count(), 0u);
}

TEST(Record, SharesKeysButNotValues) {
  const RecordRef one = kx::record({{"id", 1}, {"lv", 2}});
  const RecordRef other = kx::record({{"id", 3}, {"lv", 4}});
  EXPECT_EQ(one->keys(), other->keys());
  // Both records hold the same key object until here. Changing the fields of one must leave the
  // other's as they were.
  one->set("id", {});
  one->set("exp", 5);
  EXPECT_EQ(keysOf(*one), "lv exp ");
  EXPECT_EQ(keysOf(*other), "id lv ");
}

/// Threads cache the names of fields. A peer can send names as long as a message.
TEST(Record, DoesNotCacheLongNames) {
  EXPECT_TRUE(kx::record({{"id", 1}})->keys()->isShared());
  EXPECT_FALSE(kx::record({{std::string(1000, 'x'), 1}})->keys()->isShared());
  // A single long name keeps the whole set of keys out of the cache.
  EXPECT_FALSE(kx::record({{std::string(1000, 'x'), 1}, {"id", 1}})->keys()->isShared());
}

/// Compares the list part, the fields, their index and removed fields with a map.
TEST(Record, BehavesLikeAMap) {
  // The fixed seed makes a failure repeatable.
  std::mt19937 random(7);
  for (int round = 0; round < 50; ++round) {
    const RecordRef record = kx::record();
    std::map<std::string, double> expected;
    for (int step = 0; step < 400; ++step) {
      const int number = static_cast<int>(random() % 60);
      // Odd rounds mix numbers and names, even rounds use names only. The prefix keeps the name
      // `k5` apart from the number 5 in the map, whose keys are text.
      const Value key = round % 2 && random() % 2 ? Value(number) : Value("k" + std::to_string(number));
      if (random() % 3 == 0) {
        record->set(key, {});
        expected.erase(textOf(key));
      } else {
        record->set(key, step);
        expected[textOf(key)] = step;
      }
      ASSERT_EQ(record->get(key).isAbsent(), !expected.contains(textOf(key)));
    }
    std::map<std::string, double> found;
    for (const auto& [key, value] : *record) found[textOf(key)] = *value.number();
    EXPECT_EQ(found, expected);
    EXPECT_EQ(record->count(), expected.size());
  }
}

}  // namespace
}  // namespace kx
