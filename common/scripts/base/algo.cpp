/*
 * Implements number, geometry and record helpers, and the splitting and joining of large messages.
 * The record functions follow nested records and remember those already met, so shared and cyclic
 * records don't make them run forever. `packMessage` encodes an envelope and sends it whole or
 * through `sendPieces`; `unpackMessage` reverses this, collecting pieces per connection in the
 * shared `Messages` state until the last one arrives.
 */
#include "base/algo.hpp"

#include "base/console.hpp"
#include "base/layer.hpp"
#include "base/log.hpp"

#include <boost/unordered/unordered_flat_map.hpp>
#include <boost/unordered/unordered_flat_set.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

namespace kx::algo {

using std::numbers::pi;

// False for infinities and NaN too, since the difference is then NaN.
bool isIntNumber(double value) { return std::floor(value) - value == 0; }

std::optional<std::vector<std::int64_t>> genRandoms(std::int64_t start, std::int64_t end, std::int64_t count) {
  const auto [low, high] = std::minmax(start, end);
  // One less than the size of the range. The unsigned subtraction can't overflow, even for the
  // full 64-bit range.
  const std::uint64_t others = static_cast<std::uint64_t>(high) - static_cast<std::uint64_t>(low);
  // For 1 to 3, `others` is 2: a count of 3 passes as 2 < 2 is false, and 4 fails as 2 < 3. A
  // count of zero or less skips the check and gives an empty list.
  if (count > 0 && others < static_cast<std::uint64_t>(count) - 1) {
    log::error("调用genRandoms出错，随机个数小于可选范围");
    return {};
  }
  std::vector<std::int64_t> drawn;
  boost::unordered_flat_set<std::int64_t> known;
  // Repeated numbers are drawn again. This ends only because the range was checked above, and
  // takes many draws if `count` is close to a large range's size.
  while (static_cast<std::int64_t>(drawn.size()) < count) {
    const std::int64_t number = Layer::current().random().between(low, high);
    if (known.insert(number).second) drawn.push_back(number);
  }
  return drawn;
}

std::uint64_t string2Version(std::string_view text) {
  std::uint64_t numbers[3] = {};
  std::size_t found = 0;
  for (std::size_t at = 0; at < text.size(); ++at) {
    const char* begin = text.data() + at;
    const char* end = std::from_chars(begin, text.data() + text.size(), numbers[found]).ptr;
    // A character that starts no number resets the count, so the three numbers must be separated
    // by exactly one character each: "1..2.3" gives 0.
    found = end == begin ? 0 : found + 1;
    // "1.2.3" gives 16777216 + 131072 + 3 = 16908291. The second number must be below 256 and the
    // third below 65536, or they carry into the one before.
    if (found == 3) return (numbers[0] << 24) + (numbers[1] << 16) + numbers[2];
    // Moves to the separator, which the loop's own increment then skips.
    at += static_cast<std::size_t>(end - begin);
  }
  return 0;
}

std::string version2String(std::uint64_t version) {
  return formatText("%d.%d.%d", version >> 24, version >> 16 & 255, version & 65535);
}

double distanceSq(double sx, double sy, double dx, double dy) {
  return (dx - sx) * (dx - sx) + (dy - sy) * (dy - sy);
}

double distance(double sx, double sy, double dx, double dy) { return std::sqrt(distanceSq(sx, sy, dx, dy)); }

Position calcDistancePos(double sx, double sy, double tx, double ty, double distance) {
  const double between = algo::distance(sx, sy, tx, ty);
  if (between == 0) return {sx, sy};
  // From (0, 0) through (3, 0) with distance 2, x is 3 + 3 / 3 * 2 = 5. A negative distance leads
  // back towards (tx, ty).
  return {sx + (sx - tx) / between * distance, sy + (sy - ty) / between * distance};
}

bool ptInRect(double x, double y, double left, double top, double right, double bottom) {
  return left <= x && x <= right && top <= y && y <= bottom;
}

double calcAngle(double sx, double sy, double dx, double dy) { return std::atan2(dy - sy, dx - sx); }

double angle(double sx, double sy, double dx, double dy, double curAngle) {
  // Equal positions have no direction; `atan2` would give 0 and turn the object.
  return sx == dx && sy == dy ? curAngle : calcAngle(sx, sy, dx, dy);
}

double calcDiffAngle(double curAngle, double destAngle) {
  // Slightly more than 2 * PI, so a result can exceed 360 by about 0.001, and angles a full turn
  // apart don't give exactly 0.
  constexpr double fullTurn = 6.2832;
  // `remainder` picks the shorter way round: for 0.1 and 6.1832, the difference of 6.0832 becomes
  // -0.2, and the result is about 22.9.
  return std::abs(std::remainder(destAngle - curAngle, fullTurn)) * 360 / pi;
}

void cleanupTable(Record& tab) { tab.clear(); }

/// Two records that are traversed in parallel.
using Pair = std::pair<const Record*, const Record*>;

struct Merging {
  boost::unordered_flat_set<Pair> merged;  // prevents endless recursion if both records have cycles
  std::vector<Value> replaced;             // kept alive, as the source may be part of one of them

  void merge(Record& a, const Record& b) {
    if (&a == &b || !merged.emplace(&a, &b).second) return;
    for (const auto& [key, value] : b) {
      const Value& held = a.get(key);
      if (held.record() != nullptr && value.record() != nullptr) {
        // Merged in place, so whoever else holds this record of `a` sees the change.
        merge(*held.record(), *value.record());
      } else {
        if (held.record() != nullptr) replaced.push_back(held);
        a.set(key, value);
      }
    }
  }
};

// Merging {x: 2, p: {r: 3}} into {x: 1, p: {q: 1}} gives {x: 2, p: {q: 1, r: 3}}. If either isn't
// a record, `a` is returned unchanged.
Value mergeTable(const Value& a, const Value& b) {
  if (a.record() != nullptr && b.record() != nullptr) Merging().merge(*a.record(), *b.record());
  return a;
}

/// Deep-copies a graph of records. Shared records are copied once.
struct Copying {
  boost::unordered_flat_map<const Record*, RecordRef> copies;
  boost::unordered_flat_set<const Record*> taken;  // records that can't be reused as a destination

  void takeAll(const Record& source) {
    if (!taken.insert(&source).second) return;
    for (const auto& [key, value] : source)
      if (value.record() != nullptr) takeAll(*value.record());
  }

  void overwrite(Record& dest, const Record& source) {
    dest.boundClass = source.boundClass;
    // Keys that the source lacks are removed first. Keys in both keep their nested record for now,
    // as `copyOf` may reuse it. `Record` must allow this change during its own traversal.
    for (const auto& [key, value] : dest)
      if (source.get(key).isAbsent()) dest.set(key, {});
    // Only values are copied: a record that serves as a key is shared with the source.
    for (const auto& [key, value] : source)
      dest.set(key, value.record() == nullptr ? value : copyOf(*value.record(), dest.get(key).record()));
  }

  Value copyOf(const Record& source, Record* held) {
    if (const auto known = copies.find(&source); known != copies.end()) return known->second;
    // Inserting `held` claims it, so that no two source records are copied into the same
    // destination.
    const RecordRef copy = held != nullptr && taken.insert(held).second ? held : new Record;
    // Registered before its content is copied, so that a cycle leading back to `source` finds this
    // copy.
    copies.emplace(&source, copy);
    overwrite(*copy, source);
    return copy;
  }
};

RecordRef copyTable(const Record& src) {
  const RecordRef copy = record();
  Copying().overwrite(*copy, src);
  return copy;
}

/// Goes through a temporary copy, since either record may be part of the other.
void overwriteTable(Record& dest, const Record& src) {
  if (&dest == &src) return;
  Copying first, second;
  const RecordRef temporary = record();
  first.overwrite(*temporary, src);
  // `dest` may hold records that belong to `src`. Marking them as taken keeps them from being
  // overwritten, so `src` stays intact.
  second.takeAll(src);
  second.taken.insert(&dest);
  second.overwrite(dest, *temporary);
  for (const auto& [source, copy] : first.copies) copy->clear();  // breaks reference cycles
}

bool isSameTable(const Value& t1, const Value& t2) {
  std::vector<Pair> open{{t1.record(), t2.record()}};
  boost::unordered_flat_set<Pair> met;
  while (!open.empty()) {
    const auto [a, b] = open.back();
    open.pop_back();
    // With equal counts, looking up each key of `a` in `b` is enough: `b` can't have further ones.
    if (a == nullptr || b == nullptr || a->count() != b->count()) return false;
    for (const auto& [key, value] : *a) {
      const Value& other = b->get(key);
      if (value.record() == nullptr || other.record() == nullptr) {
        // Reached if at least one isn't a record, so a record never equals a plain value, nor a
        // value an absent entry.
        if (value != other) return false;
      } else if (met.emplace(value.record(), other.record()).second) {
        open.emplace_back(value.record(), other.record());
      }
    }
  }
  return true;
}

std::size_t getTableCount(const Value& t) { return t.record() == nullptr ? 0 : t.record()->count(); }

/// Searches the keys or the values, depending on `side`, and recursively the records among them.
static std::optional<Record::Field> search(const Value& t, const Value& wanted, auto side) {
  std::vector<const Record*> open;
  boost::unordered_flat_set<const Record*> met;
  const auto enter = [&](const Record* record) {
    if (record != nullptr && met.insert(record).second) open.push_back(record);
  };
  enter(t.record());
  while (!open.empty()) {
    const Record* record = open.back();
    open.pop_back();
    for (const auto& entry : *record) {
      // Compared before it is entered, so a record can itself be the wanted value.
      if (side(entry) == wanted) return Record::Field{entry.key, entry.value};
      enter(side(entry).record());
    }
  }
  return {};
}

std::optional<Record::Field> testTableValue(const Value& t, const Value& value) {
  return search(t, value, [](const auto& entry) -> const Value& { return entry.value; });
}

// Descends into keys only: in {p: {q: 1}}, "p" is found but "q" isn't.
std::optional<Record::Field> testTableKey(const Value& t, const Value& key) {
  return search(t, key, [](const auto& entry) -> const Value& { return entry.key; });
}

// Builds the text of a tree. `paths` holds where each record was first printed, so that a second
// occurrence, cyclic or merely shared, becomes a reference to that path.
struct TreeText {
  std::string text;
  boost::unordered_flat_map<const Record*, std::string> paths;

  void add(const std::string& indent, const std::string& name, const std::string& path, const Value& value) {
    text += indent + name + " = ";
    if (const Record* record = value.record())
      addRecord(indent, path, *record);
    else if (value.number() != nullptr || value.truth() != nullptr)
      text += textOf(value);
    else
      text += '"' + textOf(value) + '"';
    text += '\n';
  }

  void addRecord(const std::string& indent, const std::string& path, const Record& record) {
    const auto [known, isNew] = paths.emplace(&record, path);
    if (!isNew) {
      // `known` must be used before the recursion below, as further insertions into the flat map
      // can move its entries.
      text += "{} -- " + known->second + " (self reference)";
      return;
    }
    text += '{';
    if (record.count() != 0) text += '\n';
    for (const auto& [key, value] : record) {
      // Number keys are put in brackets, which tells 1 from "1".
      const std::string name = key.number() == nullptr ? textOf(key) : '[' + textOf(key) + ']';
      add(indent + "    ", name, path + '.' + name, value);
    }
    if (record.count() != 0) text += indent;
    text += '}';
  }
};

void printTable(const Value& t) {
  TreeText tree;
  tree.add("", "Value", "Value", t);
  console::print(tree.text);
}

std::string pack(const Value& tab, bool raw) {
  const std::string bytes = hostService(&Services::serialiser).encode(tab);
  return raw ? bytes : hostService(&Services::storage).encodeBits(bytes);
}

// `raw` must be the same as for `pack`, or the transform is undone on bytes that never had it, or
// left in place.
Value unpack(std::string_view buf, bool raw) {
  const std::string bytes = raw ? std::string(buf) : hostService(&Services::storage).decodeBits(buf);
  platform::Serialiser& serialiser = hostService(&Services::serialiser);
  // The check chooses the format: bytes that fail it are tried as the older one.
  if (serialiser.check(bytes)) return serialiser.decode(bytes).value_or(Value());
  return hostService(&Services::storage).unpackOld(bytes).value_or(Value());
}

static void sendPieces(std::string_view bytes, const std::string& id, const Sender& sender) {
  std::size_t compressedSize = 0;
  std::string frame;
  for (std::size_t begin = 0; begin < bytes.size(); begin += COMPRESS_SIZE) {
    const std::string chunk = hostService(&Services::compressor).compress(bytes.substr(begin, COMPRESS_SIZE));
    // 70000 bytes make chunks of 65535 and 4465 bytes. Each is compressed on its own, so the
    // receiver can unpack it as soon as its pieces are there.
    const bool isLastChunk = begin + COMPRESS_SIZE >= bytes.size();
    for (std::size_t at = 0; at < chunk.size(); at += BLOCK_SIZE) {
      // A compressed chunk of 5000 bytes is sent as 2048, 2048 and 904, and only the third has
      // `finish`. `isend` is set just once, on the last piece of the last chunk.
      const bool finish = at + BLOCK_SIZE >= chunk.size();
      const RecordRef piece = record({{"@split@", std::string_view(chunk).substr(at, BLOCK_SIZE)},
                                      {"finish", finish},
                                      {"isend", finish && isLastChunk}});
      hostService(&Services::serialiser).encodeMessage(piece, frame);
      // `frame` is reused for the next piece, so a sender must not keep the view.
      sender(frame);
    }
    compressedSize += chunk.size();
  }

  std::size_t& reported = state<Messages>().reportedBigMessage[id];
  // Logs an id again only when its message is larger than any logged before.
  if (reported >= bytes.size()) return;
  reported = bytes.size();
  log::must("msg %s: original size %d, compressed size %d", id, bytes.size(), compressedSize);
}

Value packMessage(const RecordRef& msg, const Sender& sender) {
  std::string bytes = std::exchange(state<Messages>().encoded, {});  // the sender may itself send a message
  hostService(&Services::serialiser).encodeMessage(msg, bytes);
  Value result;
  // Up to 1024 bytes go in one frame, whose result is returned; the results for pieces are
  // dropped.
  if (bytes.size() <= BLOCK_SIZE / 2)
    result = sender(bytes);
  else
    sendPieces(bytes, textOf(msg->get("id")), sender);
  state<Messages>().encoded = std::move(bytes);
  return result;
}

static Value decode(std::string_view bytes) {
  return hostService(&Services::serialiser).decodeMessage(bytes).value_or(Value());
}

static PartialMessage& partialOf(const std::shared_ptr<void>& holder) {
  auto& partial = state<Messages>().partial;
  if (const auto known = partial.find(holder); known != partial.end()) return known->second;
  // Entries of closed connections are removed only when a connection starts a new partial message,
  // which keeps the lookup for later pieces short.
  std::erase_if(partial, [](const auto& entry) { return entry.first.expired(); });
  return partial[holder];
}

/// False if the piece doesn't fit, or if it completes a chunk that can't be decompressed.
static bool join(PartialMessage& partial, const Record& piece) {
  platform::Compressor& compressor = hostService(&Services::compressor);
  const std::string* bytes = piece.get("@split@").text();
  // Limits the buffered bytes to what one full chunk can take when compressed.
  if (bytes == nullptr || partial.payload.size() + bytes->size() > compressor.bound(COMPRESS_SIZE)) return false;
  partial.payload += *bytes;
  if (!piece.get("finish").isTrue()) return true;
  const bool isValid = compressor.decompress(partial.payload, COMPRESS_SIZE, partial.endload);
  partial.payload.clear();
  // Checked after every chunk, so an oversized message is given up before the rest of it is
  // buffered.
  return isValid && partial.endload.size() <= state<Messages>().maxSize;
}

Value unpackMessage(const std::shared_ptr<void>& holder, std::string_view msg, const Receiver& receiver) {
  const Value decoded = decode(msg);
  const Record* piece = decoded.record();
  // An ordinary message, or invalid bytes, for which the receiver gets an absent value.
  if (piece == nullptr || piece->get("@split@").isAbsent()) return receiver(decoded);

  PartialMessage& partial = partialOf(holder);
  Value result = false;
  if (!partial.isLost && !join(partial, *piece)) {
    log::error("lz4 decode msg error! clear all save multilist msg!");
    // Frees both buffers but keeps the entry: the flag makes the message's remaining pieces be
    // skipped, instead of being joined as the start of a new message.
    partial = {.payload = {}, .endload = {}, .isLost = true};
    result = {};
  }
  // The end of a chunk isn't enough: the entry, lost or not, stays until a piece has both flags.
  if (!piece->get("finish").isTrue() || !piece->get("isend").isTrue()) return result;

  const PartialMessage ended = std::move(partial);
  state<Messages>().partial.erase(holder);  // before calling the receiver, which may throw
  // For a lost message, the result is absent if this last piece caused the loss, and false if an
  // earlier one did.
  return ended.isLost ? result : receiver(decode(ended.endload));
}

}  // namespace kx::algo
