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

/// What values share. It counts its holders, in any thread.
class Held {
 public:
  void hold() { mHolders.fetch_add(1, std::memory_order_relaxed); }
  /// Whether that was the last holder.
  bool letGo() { return !isShared() || mHolders.fetch_sub(1, std::memory_order_acq_rel) == 1; }
  bool isShared() const { return mHolders.load(std::memory_order_acquire) > 1; }

 private:
  std::atomic<std::uint32_t> mHolders = 0;
};

template <std::derived_from<Held> T>
void intrusive_ptr_add_ref(T* held) {
  held->hold();
}
template <std::derived_from<Held> T>
void intrusive_ptr_release(T* held) {
  if (held->letGo()) delete held;
}

/// One value of data whose shape is open: a message's payload, a host's shared store, what the serialiser reads.
/// A value is absent, a truth value, a number, a text, a record or an object. Every number is a double, so 1 and 1.0
/// are the same value and the same key. Records and objects are shared by reference.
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
    if (isHeld()) mData.held->hold();
  }
  Value(Value&& other) noexcept : mType(std::exchange(other.mType, Type::Absent)), mData(other.mData) {}
  Value& operator=(Value other) noexcept {
    std::swap(mType, other.mType);
    std::swap(mData, other.mData);
    return *this;
  }
  ~Value() {
    if (isHeld() && mData.held->letGo()) destroy();
  }

  bool isAbsent() const { return mType == Type::Absent; }
  /// Absent and false are untrue, everything else is true.
  bool isTrue() const { return mType == Type::Truth ? mData.truth : !isAbsent(); }

  /// Whoever reads a value says which type it wants, and gets that or nothing.
  const bool* truth() const { return mType == Type::Truth ? &mData.truth : nullptr; }
  const double* number() const { return mType == Type::Number ? &mData.number : nullptr; }
  const std::string* text() const { return mType == Type::Text ? &as<HeldText>().text : nullptr; }
  Record* record() const { return mType == Type::Record ? &as<Record>() : nullptr; }
  ObjectRef object() const { return mType == Type::Object ? as<HeldObject>().object : nullptr; }

  /// "nil", "boolean", "number", "string", "table" or "userdata".
  const char* typeName() const;

  /// The same number or text, or the same record or object.
  friend bool operator==(const Value& a, const Value& b);

 private:
  enum class Type : std::uint8_t { Absent, Truth, Number, Text, Record, Object };
  union Data {
    bool truth;
    double number;
    Held* held;
  };
  struct HeldText : Held {
    explicit HeldText(std::string made) : text(std::move(made)) {}
    const std::string text;
  };
  struct HeldObject : Held {
    explicit HeldObject(ObjectRef made) : object(std::move(made)) {}
    const ObjectRef object;
  };

  Value(Type type, ObjectRef object);
  bool isHeld() const { return mType >= Type::Text; }
  template <class T>
  T& as() const {
    return static_cast<T&>(*mData.held);
  }
  void destroy();

  Type mType = Type::Absent;
  Data mData{};
};

/// A number as people write it: 20, 6.1, -1.5e+30.
std::string numberText(double number);
/// A number or a text as text, a record or an object as its type and address.
std::string textOf(const Value& value);

/// The keys of records, each with a place. Records that were given the same keys in the same order share them, unless
/// they are many. Keys change only while one record has them for itself.
class Keys : public Held {
 public:
  static constexpr std::uint32_t kNowhere = ~std::uint32_t{0};

  std::size_t size() const { return mKeys.size(); }
  const Value& operator[](std::size_t place) const { return mKeys[place]; }
  std::uint32_t find(const Value& key) const { return findAs(key); }
  std::uint32_t find(std::string_view key) const { return findAs(key); }
  bool holdNumbers() const { return mHoldNumbers; }
  /// Whether all of them are texts.
  bool areNames() const { return mAreNames; }

  void reserve(std::size_t keys) { mKeys.reserve(keys); }
  /// Adds a key that isn't there yet.
  void add(Value key);
  /// The same keys, or none, and one more.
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

/// A map from values to values that also serves as a list, whose positions count from 1.
/// It is walked in the order of its positions, then in the order in which its other keys were first set.
/// Whoever builds a record that contains itself breaks the circle when it is done with it (`clear`).
class Record : public Held {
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

  /// Storing an absent value removes the key. An absent key, or one that is not a number, raises an error.
  void set(Value key, Value value);
  /// Puts a value behind the last position.
  void append(Value value) { setPosition(mList.size() + 1, std::move(value)); }
  void reserve(std::size_t positions, std::size_t fields);
  void clear();
  /// Gives an empty record all its keys at once, with a value for each.
  void fill(KeysRef keys, std::vector<Value> values);

  /// The number of keys.
  std::size_t count() const { return mPositionCount + mFieldCount; }
  /// The last position of the list part.
  std::size_t length() const { return mList.size(); }

  /// The record as it is stored: the values of its positions, and those of its other keys by the keys' places. What was
  /// removed is absent there.
  std::span<const Value> positions() const { return mList; }
  const Keys* keys() const { return mKeys.get(); }
  std::span<const Value> fields() const { return mFields; }

  /// A walk stays valid while values are replaced or removed; when keys are added during it, it may miss some.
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

  /// The class whose instance this record describes, if any; copies carry it over.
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
