#pragma once

#include "base/value.hpp"

#include <functional>
#include <map>
#include <optional>
#include <type_traits>

/// General operations on numbers, positions and records, and the framing of messages.
namespace kx::algo {

// Numbers

/// The value within its bounds. An absent bound is none; the lower one goes first.
template <class T>
T limit(T value, std::optional<std::type_identity_t<T>> min, std::optional<std::type_identity_t<T>> max = {}) {
  if (min && value < *min) return *min;
  return max && value > *max ? *max : value;
}

bool isIntNumber(double value);

/// Distinct whole numbers of a closed range, in the order in which they are drawn. Nothing, and an error line, when it
/// holds fewer.
std::optional<std::vector<std::int64_t>> genRandoms(std::int64_t start, std::int64_t end, std::int64_t count);

/// The first three runs of digits in a text that have one character between them, as one number; 0 without them.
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
/// The position that lies so far beyond (sx, sy), seen from (tx, ty); (sx, sy) itself when the two are one.
Position calcDistancePos(double sx, double sy, double tx, double ty, double distance);
bool ptInRect(double x, double y, double left, double top, double right, double bottom);

/// The direction from one position to another, from -PI to PI.
double calcAngle(double sx, double sy, double dx, double dy);
/// The same for something that looks in a direction already and keeps it when it is there.
double angle(double sx, double sy, double dx, double dy, double curAngle = 0);
/// The short way round from one angle to another, where 360 stands for half a circle.
double calcDiffAngle(double curAngle, double destAngle);

// Records

void cleanupTable(Record& tab);
/// Merges `b` into `a`, also where both hold a record under the same key, and gives `a`, which then shares the other
/// records of `b`.
Value mergeTable(const Value& a, const Value& b);
/// Makes `dest` a deep copy of `src`. Records that `dest` holds under the same keys are filled in place.
void overwriteTable(Record& dest, const Record& src);
RecordRef copyTable(const Record& src);

/// Whether both are records of the same structure with the same values.
bool isSameTable(const Value& t1, const Value& t2);
std::size_t getTableCount(const Value& t);
/// An entry with this value, in the record or in the records that it holds.
std::optional<Record::Field> testTableValue(const Value& t, const Value& value);
/// An entry with this key, in the record or in the records that are its keys.
std::optional<Record::Field> testTableKey(const Value& t, const Value& key);
/// Prints a record as a tree.
void printTable(const Value& t);

/// A record as bytes to be stored; `raw` leaves out the host's byte transform.
std::string pack(const Value& tab, bool raw = false);
/// Reads the older stored form too. Nothing for bytes that are neither.
Value unpack(std::string_view buf, bool raw = false);

// Messages
//
// A small message is sent as one frame. A large one is cut into chunks, each is compressed, and the compressed bytes
// travel in pieces, one frame each, which the other end joins again. The pieces of a connection arrive in order.

constexpr std::size_t BLOCK_SIZE = 2048;      // the most compressed bytes in a piece; half of it is a small message
constexpr std::size_t COMPRESS_SIZE = 65535;  // the bytes of a chunk

/// Sends one frame.
using Sender = std::function<Value(std::string_view frame)>;
/// Handles one message envelope; it is absent when the bytes were none.
using Receiver = std::function<Value(const Value& envelope)>;

/// Gives the sender's result for a message that is sent whole, else nothing.
Value packMessage(const RecordRef& msg, const Sender& sender);

/// Takes a frame of a connection. Gives the receiver's result when a message is complete, false for any other piece,
/// and nothing when the message is lost with it because the pieces can't be joined.
Value unpackMessage(const std::shared_ptr<void>& holder, std::string_view msg, const Receiver& receiver);

/// A large message of which pieces are missing.
struct PartialMessage {
  std::string payload;  // the compressed bytes of the current chunk
  std::string endload;  // the chunks before it
  bool isLost = false;  // its further pieces are dropped
};

struct Messages {
  /// No message that comes in pieces may be larger. Each connection can make the host hold so many bytes, so one whose
  /// peers have little to say sets it lower.
  std::size_t maxSize = 4 << 20;
  /// The largest size that was logged for each message id.
  std::map<std::string, std::size_t> reportedBigMessage;
  /// By connection. One that is gone is forgotten, also when another gets its address.
  std::map<std::weak_ptr<void>, PartialMessage, std::owner_less<>> partial;
  std::string encoded;  // the space of the last message that was sent
};

}  // namespace kx::algo
