#pragma once

#include <boost/smart_ptr/intrusive_ptr.hpp>

#include <atomic>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kx {

class Keys;
class Object;
class Record;
struct ClassInfo;

using KeysRef = boost::intrusive_ptr<Keys>;
using ObjectRef = std::shared_ptr<Object>;
using RecordRef = boost::intrusive_ptr<Record>;

/// The base of what values share, with an atomic reference count.
class RefCounted {
 public:
  void addRef() { mRefCount.fetch_add(1, std::memory_order_relaxed); }
  /// Returns whether that was the last reference.
  bool release() { return !isShared() || mRefCount.fetch_sub(1, std::memory_order_acq_rel) == 1; }
  bool isShared() const { return mRefCount.load(std::memory_order_acquire) > 1; }

 private:
  std::atomic<std::uint32_t> mRefCount = 0;
};

template <std::derived_from<RefCounted> T>
void intrusive_ptr_add_ref(T* object) {
  object->addRef();
}
template <std::derived_from<RefCounted> T>
void intrusive_ptr_release(T* object) {
  if (object->release()) delete object;
}

/// A dynamically typed value, for data without a fixed structure: messages' payloads, a host's shared stores, the
/// serialiser's input and output. A value is absent, a boolean, a number, a text, a record or an object. All numbers
/// are doubles, so 1 and 1.0 are the same value and the same key. Records and objects are shared by reference.
class Value {
 public:
  Value() = default;
  Value(bool truth) : mType(Type::Truth), mData{.truth = truth} {}
  template <class T>
    requires(std::is_arithmetic_v<T> && !std::same_as<T, bool>)
  Value(T number) : mType(Type::Number), mData{.number = static_cast<double>(number)} {}
  Value(std::string text);
  Value(std::string_view text) : Value(std::string(text)) {}
  Value(const char* text);
  Value(RecordRef record);
  template <class T>
    requires std::derived_from<T, Object>
  Value(std::shared_ptr<T> object) : Value(Type::Object, ObjectRef(std::move(object))) {}
  Value(const void*) = delete;

  Value(const Value& other) : mType(other.mType), mData(other.mData) {
    if (isRefCounted()) mData.shared->addRef();
  }
  Value(Value&& other) noexcept : mType(std::exchange(other.mType, Type::Absent)), mData(other.mData) {}
  Value& operator=(Value other) noexcept {
    std::swap(mType, other.mType);
    std::swap(mData, other.mData);
    return *this;
  }
  ~Value() {
    if (isRefCounted() && mData.shared->release()) destroy();
  }

  bool isAbsent() const { return mType == Type::Absent; }
  /// False if the value is absent or false.
  bool isTrue() const { return mType == Type::Truth ? mData.truth : !isAbsent(); }

  // The value as one type; null if it has another.
  const bool* truth() const { return mType == Type::Truth ? &mData.truth : nullptr; }
  const double* number() const { return mType == Type::Number ? &mData.number : nullptr; }
  const std::string* text() const { return mType == Type::Text ? &as<SharedText>().text : nullptr; }
  Record* record() const { return mType == Type::Record ? &as<Record>() : nullptr; }
  ObjectRef object() const { return mType == Type::Object ? as<SharedObject>().object : nullptr; }

  /// "nil", "boolean", "number", "string", "table" or "userdata".
  const char* typeName() const;

  /// Numbers and texts are compared by value, records and objects by identity.
  friend bool operator==(const Value& a, const Value& b);

 private:
  enum class Type : std::uint8_t { Absent, Truth, Number, Text, Record, Object };
  union Data {
    bool truth;
    double number;
    RefCounted* shared;
  };
  struct SharedText : RefCounted {
    explicit SharedText(std::string made) : text(std::move(made)) {}
    const std::string text;
  };
  struct SharedObject : RefCounted {
    explicit SharedObject(ObjectRef made) : object(std::move(made)) {}
    const ObjectRef object;
  };

  Value(Type type, ObjectRef object);
  bool isRefCounted() const { return mType >= Type::Text; }
  template <class T>
  T& as() const {
    return static_cast<T&>(*mData.shared);
  }
  void destroy();

  Type mType = Type::Absent;
  Data mData{};
};

/// Formats a number: 20, 6.1, -1.5e+30.
std::string numberText(double number);
/// Converts a value to text. A record or an object becomes its type and address.
std::string textOf(const Value& value);

/// The keys of a record, each with an index into the record's fields: a hidden class. Records that got the same keys in
/// the same order share them, unless there are many. Shared keys are immutable.
class Keys : public RefCounted {
 public:
  static constexpr std::uint32_t kNotFound = ~std::uint32_t{0};

  std::size_t size() const { return mKeys.size(); }
  const Value& operator[](std::size_t place) const { return mKeys[place]; }
  std::uint32_t find(const Value& key) const { return findAs(key); }
  std::uint32_t find(std::string_view key) const { return findAs(key); }
  bool holdNumbers() const { return mHoldNumbers; }
  /// Whether all keys are texts.
  bool areNames() const { return mAreNames; }

  void reserve(std::size_t keys) { mKeys.reserve(keys); }
  /// Adds a new key. The keys must not be shared.
  void add(Value key);
  /// The given keys, which may be null, and one more.
  static KeysRef with(const KeysRef& keys, const Value& key);

 private:
  template <class Key>
  std::uint32_t findAs(const Key& key) const;
  void index(std::uint32_t place);

  std::vector<Value> mKeys;
  std::vector<std::uint32_t> mIndex;  // hash table into mKeys, once there are many
  bool mHoldNumbers = false;
  bool mAreNames = true;
};

/// A map from values to values that also serves as a list, whose positions count from 1. The iteration order is that of
/// the positions, followed by the other keys in insertion order. Code that builds a record with a reference cycle must
/// break the cycle with `clear`, or the record leaks.
class Record : public RefCounted {
 public:
  struct Field {
    Value key;
    Value value;
  };

  Record() = default;
  Record(std::initializer_list<Field> fields);
  Record(const Record&) = delete;
  Record& operator=(const Record&) = delete;

  /// The value under a key, or an absent one.
  const Value& get(const Value& key) const;
  template <std::convertible_to<std::string_view> T>
  const Value& get(const T& key) const {
    return named(key);
  }
  template <std::integral T>
    requires(!std::same_as<T, bool>)
  const Value& get(T position) const {
    return at(static_cast<double>(position));
  }

  /// Storing an absent value removes the key. Throws if the key is absent or NaN.
  void set(Value key, Value value);
  /// Adds a value after the last position.
  void append(Value value) { setPosition(mList.size() + 1, std::move(value)); }
  void reserve(std::size_t positions, std::size_t fields);
  void clear();
  /// Sets all keys and values of an empty record at once.
  void fill(KeysRef keys, std::vector<Value> values);

  /// The number of keys.
  std::size_t count() const { return mPositionCount + mFieldCount; }
  /// The last position of the list part.
  std::size_t length() const { return mList.size(); }

  // The internal representation: the values by position, and those of the other keys by index in `keys`. Removed values
  // are absent.
  std::span<const Value> positions() const { return mList; }
  const Keys* keys() const { return mKeys.get(); }
  std::span<const Value> fields() const { return mFields; }

  /// Iterators stay valid while values are replaced or removed. Keys that are added during an iteration may be skipped.
  class Iterator {
   public:
    struct Entry {
      const Value& key;
      const Value& value;
    };
    Entry operator*() const;
    Iterator& operator++();
    bool operator==(std::default_sentinel_t) const { return !mInList && mPlace >= mRecord->mFields.size(); }

   private:
    friend class Record;
    explicit Iterator(const Record* record) : mRecord(record) { skipRemoved(); }
    void skipRemoved();
    const Record* mRecord;
    std::size_t mPlace = 0;
    bool mInList = true;
    Value mPosition;
  };
  Iterator begin() const { return Iterator(this); }
  std::default_sentinel_t end() const { return {}; }

  /// The class whose instance this record describes, if any. Copies keep it.
  const ClassInfo* boundClass = nullptr;

 private:
  const Value& at(double position) const;
  const Value& named(std::string_view key) const;
  void setPosition(std::size_t position, Value value);
  void setField(Value key, Value value);
  void addKey(Value key);
  void takeFollowingPositions();

  std::uint32_t mPositionCount = 0;  // without gaps
  std::uint32_t mFieldCount = 0;     // without removed ones
  KeysRef mKeys;
  std::vector<Value> mList;
  std::vector<Value> mFields;
};

inline RecordRef record(std::initializer_list<Record::Field> fields = {}) { return new Record(fields); }
RecordRef list(std::initializer_list<Value> values);

}  // namespace kx
