/*
 * Two tests corrupt encoded values with a generator that has a fixed seed. The first passes the
 * bytes to both decoders of the serialiser and requires that whatever decodes as a message settles
 * after one encoding. The second mixes damaged frames with intact ones under one holder and
 * requires the intact message to come through.
 */
#include "base/algo.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cstdlib>

/// Feeds damaged messages to the code that handles untrusted bytes, by default the same ones each time. The environment
/// variable KX_FUZZ_ROUNDS sets their number.
namespace kx::algo {
namespace {

// Text that isn't a number gives 0, so no round runs and the check of the read count fails. Below
// 100, the test of the frames has no rounds.
int rounds() {
  const char* wanted = std::getenv("KX_FUZZ_ROUNDS");
  return wanted == nullptr ? 100'000 : std::atoi(wanted);
}

class Damage {
 public:
  explicit Damage(std::uint64_t seed) : mRandom(seed) {}

  // The end must not be 0, as it is the divisor.
  std::size_t below(std::size_t end) { return static_cast<std::size_t>(mRandom.next() % end); }

  /// Changes, removes, duplicates and replaces a few ranges of bytes.
  std::string operator()(std::string bytes, const std::string& other) {
    // Makes zero to four edits, so some inputs stay intact. An erasure can empty the string, and
    // below(0) would then divide by zero.
    for (std::size_t times = below(5); times != 0 && !bytes.empty(); --times) {
      const std::size_t at = below(bytes.size()), size = below(8);
      switch (below(5)) {
        case 0: bytes[at] = static_cast<char>(mRandom.next()); break;
        case 1: bytes[at] = static_cast<char>(bytes[at] + 1); break;
        case 2: bytes.erase(at, size); break;
        case 3: bytes.insert(at, bytes.substr(below(bytes.size()), size)); break;
        // The other string must not be empty. Both ranges are cut off at the end of their strings.
        case 4: bytes.replace(at, size, other, below(other.size()), size); break;
      }
    }
    return bytes;
  }

 private:
  Random mRandom;
};

// The records effect and hit occur twice as the same object, which gives the graph format shared
// references to encode.
std::vector<Value> samples() {
  const RecordRef effect = record({{"idx", 1}, {"typeId", 1203}, {"changeAttr", record({{3, -250}, {15, 0.5}})}});
  const RecordRef hit = record({{"damage", -70000}, {"onceSkill", list({effect, effect})}});
  const RecordRef wide = record();
  for (int at = 0; at < 40; ++at) wide->set("field" + std::to_string(at), at);
  return {record({{"id", "Chat"}, {"msg", record({{"text", "大侠请留步"}, {"isGm", false}, {2, "b"}, {1, "a"}})}}),
          record({{"id", "Fight"}, {"msg", list({hit, hit, record({{"damage", 1}}), record()})}}),
          record({{"id", "Wide"}, {"msg", wide}, {"far", record({{-1.5, 1}, {1e9, 2}, {true, 3}})}})};
}

/// Clears a value that can contain reference cycles.
void clear(const Value& value) {
  // The record is emptied before its elements are visited, so a cycle leads back to an empty
  // record and ends here.
  if (value.record() == nullptr || value.record()->count() == 0) return;
  const RecordRef copy = record();
  for (const auto& [key, element] : *value.record()) copy->set(key, element);
  cleanupTable(*value.record());
  for (const auto& [key, element] : *copy) {
    clear(key);
    clear(element);
  }
}

TEST(Fuzz, DamagedValuesAreReadOrRejected) {
  test::TestLayer layer;
  platform::Serialiser& serialiser = *layer->services().serialiser;
  const platform::References references{record()};
  std::vector<std::string> known;
  for (const Value& sample : samples()) {
    // Two encodings per sample are kept, and each decoder is later fed damaged bytes of both
    // kinds.
    known.push_back(serialiser.encode(sample, references));
    serialiser.encodeMessage(sample, known.emplace_back());
  }

  Damage damage(1);
  int read = 0;
  std::string written, writtenAgain;
  for (int round = rounds(); round > 0; --round) {
    const std::string bytes = damage(known[damage.below(known.size())], known[damage.below(known.size())]);
    if (const auto graph = serialiser.decode(bytes, references)) clear(*graph);
    const auto tree = serialiser.decodeMessage(bytes);
    if (!tree) continue;
    ++read;
    serialiser.encodeMessage(*tree, written);
    // The result is dereferenced unchecked, so what encodeMessage writes must decode again.
    serialiser.encodeMessage(*serialiser.decodeMessage(written), writtenAgain);
    ASSERT_EQ(written, writtenAgain);
  }
  EXPECT_GT(read, 0);
}

TEST(Fuzz, DamagedFramesDontAffectLaterMessages) {
  test::TestLayer layer;
  const RecordRef large = record({{"id", "Large"}, {"msg", record()}});
  Random random(3);
  for (int at = 0; at < 3000; ++at) large->get("msg").record()->append(random.between(0, 1 << 20));
  std::vector<std::string> frames;
  packMessage(large, [&](std::string_view frame) {
    frames.emplace_back(frame);
    return Value();
  });

  Damage damage(2);
  // One holder for all frames lets an unfinished message from a damaged round meet the intact
  // frames that follow.
  const std::shared_ptr<void> holder = std::make_shared<int>();
  Value received;
  const auto receive = [&](const std::string& frame) {
    unpackMessage(holder, frame, [&](const Value& envelope) { return received = envelope; });
  };
  for (int round = rounds() / 100; round > 0; --round) {
    for (const std::string& frame : frames) receive(damage(frame, frames[damage.below(frames.size())]));
    layer.lines.clear();
    for (const std::string& frame : frames) receive(frame);  // completes a message that the damage left unfinished
    for (const std::string& frame : frames) receive(frame);
    ASSERT_TRUE(isSameTable(received, large));
  }
}

}  // namespace
}  // namespace kx::algo
