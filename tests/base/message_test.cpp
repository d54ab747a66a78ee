#include "base/algo.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::algo {
namespace {

using Frames = std::vector<std::string>;

/// Incompressible text.
std::string noise(std::size_t size) {
  Random random(size);
  std::string text(size, '\0');
  for (char& c : text) c = static_cast<char>(random.next());
  return text;
}

Frames framesOf(const RecordRef& message) {
  Frames frames;
  packMessage(message, [&](std::string_view frame) {
    frames.emplace_back(frame);
    return Value("sent");
  });
  return frames;
}

class Message : public testing::Test {
 protected:
  /// A message whose encoding has exactly this size.
  RecordRef sized(std::size_t size, const char* id = "Big") {
    std::string encoded;
    std::size_t length = size;
    for (;;) {
      const RecordRef message = record({{"id", id}, {"msg", noise(length)}});
      serialiser().encodeMessage(message, encoded);
      if (encoded.size() == size) return message;
      length -= encoded.size() - size;
    }
  }

  /// The receiver's result for each frame of one connection. Envelopes are collected.
  std::vector<Value> receive(const std::shared_ptr<void>& connection, const Frames& frames) {
    std::vector<Value> results;
    for (const std::string& frame : frames)
      results.push_back(unpackMessage(connection, frame, [&](const Value& envelope) {
        received.push_back(envelope);
        return Value("handled");
      }));
    return results;
  }

  struct Piece {
    std::size_t size;
    bool finish, isend;
  };
  std::vector<Piece> piecesOf(const Frames& frames) {
    std::vector<Piece> pieces;
    for (const std::string& frame : frames) {
      const Value piece = *serialiser().decodeMessage(frame);
      pieces.push_back({piece.record()->get("@split@").text()->size(), piece.record()->get("finish").isTrue(),
                        piece.record()->get("isend").isTrue()});
    }
    return pieces;
  }
  std::string frameOf(const Value& piece) {
    std::string frame;
    serialiser().encodeMessage(piece, frame);
    return frame;
  }

  platform::Serialiser& serialiser() { return *layer->services().serialiser; }
  std::size_t pending() { return state<Messages>().partial.size(); }

  test::TestLayer layer;
  std::vector<Value> received;
  const std::shared_ptr<void> holder = std::make_shared<int>();
};

constexpr const char* kLost = "lz4 decode msg error! clear all save multilist msg!";

TEST_F(Message, IsSentWholeIfSmall) {
  const RecordRef small = sized(1024);
  EXPECT_EQ(packMessage(small, [](std::string_view frame) { return Value(frame.size()); }), Value(1024));
  EXPECT_TRUE(layer.lines.empty());
  EXPECT_EQ(receive(holder, framesOf(small)), std::vector<Value>{"handled"});
  EXPECT_TRUE(isSameTable(received.at(0), small));
  EXPECT_TRUE(packMessage(sized(1025), [](std::string_view) { return Value("sent"); }).isAbsent());
}

TEST_F(Message, IsSplitIntoChunksAndPieces) {
  for (const std::size_t size : {1025, 65535, 65536, 200000}) {
    const RecordRef message = sized(size);
    const Frames frames = framesOf(message);
    const std::vector<Piece> pieces = piecesOf(frames);
    const std::size_t chunks = (size + COMPRESS_SIZE - 1) / COMPRESS_SIZE;
    EXPECT_EQ(std::ranges::count(pieces, true, &Piece::finish), static_cast<std::ptrdiff_t>(chunks)) << size;
    for (std::size_t at = 0; at < pieces.size(); ++at) {
      EXPECT_TRUE(pieces[at].finish || pieces[at].size == BLOCK_SIZE);
      EXPECT_EQ(pieces[at].isend, at + 1 == pieces.size());
    }

    std::vector<Value> expected(frames.size(), false);
    expected.back() = "handled";
    EXPECT_EQ(receive(holder, frames), expected);
    EXPECT_TRUE(isSameTable(received.back(), message));
    EXPECT_EQ(pending(), 0u);
  }
}

TEST_F(Message, LogsEachNewSizeOfAnId) {
  const std::size_t sizes[] = {3000, 3000, 2000, 4000};
  for (const std::size_t size : sizes) framesOf(sized(size));
  framesOf(sized(2000, "Other"));
  ASSERT_EQ(layer.lines.size(), 3u);
  EXPECT_EQ(layer.lines[0].text.find("msg Big: original size 3000, compressed size "), 0u);
  EXPECT_EQ(layer.lines[1].text.find("msg Big: original size 4000, "), 0u);
  EXPECT_EQ(layer.lines[2].text.find("msg Other: original size 2000, "), 0u);
}

TEST_F(Message, IsAssembledPerConnection) {
  const std::shared_ptr<void> other = std::make_shared<int>();
  const Frames first = framesOf(sized(5000)), second = framesOf(sized(5001));
  ASSERT_EQ(first.size(), second.size());
  for (std::size_t at = 0; at < first.size(); ++at) {
    receive(holder, {first[at]});
    receive(other, {second[at]});
    receive(holder, framesOf(record({{"id", "Small"}})));
  }
  ASSERT_EQ(received.size(), first.size() + 2);
  EXPECT_TRUE(isSameTable(received[first.size() - 1], sized(5000)));
  EXPECT_TRUE(isSameTable(received[first.size()], sized(5001)));
}

TEST_F(Message, IsDroppedAsAWholeIfDamaged) {
  const Frames whole = framesOf(sized(150000));
  const std::string endless = frameOf(record({{"@split@", noise(BLOCK_SIZE)}}));
  const struct {
    const char* what;
    std::size_t at;
    std::string frame;
  } cases[] = {{"a chunk that can't be decompressed", 0, frameOf(record({{"@split@", "?"}, {"finish", true}}))},
               {"a piece without text", 3, frameOf(record({{"@split@", 5}}))},
               {"a failure at the very end", whole.size() - 1,
                frameOf(record({{"@split@", ""}, {"finish", true}, {"isend", true}}))}};
  for (const auto& [what, at, frame] : cases) {
    Frames frames = whole;
    frames[at] = frame;
    std::vector<Value> expected(frames.size(), false);
    expected[at] = {};
    layer.lines.clear();
    EXPECT_EQ(receive(holder, frames), expected) << what;
    EXPECT_EQ(layer.count(kLost), 1) << what;
    EXPECT_TRUE(received.empty());
    EXPECT_EQ(pending(), 0u);
    EXPECT_EQ(receive(holder, whole).back(), Value("handled")) << what;
    received.clear();
  }
}

TEST_F(Message, HasAMaximumSize) {
  const std::string endless = frameOf(record({{"@split@", noise(BLOCK_SIZE)}}));
  receive(holder, Frames(40, endless));
  EXPECT_EQ(layer.count(kLost), 1);
  EXPECT_EQ(state<Messages>().partial.at(holder).payload.size(), 0u);

  const std::shared_ptr<void> other = std::make_shared<int>();
  state<Messages>().maxSize = 140000;
  EXPECT_EQ(receive(other, framesOf(sized(140000))).back(), Value("handled"));
  EXPECT_EQ(receive(other, framesOf(sized(140001))).back(), Value());
  EXPECT_EQ(layer.count(kLost), 2);
  EXPECT_EQ(received.size(), 1u);
}

TEST_F(Message, IsDiscardedWithItsConnection) {
  const Frames frames = framesOf(sized(5000));
  {
    const std::shared_ptr<void> gone = std::make_shared<int>();
    receive(gone, {frames[0]});
  }
  receive(holder, {frames[0]});
  EXPECT_EQ(pending(), 1u);
}

TEST_F(Message, IsCompleteBeforeItsReceiverRuns) {
  const Frames frames = framesOf(sized(5000));
  const auto fail = [](const Value&) -> Value { throw Error("no"); };
  receive(holder, Frames(frames.begin(), frames.end() - 1));
  EXPECT_THROW(unpackMessage(holder, frames.back(), fail), Error);
  EXPECT_EQ(receive(holder, frames).back(), Value("handled"));
}

TEST_F(Message, IsAbsentForTheReceiverIfInvalid) {
  EXPECT_EQ(receive(holder, {"", "garbage"}), (std::vector<Value>{"handled", "handled"}));
  EXPECT_EQ(received, (std::vector<Value>{{}, {}}));
}

}  // namespace
}  // namespace kx::algo
