#include "host/services.hpp"

#include "base/error.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <bit>
#include <cmath>
#include <cstring>

namespace kx::host {

namespace {

static_assert(std::endian::native == std::endian::little, "numbers are written as they stand in memory");

/// The first byte of every encoding. No text begins with it.
constexpr char kFormat = '\x01';

/// Each value begins with one of these marks. Those that have a row of marks carry a small number themselves; further
/// numbers are written as values.
///
/// Records that have the same names as keys are of one kind. The first one brings the names along, the others only name
/// their kind; the kinds count from 0 in the order in which they come.
enum Mark : std::uint8_t {
  Number = 0x00,     // a row: 0 to 127
  ShortText = 0x80,  // a row: up to 31 bytes
  ShortList = 0xa0,  // a row: up to 31 values
  LowKind = 0xc0,    // a row: the kinds up to 31, then a value for each name
  Whole = 0xe0,      // a row: so many bytes of a whole number
  Negative = 0xe8,   // a row: the same for a number below 0
  Absent = 0xf0,
  False,
  True,
  Double,   // 8 bytes
  Text,     // size, bytes
  List,     // length, values
  Kind,     // kind, a value for each name
  NewKind,  // number of names, the names, a value for each
  Map,      // number of keys, each key and its value
  Again,    // how many records began before the one that is meant
  Given,    // place of a record in the references
  Bound,    // place of a class in the references, the record that is bound to it
};
constexpr std::size_t kRow = 32;

/// Records are neither written nor read deeper than this, so whoever walks a value may call itself for each level.
constexpr int kDeepest = 500;

/// The most records and texts of a message, which take more memory than bytes.
constexpr std::size_t kMostParts = 1'000'000;

class Writer {
 public:
  /// Without references a tree is written.
  explicit Writer(std::string& bytes, const platform::References* references = nullptr)
      : mBytes(bytes), mIsTree(references == nullptr) {
    mBytes.assign(1, kFormat);
    if (mIsTree) return;
    for (std::size_t place = 0; place < references->size(); ++place)
      std::visit([&](const auto& given) { mGiven.emplace(&*given, place); }, (*references)[place]);
  }

  void write(const Value& value) {
    if (const double* number = value.number())
      writeNumber(*number);
    else if (const Record* record = value.record())
      writeRecord(*record);
    else if (const std::string* text = value.text())
      writeText(*text);
    else if (const bool* truth = value.truth())
      put(*truth ? True : False);
    else if (value.isAbsent())
      put(Absent);
    else
      throw Error("an object can't be encoded");
  }

 private:
  void put(std::size_t byte) { mBytes.push_back(static_cast<char>(byte)); }
  void putBytes(const void* bytes, std::size_t size) { mBytes.append(static_cast<const char*>(bytes), size); }

  void writeNumber(double number) {
    if (number == std::trunc(number) && std::abs(number) < 0x1p53)
      return writeWhole(static_cast<std::uint64_t>(std::abs(number)), number < 0 ? Negative : Whole);
    if (mIsTree && !std::isfinite(number)) throw Error("a message can't hold the number " + numberText(number));
    put(Double);
    putBytes(&number, sizeof number);
  }

  void writeWhole(std::uint64_t number, Mark row = Whole) {
    if (row == Whole && number < ShortText) return put(number);
    const std::size_t size = (std::bit_width(number) + 7) / 8;
    put(row + size);
    putBytes(&number, size);
  }

  void writeHead(Mark row, Mark mark, std::size_t number) {
    if (number < kRow) return put(row + number);
    put(mark);
    writeWhole(number);
  }

  void countPart() {
    if (mIsTree && ++mParts > kMostParts) throw Error("a message can't hold so much");
  }

  void writeText(std::string_view text) {
    countPart();
    writeHead(ShortText, Text, text.size());
    mBytes.append(text);
  }

  void writeRecord(const Record& record) {
    if (!mIsTree && writeReference(record)) return;
    countPart();
    if (++mDepth > kDeepest) throw Error("a record that contains itself, or is too deep, can't be encoded");
    if (record.count() == record.length()) {
      writeHead(ShortList, List, record.length());
      for (const Value& value : record.positions()) write(value);
    } else if (record.length() == 0 && record.keys()->areNames() && record.fields().size() <= 64) {
      writeKind(record);
      for (const Value& value : record.fields())
        if (!value.isAbsent()) write(value);
    } else {
      writeMap(record);
    }
    --mDepth;
  }

  void writeKind(const Record& record) {
    std::uint64_t present = 0;
    for (const Value& value : record.fields()) present = present << 1 | !value.isAbsent();
    const auto [known, isNew] = mKinds.try_emplace({record.keys(), present}, mKinds.size());
    if (!isNew) return writeHead(LowKind, Kind, known->second);
    put(NewKind);
    writeWhole(record.count());
    for (const auto& [name, value] : record) write(name);
  }

  void writeMap(const Record& record) {
    put(Map);
    writeWhole(record.count());
    for (const auto& [key, value] : record) {
      if (mIsTree && key.record()) throw Error("a record can't be a key in a message");
      write(key);
      write(value);
    }
  }

  /// Whether the other end has the record already.
  bool writeReference(const Record& record) {
    const auto writePlace = [this](Mark mark, std::size_t place) {
      put(mark);
      writeWhole(place);
      return true;
    };
    if (const auto given = mGiven.find(&record); given != mGiven.end()) return writePlace(Given, given->second);
    const auto [begun, isNew] = mBegun.try_emplace(&record, mBegun.size());
    if (!isNew) return writePlace(Again, begun->second);
    if (const auto bound = mGiven.find(record.boundClass); bound != mGiven.end()) writePlace(Bound, bound->second);
    return false;
  }

  std::string& mBytes;
  const bool mIsTree;
  int mDepth = 0;
  std::size_t mParts = 0;
  boost::unordered_flat_map<std::pair<const Keys*, std::uint64_t>, std::size_t> mKinds;  // by the keys that are there
  boost::unordered_flat_map<const void*, std::size_t> mGiven;
  boost::unordered_flat_map<const Record*, std::size_t> mBegun;
};

/// Reads bytes that may be anything. What can't be read takes the rest of the bytes with it, so everything behind it
/// fails at once.
class Reader {
 public:
  /// Without references only a tree is read.
  explicit Reader(std::string_view bytes, const platform::References* references = nullptr)
      : mBytes(bytes), mReferences(references) {}

  std::optional<Value> readAll() {
    if (!mBytes.starts_with(kFormat)) return {};
    mBytes.remove_prefix(1);
    Value value = read();
    if (!mFailed && mBytes.empty()) return value;
    for (const RecordRef& begun : mBegun) begun->clear();  // they may contain each other
    return {};
  }

 private:
  Value fail() {
    mFailed = true;
    mBytes.remove_prefix(mBytes.size());
    return {};
  }

  std::string_view take(std::size_t size) {
    if (size > mBytes.size()) fail();
    const std::string_view taken = mBytes.substr(0, size);
    mBytes.remove_prefix(taken.size());
    return taken;
  }

  template <class T>
  T takeAs(std::size_t size = sizeof(T)) {
    T taken{};
    const std::string_view bytes = take(size);
    std::memcpy(&taken, bytes.data(), bytes.size());
    return taken;
  }

  /// Space is made for values before they are read. Each of them takes a byte at least, so no more can be to come than
  /// bytes are left.
  bool expect(std::size_t values) {
    if (values > mBytes.size() || mExpected + values > mBytes.size()) fail();
    if (!mFailed) mExpected += values;
    return !mFailed;
  }

  Value read() {
    --mExpected;
    const auto mark = takeAs<std::uint8_t>();
    if (mark < ShortText) return mark;
    if (mark < ShortList) return readText(mark - ShortText);
    if (mark < LowKind) return readRecord(List, mark - ShortList);
    if (mark < Whole) return readRecord(Kind, mark - LowKind);
    if (mark < Negative) return takeAs<std::uint64_t>(mark - Whole);
    if (mark < Absent) return -static_cast<double>(takeAs<std::uint64_t>(mark - Negative));
    switch (mark) {
      case Absent: return {};
      case False: return false;
      case True: return true;
      case Double: return readDouble();
      case Text: return readText(readWhole());
      case List:
      case Kind:
      case NewKind:
      case Map: return readRecord(Mark(mark), readWhole());
      case Again: return readAgain();
      case Given: return readGiven();
      case Bound: return readBound();
    }
    return fail();
  }

  /// Whoever reckons with what a peer says gets numbers.
  Value readDouble() {
    const auto number = takeAs<double>();
    return mReferences != nullptr || std::isfinite(number) ? Value(number) : fail();
  }

  std::size_t readWhole() {
    const auto mark = takeAs<std::uint8_t>();
    if (mark < ShortText) return mark;
    if (mark < Whole || mark >= Negative) fail();
    return takeAs<std::uint64_t>(mark % 8);
  }

  bool isTooMuch() { return mReferences == nullptr && ++mParts > kMostParts; }

  Value readText(std::size_t size) {
    if (isTooMuch()) return fail();
    return take(size);
  }

  Value readRecord(Mark form, std::size_t number) {
    if (++mDepth > kDeepest || isTooMuch()) return fail();
    const RecordRef made = new Record;
    if (mReferences != nullptr) mBegun.push_back(made);
    if (form == List)
      readList(number, *made);
    else if (form == Map)
      readMap(number, *made);
    else
      readFields(form == NewKind ? readNames(number) : number, *made);
    --mDepth;
    return made;
  }

  void readList(std::size_t length, Record& into) {
    if (!expect(length)) return;
    into.reserve(length, 0);
    for (; length != 0 && !mFailed; --length) into.append(read());
  }

  void readMap(std::size_t count, Record& into) {
    if (!expect(count) || !expect(count)) return;
    for (; count != 0 && !mFailed; --count) {
      Value key = read(), value = read();
      if (!canBeKey(key) || value.isAbsent() || !into.get(key).isAbsent()) fail();
      if (!mFailed) into.set(std::move(key), std::move(value));
    }
  }

  bool canBeKey(const Value& value) const {
    if (const double* number = value.number()) return !std::isnan(*number);
    return !value.isAbsent() && (mReferences != nullptr || !value.record());
  }

  /// The number of the new kind.
  std::size_t readNames(std::size_t count) {
    const KeysRef names = new Keys;
    if (expect(count)) names->reserve(count);
    for (; count != 0 && !mFailed; --count) {
      Value name = read();
      if (!name.text() || names->find(name) != Keys::kNowhere) fail();
      names->add(std::move(name));
    }
    mKinds.push_back(names);
    return mKinds.size() - 1;
  }

  void readFields(std::size_t kind, Record& into) {
    if (kind >= mKinds.size()) fail();
    if (mFailed || !expect(mKinds[kind]->size())) return;
    const KeysRef names = mKinds[kind];
    std::vector<Value> values;
    values.reserve(names->size());
    while (values.size() != names->size()) values.push_back(read());
    into.fill(names, std::move(values));
  }

  Value readAgain() {
    const std::size_t number = readWhole();
    return number < mBegun.size() ? mBegun[number] : fail();
  }

  template <class T>
  const T* readReference() {
    const std::size_t place = readWhole();
    return mReferences != nullptr && place < mReferences->size() ? std::get_if<T>(&(*mReferences)[place]) : nullptr;
  }

  Value readGiven() {
    const auto* given = readReference<RecordRef>();
    return given != nullptr ? *given : fail();
  }

  /// A new record follows, and nothing that leads to another.
  Value readBound() {
    const auto* bound = readReference<const ClassInfo*>();
    if (bound == nullptr || !expect(1) || static_cast<std::uint8_t>(mBytes.front()) >= Again) return fail();
    const Value value = read();
    if (value.record() == nullptr) return fail();
    value.record()->boundClass = *bound;
    return value;
  }

  std::string_view mBytes;
  const platform::References* mReferences;
  bool mFailed = false;
  std::size_t mExpected = 1;
  std::size_t mParts = 0;
  int mDepth = 0;
  std::vector<KeysRef> mKinds;
  std::vector<RecordRef> mBegun;
};

class BinarySerialiser : public platform::Serialiser {
 public:
  std::string encode(const Value& value, const platform::References& references) override {
    std::string bytes;
    Writer(bytes, &references).write(value);
    return bytes;
  }
  std::optional<Value> decode(std::string_view bytes, const platform::References& references) override {
    return Reader(bytes, &references).readAll();
  }
  void encodeMessage(const Value& value, std::string& into) override { Writer(into).write(value); }
  std::optional<Value> decodeMessage(std::string_view bytes) override { return Reader(bytes).readAll(); }
  bool check(std::string_view bytes) override { return bytes.starts_with(kFormat); }
};

}  // namespace

std::unique_ptr<platform::Serialiser> makeSerialiser() { return std::make_unique<BinarySerialiser>(); }

}  // namespace kx::host
