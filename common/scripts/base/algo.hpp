#pragma once

#include "base/value.hpp"

#include <functional>
#include <map>
#include <optional>
#include <type_traits>

/// General operations on numbers, positions and records, and the framing of messages.
namespace kx::algo {

// Numbers

/// Clamps a value. Each bound is optional, and the lower one is checked first.
template <class T>
T limit(T value, std::optional<std::type_identity_t<T>> min, std::optional<std::type_identity_t<T>> max = {}) {
  if (min && value < *min) return *min;
  return max && value > *max ? *max : value;
}

bool isIntNumber(double value);

/// Draws `count` distinct integers from a closed range. Nothing if the range is too small, which is logged as an error.
std::optional<std::vector<std::int64_t>> genRandoms(std::int64_t start, std::int64_t end, std::int64_t count);

/// Encodes the first version number in a text, such as "1.2.3", as an integer; 0 if there is none. The separators may
/// be any single characters.
std::uint64_t string2Version(std::string_view text);
std::string version2String(std::uint64_t version);

// Positions and angles; angles are in radians

struct Position {
  double x = 0;
  double y = 0;
  friend bool operator==(const Position&, const Position&) = default;
};

double distanceSq(double sx, double sy, double dx, double dy);
double distance(double sx, double sy, double dx, double dy);
/// The position at this distance beyond (sx, sy), on the line from (tx, ty); (sx, sy) itself if the two are equal.
Position calcDistancePos(double sx, double sy, double tx, double ty, double distance);
bool ptInRect(double x, double y, double left, double top, double right, double bottom);

/// The direction from one position to another, from -PI to PI.
double calcAngle(double sx, double sy, double dx, double dy);
/// The same, but `curAngle` if the two positions are equal.
double angle(double sx, double sy, double dx, double dy, double curAngle = 0);
/// The smallest difference between two angles, in half degrees: 360 is half a circle.
double calcDiffAngle(double curAngle, double destAngle);

// Records

void cleanupTable(Record& tab);
/// Merges `b` into `a` recursively and returns `a`. Records that only `b` has are shared, not copied.
Value mergeTable(const Value& a, const Value& b);
/// Makes `dest` a deep copy of `src`. Nested records that `dest` has under the same keys are overwritten in place.
void overwriteTable(Record& dest, const Record& src);
RecordRef copyTable(const Record& src);

/// Deep equality; false if either isn't a record.
bool isSameTable(const Value& t1, const Value& t2);
std::size_t getTableCount(const Value& t);
/// Finds an entry with this value, searching nested records too.
std::optional<Record::Field> testTableValue(const Value& t, const Value& value);
/// Finds an entry with this key, searching records that are used as keys too.
std::optional<Record::Field> testTableKey(const Value& t, const Value& key);
/// Prints a record as a tree.
void printTable(const Value& t);

/// Serialises a record for storage. `raw` skips the host's byte transform.
std::string pack(const Value& tab, bool raw = false);
/// Also reads the older storage format. Absent for invalid bytes.
Value unpack(std::string_view buf, bool raw = false);

// Messages
//
// A small message is sent as one frame. A large one is split into chunks, each chunk is compressed, and the compressed
// bytes are sent in pieces, one frame each, which the receiver reassembles. The pieces of a connection arrive in order.

constexpr std::size_t BLOCK_SIZE = 2048;      // compressed bytes per piece; messages up to half of it are small
constexpr std::size_t COMPRESS_SIZE = 65535;  // uncompressed bytes per chunk

/// Sends one frame.
using Sender = std::function<Value(std::string_view frame)>;
/// Handles a message envelope, which is absent if the bytes were invalid.
using Receiver = std::function<Value(const Value& envelope)>;

/// Returns the sender's result for a message that is sent in one frame, else an absent value.
Value packMessage(const RecordRef& msg, const Sender& sender);

/// Handles a frame of a connection. Returns the receiver's result if the frame completes a message, and false for any
/// other piece; an absent value if the piece can't be joined, by which the message is lost.
Value unpackMessage(const std::shared_ptr<void>& holder, std::string_view msg, const Receiver& receiver);

/// A large message that is being reassembled.
struct PartialMessage {
  std::string payload;  // the compressed bytes of the current chunk
  std::string endload;  // the decompressed chunks before it
  bool isLost = false;  // its remaining pieces are dropped
};

struct Messages {
  /// The maximum size of a message that arrives in pieces. Each connection can make the host buffer this much, so lower
  /// the limit if clients send only small messages.
  std::size_t maxSize = 4 << 20;
  /// The largest size logged so far for each message id.
  std::map<std::string, std::size_t> reportedBigMessage;
  /// By connection. Keys are compared by ownership, so a new connection at a reused address has its own entry.
  std::map<std::weak_ptr<void>, PartialMessage, std::owner_less<>> partial;
  std::string encoded;  // a buffer, reused for each sent message
};

}  // namespace kx::algo
