#include "base/value.hpp"

#include "base/error.hpp"

#include <boost/unordered/unordered_flat_map.hpp>
#include <fmt/core.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <random>

namespace kx {

/// The hash is seeded against collision attacks, since keys can come from a peer. Inline, so that reloaded code uses
/// the same seed.
inline std::uint64_t hashSeed() {
  static const std::uint64_t seed = std::random_device{}() * 0x9e3779b97f4a7c15ull + std::random_device{}();
  return seed;
}

namespace {

const Value kAbsent;

/// Up to this many keys are shared between records, and searched linearly.
constexpr std::size_t kFewKeys = 24;

/// Each thread caches texts up to this size. Longer ones could come from a peer and fill the memory.
constexpr std::size_t kShortText = 32;

bool isShort(const Value& key) { return key.text() == nullptr || key.text()->size() <= kShortText; }

std::uint64_t fold(std::uint64_t a, std::uint64_t b) {
  const auto product = static_cast<unsigned __int128>(a) * b;
  return static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64);
}

std::uint64_t hash(std::uint64_t word) { return fold(word ^ hashSeed(), 0xe7037ed1a0b428dbull); }

std::uint64_t hash(std::string_view text) {
  const std::uint64_t seed = hashSeed();
  std::uint64_t state = seed ^ text.size();
  while (!text.empty()) {
    std::uint64_t word = 0;
    const std::size_t taken = std::min(text.size(), sizeof word);
    std::memcpy(&word, text.data(), taken);
    state = fold(state ^ word, 0xa0761d6478bd642full) + seed;
    text.remove_prefix(taken);
  }
  return state;
}

std::uint64_t hash(const Value& key) {
  if (const auto* text = key.text()) return hash(std::string_view(*text));
  if (const auto* number = key.number()) return hash(std::bit_cast<std::uint64_t>(*number + 0.0));
  if (const auto* truth = key.truth()) return hash(std::uint64_t{*truth});
  if (const auto* record = key.record()) return hash(std::bit_cast<std::uintptr_t>(record));
  return hash(std::bit_cast<std::uintptr_t>(key.object().get()));
}

bool same(const Value& key, const Value& wanted) { return key == wanted; }
bool same(const Value& key, std::string_view wanted) { return key.text() && *key.text() == wanted; }

/// 0 if the number isn't a valid position.
std::size_t positionOf(double number) {
  return number >= 1 && number < 4294967296.0 && number == std::floor(number) ? static_cast<std::size_t>(number) : 0;
}

}  // namespace

Value::Value(std::string text) : mType(Type::Text), mData{.shared = new SharedText(std::move(text))} {
  mData.shared->addRef();
}

/// String literals are few and recur, so each thread caches the most recent ones.
Value::Value(const char* text) {
  const std::string_view wanted = text;
  thread_local std::vector<Value> known(256, Value(std::string()));
  Value& place = known[hash(wanted) % known.size()];
  const bool isKept = wanted.size() <= kShortText;
  if (isKept && *place.text() != wanted) place = wanted;
  *this = isKept ? place : Value(wanted);
}

Value::Value(RecordRef record) : mType(record ? Type::Record : Type::Absent), mData{.shared = record.detach()} {}

Value::Value(Type type, ObjectRef object) {
  if (object == nullptr) return;
  mType = type;
  mData.shared = new SharedObject(std::move(object));
  mData.shared->addRef();
}

void Value::destroy() {
  if (mType == Type::Text)
    delete &as<SharedText>();
  else if (mType == Type::Record)
    delete &as<Record>();
  else
    delete &as<SharedObject>();
}

bool operator==(const Value& a, const Value& b) {
  if (a.mType != b.mType) return false;
  if (const auto* number = a.number()) return *number == *b.number();
  if (const auto* truth = a.truth()) return *truth == *b.truth();
  if (a.isAbsent() || a.mData.shared == b.mData.shared) return true;
  if (const auto* text = a.text()) return *text == *b.text();
  return !a.record() && a.object() == b.object();
}

const char* Value::typeName() const {
  constexpr const char* names[] = {"nil", "boolean", "number", "string", "table", "userdata"};
  return names[static_cast<int>(mType)];
}

std::string numberText(double number) {
  if (number == std::floor(number) && std::abs(number) < 1e15) return fmt::format("{:d}", std::llround(number));
  return fmt::format("{:.14g}", number);
}

std::string textOf(const Value& value) {
  if (const auto* text = value.text()) return *text;
  if (const auto* number = value.number()) return numberText(*number);
  if (const auto* truth = value.truth()) return *truth ? "true" : "false";
  if (value.isAbsent()) return value.typeName();
  const void* address = value.record() ? static_cast<const void*>(value.record()) : value.object().get();
  return fmt::format("{}: {}", value.typeName(), address);
}

template <class Key>
std::uint32_t Keys::findAs(const Key& key) const {
  if (mIndex.empty()) {
    for (std::uint32_t place = 0; place < mKeys.size(); ++place)
      if (same(mKeys[place], key)) return place;
    return kNotFound;
  }
  const std::size_t mask = mIndex.size() - 1;
  for (std::size_t slot = hash(key) & mask; mIndex[slot] != kNotFound; slot = (slot + 1) & mask)
    if (same(mKeys[mIndex[slot]], key)) return mIndex[slot];
  return kNotFound;
}
template std::uint32_t Keys::findAs(const Value& key) const;
template std::uint32_t Keys::findAs(const std::string_view& key) const;

void Keys::add(Value key) {
  mHoldNumbers = mHoldNumbers || key.number() != nullptr;
  mAreNames = mAreNames && key.text();
  mKeys.push_back(std::move(key));
  if (mKeys.size() <= kFewKeys) return;
  if (mKeys.size() * 2 <= mIndex.size()) return index(static_cast<std::uint32_t>(mKeys.size() - 1));
  mIndex.assign(std::bit_ceil(mKeys.size() * 4), kNotFound);
  for (std::uint32_t place = 0; place < mKeys.size(); ++place) index(place);
}

void Keys::index(std::uint32_t place) {
  const std::size_t mask = mIndex.size() - 1;
  std::size_t slot = hash(mKeys[place]) & mask;
  while (mIndex[slot] != kNotFound) slot = (slot + 1) & mask;
  mIndex[slot] = place;
}

/// Each thread caches the transitions from one set of keys to the next. Names recur, other keys often don't, so the two
/// have separate caches.
KeysRef Keys::with(const KeysRef& keys, const Value& key) {
  struct Transition {
    KeysRef from, to;
  };
  thread_local boost::unordered_flat_map<std::uint64_t, Transition> byName, byOther;
  auto& cache = key.text() ? byName : byOther;
  if (cache.size() == 4096) cache.clear();
  Transition& cached = cache[hash(key) ^ hash(std::bit_cast<std::uintptr_t>(keys.get()))];
  if (cached.to != nullptr && cached.from == keys && cached.to->mKeys.back() == key) return cached.to;

  const KeysRef to = new Keys;
  if (keys != nullptr)
    for (const Value& known : keys->mKeys) to->add(known);
  to->add(key);
  if (std::ranges::all_of(to->mKeys, isShort)) cached = {keys, to};
  return to;
}

Record::Record(std::initializer_list<Field> fields) {
  reserve(0, fields.size());
  for (const Field& field : fields) set(field.key, field.value);
}

RecordRef list(std::initializer_list<Value> values) {
  RecordRef made = new Record;
  made->reserve(values.size(), 0);
  for (const Value& value : values) made->append(value);
  return made;
}

void Record::reserve(std::size_t positions, std::size_t fields) {
  mList.reserve(positions);
  mFields.reserve(fields);
}

void Record::clear() {
  const KeysRef keys = std::move(mKeys);  // released last: a value's destructor may access this record
  const std::vector<Value> positions = std::exchange(mList, {}), fields = std::exchange(mFields, {});
  mPositionCount = mFieldCount = 0;
}

void Record::fill(KeysRef keys, std::vector<Value> values) {
  mKeys = std::move(keys);
  mFields = std::move(values);
  for (const Value& value : mFields) mFieldCount += !value.isAbsent();
  if (mKeys->holdNumbers()) takeFollowingPositions();
}

const Value& Record::at(double number) const {
  if (const std::size_t position = positionOf(number); position != 0 && position <= mList.size())
    return mList[position - 1];
  if (mKeys == nullptr || !mKeys->holdNumbers()) return kAbsent;
  const std::uint32_t place = mKeys->find(Value(number));
  return place == Keys::kNotFound ? kAbsent : mFields[place];
}

const Value& Record::get(const Value& key) const {
  if (const auto* number = key.number()) return at(*number);
  const std::uint32_t place = mKeys ? mKeys->find(key) : Keys::kNotFound;
  return place == Keys::kNotFound ? kAbsent : mFields[place];
}

const Value& Record::named(std::string_view key) const {
  const std::uint32_t place = mKeys ? mKeys->find(key) : Keys::kNotFound;
  return place == Keys::kNotFound ? kAbsent : mFields[place];
}

void Record::set(Value key, Value value) {
  if (const auto* number = key.number()) {
    if (std::isnan(*number)) throw Error("a record's key can't be NaN");
    const std::size_t position = positionOf(*number);
    if (position != 0 && position <= mList.size() + 1) return setPosition(position, std::move(value));
  } else if (key.isAbsent()) {
    throw Error("a record's key can't be absent");
  }
  setField(std::move(key), std::move(value));
}

void Record::setPosition(std::size_t position, Value value) {
  if (position == mList.size() + 1) {
    if (value.isAbsent()) return;
    mList.push_back(std::move(value));
    ++mPositionCount;
    if (mKeys != nullptr && mKeys->holdNumbers()) takeFollowingPositions();
    return;
  }
  Value& place = mList[position - 1];
  mPositionCount += !value.isAbsent();
  mPositionCount -= !place.isAbsent();
  place = std::move(value);
  while (!mList.empty() && mList.back().isAbsent()) mList.pop_back();
}

/// Moves numeric fields that now continue the list into it. They were set before the positions in front of them.
void Record::takeFollowingPositions() {
  for (;;) {
    const std::uint32_t next = mKeys->find(Value(mList.size() + 1));
    if (next == Keys::kNotFound || mFields[next].isAbsent()) return;
    mList.push_back(std::exchange(mFields[next], {}));
    ++mPositionCount;
    --mFieldCount;
  }
}

void Record::setField(Value key, Value value) {
  std::uint32_t place = mKeys ? mKeys->find(key) : Keys::kNotFound;
  if (place == Keys::kNotFound) {
    if (value.isAbsent()) return;
    addKey(std::move(key));
    mFields.push_back(std::move(value));
    ++mFieldCount;
    return;
  }
  mFieldCount += !value.isAbsent();
  mFieldCount -= !mFields[place].isAbsent();
  mFields[place] = std::move(value);
}

/// Removed fields keep their places, so that iterators stay valid, until the record needs its own keys or would have to
/// grow although over a quarter of its fields are removed.
void Record::addKey(Value key) {
  const bool isShared = mKeys == nullptr || mKeys->isShared();
  const bool isPlain = key.text() != nullptr || key.number() != nullptr;
  if (isShared && isPlain && mFields.size() < kFewKeys) {
    mKeys = Keys::with(mKeys, key);
    return;
  }
  const bool isCrowded = mFields.size() == mFields.capacity() && mFieldCount < mFields.size() / 4 * 3;
  if (isShared || isCrowded) {
    const KeysRef own = new Keys;
    for (std::size_t place = 0; place < mFields.size(); ++place)
      if (!mFields[place].isAbsent()) own->add((*mKeys)[place]);
    std::erase_if(mFields, [](const Value& value) { return value.isAbsent(); });
    mKeys = own;
  }
  mKeys->add(std::move(key));
}

Record::Iterator::Entry Record::Iterator::operator*() const {
  if (mInList) return {mPosition, mRecord->mList[mPlace]};
  return {(*mRecord->mKeys)[mPlace], mRecord->mFields[mPlace]};
}

Record::Iterator& Record::Iterator::operator++() {
  ++mPlace;
  skipRemoved();
  return *this;
}

void Record::Iterator::skipRemoved() {
  if (mInList) {
    const auto& list = mRecord->mList;
    while (mPlace < list.size() && list[mPlace].isAbsent()) ++mPlace;
    if (mPlace < list.size()) {
      mPosition = mPlace + 1;
      return;
    }
    mInList = false;
    mPlace = 0;
  }
  const auto& fields = mRecord->mFields;
  while (mPlace < fields.size() && fields[mPlace].isAbsent()) ++mPlace;
}

}  // namespace kx
