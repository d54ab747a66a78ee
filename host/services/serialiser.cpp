#include "host/services.hpp"

#include "base/error.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <bit>
#include <cmath>
#include <cstring>

namespace kx::host {

namespace {

static_assert(std::endian::native == std::endian::little, "numbers are encoded in little-endian order");

/// The first byte of every encoding. It distinguishes them from texts.
constexpr char kFormat = '\x01';

/// The first byte of each value. Where a tag is the start of a range, a small number is added to it. Other numbers
/// follow in the encoding of a value.
///
/// Records with the same names as keys have the same shape. The names are written only with the first record of a
/// shape; later ones refer to the shape by its index, in the order of their first occurrence.
enum Tag : std::uint8_t {
  Number = 0x00,      // range: 0 to 127
  ShortText = 0x80,   // range: up to 31 bytes
  ShortList = 0xa0,   // range: up to 31 values
  ShortShape = 0xc0,  // range: a shape up to 31; then a value for each name
  Whole = 0xe0,       // range: the number of bytes of a whole number
  Negative = 0xe8,    // range: the same for a negative number
  Absent = 0xf0,
  False,
  True,
  Double,         // 8 bytes
  Text,           // size, bytes
  List,           // length, values
  Shape,          // shape, a value for each name
  NewShape,       // number of names, the names, a value for each
  Map,            // number of keys, each key and its value
  BackReference,  // index of a record that has already started, in this encoding
  Reference,      // index of a record in the references
  BoundClass,     // index of a class in the references, the record that is bound to it
};
constexpr std::size_t kRange = 32;

/// The maximum depth of records, which limits recursion.
constexpr int kMaxDepth = 500;

/// The maximum number of records and texts in a message. In memory they are larger than their encoding.
constexpr std::size_t kMaxParts = 1'000'000;

class Writer {
 public:
  /// Without references, only trees can be written.
  explicit Writer(std::string& bytes, const platform::References* references = nullptr)
      : mBytes(bytes), mIsTree(references == nullptr) {
    mBytes.assign(1, kFormat);
    if (mIsTree) return;
    for (std::size_t index = 0; index < references->size(); ++index)
      std::visit([&](const auto& reference) { mReferences.emplace(&*reference, index); }, (*references)[index]);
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
    if (mIsTree && !std::isfinite(number)) throw Error("a message can't contain the number " + numberText(number));
    put(Double);
    putBytes(&number, sizeof number);
  }

  void writeWhole(std::uint64_t number, Tag range = Whole) {
    if (range == Whole && number < ShortText) return put(number);
    const std::size_t size = (std::bit_width(number) + 7) / 8;
    put(range + size);
    putBytes(&number, size);
  }

  void writeHeader(Tag range, Tag tag, std::size_t number) {
    if (number < kRange) return put(range + number);
    put(tag);
    writeWhole(number);
  }

  void countPart() {
    if (mIsTree && ++mParts > kMaxParts) throw Error("a message can't have more than a million records and texts");
  }

  void writeText(std::string_view text) {
    countPart();
    writeHeader(ShortText, Text, text.size());
    mBytes.append(text);
  }

  void writeRecord(const Record& record) {
    if (!mIsTree && writeReference(record)) return;
    countPart();
    if (++mDepth > kMaxDepth) throw Error("a record that contains itself, or is nested too deeply, can't be encoded");
    if (record.count() == record.length()) {
      writeHeader(ShortList, List, record.length());
      for (const Value& value : record.positions()) write(value);
    } else if (record.length() == 0 && record.keys()->areNames() && record.fields().size() <= 64) {
      writeShape(record);
      for (const Value& value : record.fields())
        if (!value.isAbsent()) write(value);
    } else {
      writeMap(record);
    }
    --mDepth;
  }

  void writeShape(const Record& record) {
    std::uint64_t present = 0;
    for (const Value& value : record.fields()) present = present << 1 | !value.isAbsent();
    const auto [known, isNew] = mShapes.try_emplace({record.keys(), present}, mShapes.size());
    if (!isNew) return writeHeader(ShortShape, Shape, known->second);
    put(NewShape);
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

  /// Writes a reference if the reader already has the record. Returns whether it does.
  bool writeReference(const Record& record) {
    const auto writeIndex = [this](Tag tag, std::size_t index) {
      put(tag);
      writeWhole(index);
      return true;
    };
    if (const auto found = mReferences.find(&record); found != mReferences.end())
      return writeIndex(Reference, found->second);
    const auto [started, isNew] = mStarted.try_emplace(&record, mStarted.size());
    if (!isNew) return writeIndex(BackReference, started->second);
    if (const auto bound = mReferences.find(record.boundClass); bound != mReferences.end())
      writeIndex(BoundClass, bound->second);
    return false;
  }

  std::string& mBytes;
  const bool mIsTree;
  int mDepth = 0;
  std::size_t mParts = 0;
  /// By the record's hidden class, and a bit for each of its keys that is present.
  boost::unordered_flat_map<std::pair<const Keys*, std::uint64_t>, std::size_t> mShapes;
  boost::unordered_flat_map<const void*, std::size_t> mReferences;
  boost::unordered_flat_map<const Record*, std::size_t> mStarted;
};

/// Reads untrusted bytes. An error discards the remaining bytes, so that everything after it fails immediately.
class Reader {
 public:
  /// Without references, only trees can be read.
  explicit Reader(std::string_view bytes, const platform::References* references = nullptr)
      : mBytes(bytes), mReferences(references) {}

  std::optional<Value> readAll() {
    if (!mBytes.starts_with(kFormat)) return {};
    mBytes.remove_prefix(1);
    Value value = read();
    if (!mFailed && mBytes.empty()) return value;
    for (const RecordRef& started : mStarted) started->clear();  // breaks reference cycles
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

  /// Called before memory is reserved for values. Each takes at least one byte, so there can't be more of them than
  /// bytes left.
  bool expect(std::size_t values) {
    if (values > mBytes.size() || mExpected + values > mBytes.size()) fail();
    if (!mFailed) mExpected += values;
    return !mFailed;
  }

  Value read() {
    --mExpected;
    const auto tag = takeAs<std::uint8_t>();
    if (tag < ShortText) return tag;
    if (tag < ShortList) return readText(tag - ShortText);
    if (tag < ShortShape) return readRecord(List, tag - ShortList);
    if (tag < Whole) return readRecord(Shape, tag - ShortShape);
    if (tag < Negative) return takeAs<std::uint64_t>(tag - Whole);
    if (tag < Absent) return -static_cast<double>(takeAs<std::uint64_t>(tag - Negative));
    switch (tag) {
      case Absent: return {};
      case False: return false;
      case True: return true;
      case Double: return readDouble();
      case Text: return readText(readWhole());
      case List:
      case Shape:
      case NewShape:
      case Map: return readRecord(Tag(tag), readWhole());
      case BackReference: return readBackReference();
      case Reference: return readRecordReference();
      case BoundClass: return readBoundClass();
    }
    return fail();
  }

  /// Messages can't contain NaN or infinity.
  Value readDouble() {
    const auto number = takeAs<double>();
    return mReferences != nullptr || std::isfinite(number) ? Value(number) : fail();
  }

  std::size_t readWhole() {
    const auto tag = takeAs<std::uint8_t>();
    if (tag < ShortText) return tag;
    if (tag < Whole || tag >= Negative) fail();
    return takeAs<std::uint64_t>(tag % 8);
  }

  bool hasTooManyParts() { return mReferences == nullptr && ++mParts > kMaxParts; }

  Value readText(std::size_t size) {
    if (hasTooManyParts()) return fail();
    return take(size);
  }

  Value readRecord(Tag form, std::size_t number) {
    if (++mDepth > kMaxDepth || hasTooManyParts()) return fail();
    const RecordRef made = new Record;
    if (mReferences != nullptr) mStarted.push_back(made);
    if (form == List)
      readList(number, *made);
    else if (form == Map)
      readMap(number, *made);
    else
      readFields(form == NewShape ? readNames(number) : number, *made);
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

  /// Adds a shape and returns its index.
  std::size_t readNames(std::size_t count) {
    const KeysRef names = new Keys;
    if (expect(count)) names->reserve(count);
    for (; count != 0 && !mFailed; --count) {
      Value name = read();
      if (!name.text() || names->find(name) != Keys::kNotFound) fail();
      names->add(std::move(name));
    }
    mShapes.push_back(names);
    return mShapes.size() - 1;
  }

  void readFields(std::size_t shape, Record& into) {
    if (shape >= mShapes.size()) fail();
    if (mFailed || !expect(mShapes[shape]->size())) return;
    const KeysRef names = mShapes[shape];
    std::vector<Value> values;
    values.reserve(names->size());
    while (values.size() != names->size()) values.push_back(read());
    into.fill(names, std::move(values));
  }

  Value readBackReference() {
    const std::size_t number = readWhole();
    return number < mStarted.size() ? mStarted[number] : fail();
  }

  template <class T>
  const T* readReference() {
    const std::size_t index = readWhole();
    return mReferences != nullptr && index < mReferences->size() ? std::get_if<T>(&(*mReferences)[index]) : nullptr;
  }

  Value readRecordReference() {
    const auto* reference = readReference<RecordRef>();
    return reference != nullptr ? *reference : fail();
  }

  /// Must be followed by a new record, not by a reference.
  Value readBoundClass() {
    const auto* bound = readReference<const ClassInfo*>();
    if (bound == nullptr || !expect(1) || static_cast<std::uint8_t>(mBytes.front()) >= BackReference) return fail();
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
  std::vector<KeysRef> mShapes;
  std::vector<RecordRef> mStarted;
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
