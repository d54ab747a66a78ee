/*
 * Tests the binary serialiser with its two kinds of calls: `encode` and `decode` keep shared
 * records, cycles and references, while `encodeMessage`, `decodeMessage` and `check` are for plain
 * trees and refuse the rest. The fixture holds the serialiser under test. Values are written, read
 * back and compared, and bytes of one kind are also given to the other, to show that a refusal
 * comes from the rules for messages.
 */
#include "base/algo.hpp"
#include "base/error.hpp"
#include "host/services.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::host {
namespace {

class Serialiser : public testing::Test {
 protected:
  // Returns what the serialiser writes into its out-parameter. Its exceptions pass through, as the
  // tests of refused values expect.
  std::string encodeMessage(const Value& value) {
    std::string bytes;
    serialiser->encodeMessage(value, bytes);
    return bytes;
  }

  const std::unique_ptr<platform::Serialiser> serialiser = makeSerialiser();
};

TEST_F(Serialiser, RoundTripsValues) {
  const RecordRef wide = record();  // too many names for a shape
  for (int at = 0; at < 100; ++at) wide->set("name" + std::to_string(at), at);
  const RecordRef gaps = record({{1, "a"}, {2, "b"}, {3, "c"}});
  gaps->set(2, {});
  // Includes values next to limits, such as 127 and 128, or 2^53 - 1 and 2^53. The last list has
  // records with the same names in a different order.
  const Value cases[] = {
      {}, true, false, 0, 127, 128, 65536, -1, -300, 9007199254740991, 9007199254740992, -0.1, 1e300,
      "", "侠客", std::string(31, 'x'), std::string(70000, 'x'), record(), list({1, "two", list({})}), wide, gaps,
      record({{"id", 1}, {2.5, "half"}, {true, 1}, {40, 2}}),
      list({record({{"id", 1}, {"lv", 2}}), record({{"id", 3}, {"lv", 4}}), record({{"lv", 5}, {"id", 6}})})};
  for (const Value& value : cases) {
    const auto tree = serialiser->decodeMessage(encodeMessage(value));
    const auto graph = serialiser->decode(serialiser->encode(value));
    for (const auto& read : {tree, graph}) {
      ASSERT_TRUE(read) << textOf(value);
      EXPECT_TRUE(*read == value || algo::isSameTable(*read, value)) << textOf(value) << " became " << textOf(*read);
    }
  }
}

TEST_F(Serialiser, WritesTheNamesOfAShapeOnce) {
  const RecordRef hits = record();
  // The three names have 22 letters, so 100 records would need 2200 bytes for names alone. The
  // limit leaves about 4 bytes for a record.
  for (int at = 0; at < 100; ++at) hits->append(record({{"kongfuId", 1}, {"damage", at}, {"actionId", at % 7}}));
  EXPECT_LT(encodeMessage(hits).size(), 450u);
}

TEST_F(Serialiser, KeepsSharedRecordsAndCycles) {
  const RecordRef shared = record();
  const RecordRef value = record({{"a", shared}, {"b", shared}});
  value->set("self", value);
  const auto read = serialiser->decode(serialiser->encode(value));
  ASSERT_TRUE(read && read->record());
  EXPECT_EQ(read->record()->get("a"), read->record()->get("b"));
  EXPECT_EQ(read->record()->get("self"), *read);
  algo::cleanupTable(*read->record());

  // A message is a tree, so the cycle must still exist here; `value` is taken apart only
  // afterwards.
  EXPECT_THROW(encodeMessage(value), Error);
  algo::cleanupTable(*value);
}

TEST_F(Serialiser, ReplacesReferencesByTheirIndex) {
  // The variable's own address serves as a unique pointer. Only its identity matters here.
  const ClassInfo* const known = reinterpret_cast<const ClassInfo*>(&known);
  const ClassInfo* const unknown = reinterpret_cast<const ClassInfo*>(&unknown);
  const RecordRef here = record(), there = record();
  const RecordRef bound = record({{"n", 1}}), other = record();
  bound->boundClass = known;
  other->boundClass = unknown;
  // References are written as positions in this list: 0 for `here`, 1 for `known`. Reading takes
  // the entry at the same position of its own list, so `here` becomes `there`. `unknown` isn't
  // listed, and its record comes back unbound.
  const std::string bytes = serialiser->encode(list({here, bound, other}), {here, known});
  const auto read = serialiser->decode(bytes, {there, known});
  ASSERT_TRUE(read);
  EXPECT_EQ(read->record()->get(1), Value(there));
  EXPECT_EQ(read->record()->get(2).record()->boundClass, known);
  EXPECT_EQ(read->record()->get(3).record()->boundClass, nullptr);
  // Position 1 doesn't exist in this shorter list.
  EXPECT_FALSE(serialiser->decode(bytes, {there}));

  std::string boundForEver = "\x01";
  // The length is given because the pair contains a zero byte, which would otherwise end the text.
  for (int times = 0; times < 1'000'000; ++times) boundForEver += std::string("\xfb\0", 2);
  EXPECT_FALSE(serialiser->decode(boundForEver, {known}));
}

/// Messages are trees without references, with limits for depth and memory.
TEST_F(Serialiser, RejectsInvalidMessages) {
  const RecordRef shared = record();
  const std::string sharing = serialiser->encode(list({shared, shared}));
  EXPECT_TRUE(serialiser->decode(sharing));
  EXPECT_FALSE(serialiser->decodeMessage(sharing));

  const std::string message = encodeMessage(record({{"id", "Chat"}, {"msg", list({1, 2.5, "text"})}}));
  for (std::size_t size = 0; size < message.size(); ++size)
    EXPECT_FALSE(serialiser->decodeMessage(message.substr(0, size))) << size;
  EXPECT_FALSE(serialiser->decodeMessage(message + message));
  EXPECT_TRUE(serialiser->check(message));
  EXPECT_FALSE(serialiser->check("{}"));

  // The first byte of a valid message, so that what follows decides about the refusal.
  const std::string format = message.substr(0, 1);
  EXPECT_FALSE(serialiser->decodeMessage(format + std::string(100000, '\xa1')));              // too deep
  EXPECT_FALSE(serialiser->decodeMessage(format + "\xf5\xe4\xff\xff\xff\x7f" + message));  // 2 billion values
  EXPECT_THROW(encodeMessage(record({{record(), 1}})), Error);
  // The limit holds in both directions: neither reading nor writing a message accepts a million
  // texts, though `encode` does.
  const RecordRef words = record();
  while (words->length() < 1'000'000) words->append("a");
  EXPECT_FALSE(serialiser->decodeMessage(serialiser->encode(words))) << "too many texts";
  EXPECT_THROW(encodeMessage(words), Error);

  for (const double number : {double{NAN}, double{INFINITY}, -double{INFINITY}}) {
    std::string bytes = serialiser->encode(number);
    EXPECT_TRUE(serialiser->decode(bytes));
    EXPECT_FALSE(serialiser->decodeMessage(bytes)) << number;
    EXPECT_THROW(encodeMessage(list({number})), Error) << number;
  }
}

}  // namespace
}  // namespace kx::host
