#pragma once

#include "base/codes.hpp"
#include "base/error.hpp"
#include "base/value.hpp"

#include <boost/describe.hpp>
#include <boost/mp11/algorithm.hpp>

#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <span>

/// Between structs whose fields are described once (`BOOST_DESCRIBE_STRUCT`) and values. Rows are read, records built,
/// objects serialised and fields found by name through these two functions:
///   toValue(x)            the value of a struct, a list, a code, a number or a text
///   fromValue<T>(value)   the other way; raises an error that names the field and what is wrong with it
/// A type of its own form has the members `Value toValue() const` and `static T fromValue(const Value&)`.
namespace kx {

namespace convert {

template <class T>
concept Described = boost::describe::has_describe_members<T>::value && !std::is_union_v<T>;
template <class T>
concept WritesItself = requires(const T& made) {
  { made.toValue() } -> std::convertible_to<Value>;
};
template <class T>
concept ReadsItself = requires(const Value& value) {
  { T::fromValue(value) } -> std::convertible_to<T>;
};

template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};
template <class T>
struct IsVector : std::false_type {};
template <class T, class Allocator>
struct IsVector<std::vector<T, Allocator>> : std::true_type {};
template <class T>
struct IsArray : std::false_type {};
template <class T, std::size_t N>
struct IsArray<std::array<T, N>> : std::true_type {};
template <class T>
struct IsMap : std::false_type {};
template <class K, class V, class... Rest>
struct IsMap<std::map<K, V, Rest...>> : std::true_type {};

template <class T>
struct IsShared : std::false_type {};
template <class T>
struct IsShared<std::shared_ptr<T>> : std::true_type {};

/// Leads an error from inside a value by the name of the part that it is about.
[[noreturn]] void throwWithin(const std::string& part, const Error& error);

/// Runs what reads a part of a value.
template <class Read>
decltype(auto) within(const std::string& part, Read read) {
  try {
    return read();
  } catch (const Error& error) {
    throwWithin(part, error);
  }
}

/// A field's name as data has it: the field `class_` is "class" there.
constexpr std::string_view nameOf(const char* field) {
  std::string_view name = field;
  if (name.ends_with('_')) name.remove_suffix(1);
  return name;
}

[[noreturn]] void wrongType(const char* wanted, const Value& value);
[[noreturn]] void wrongValue(const std::string& problem);
const Record& recordOf(const Value& value);

/// How the described fields of a struct are reached without its type, its bases' first.
struct Getter {
  std::string_view name;
  Value (*get)(const void* object);
};
struct Setter {
  std::string_view name;
  void (*set)(void* object, const Value& value);
};
template <class T>
std::span<const Getter> gettersOf();
template <class T>
std::span<const Setter> settersOf();

Value getFields(const void* object, std::span<const Getter> fields);
/// An unknown field is an error.
void setFields(void* object, std::span<const Setter> fields, const Record& record);

std::int64_t readCode(const Value& value, std::span<const Code> codes);
/// The number, if it is whole and within these bounds.
double readWhole(double number, double least, double above);
const Record& listOf(const Value& value, std::size_t atMost);

}  // namespace convert

template <class T>
Value toValue(const T& x) {
  using namespace convert;
  if constexpr (WritesItself<T>) {
    return x.toValue();
  } else if constexpr (std::is_enum_v<T>) {
    return static_cast<double>(x);
  } else if constexpr (std::is_constructible_v<Value, const T&>) {
    return Value(x);
  } else if constexpr (IsOptional<T>::value) {
    return x ? kx::toValue(*x) : Value();
  } else if constexpr (IsVector<T>::value || IsArray<T>::value) {
    RecordRef made = new Record;
    made->reserve(x.size(), 0);
    std::size_t position = 0;
    for (const auto& element : x) {
      Value slot = kx::toValue(element);
      made->set(++position, slot.isAbsent() ? Value(false) : std::move(slot));  // an empty one, which keeps its place
    }
    return made;
  } else if constexpr (IsMap<T>::value) {
    RecordRef made = new Record;
    for (const auto& [key, element] : x) made->set(kx::toValue(key), kx::toValue(element));
    return made;
  } else {
    static_assert(Described<T>, "describe the fields of this type with BOOST_DESCRIBE_STRUCT");
    return getFields(&x, gettersOf<T>());
  }
}

template <class T>
T fromValue(const Value& value);

namespace convert {

/// One of a list; false stands for an empty one.
template <class T>
T fromSlot(const Value& value) {
  if constexpr (IsOptional<T>::value && !std::same_as<T, std::optional<bool>>)
    if (value == Value(false)) return {};
  return kx::fromValue<T>(value);
}

}  // namespace convert

template <class T>
T fromValue(const Value& value) {
  using namespace convert;
  if constexpr (ReadsItself<T>) {
    return T::fromValue(value);
  } else if constexpr (std::same_as<T, Value>) {
    return value;
  } else if constexpr (std::same_as<T, bool>) {
    if (const bool* truth = value.truth()) return *truth;
    wrongType("true or false", value);
  } else if constexpr (std::is_integral_v<T>) {
    using Limits = std::numeric_limits<T>;
    const double* number = value.number();
    if (number == nullptr) wrongType("a number", value);
    return static_cast<T>(readWhole(*number, static_cast<double>(Limits::min()), std::ldexp(1.0, Limits::digits)));
  } else if constexpr (std::is_floating_point_v<T>) {
    if (const double* number = value.number()) return static_cast<T>(*number);
    wrongType("a number", value);
  } else if constexpr (IsCode<T>) {
    return static_cast<T>(readCode(value, codesOf<T>()));
  } else if constexpr (std::same_as<T, std::string>) {
    if (const std::string* text = value.text()) return *text;
    wrongType("a text", value);
  } else if constexpr (std::same_as<T, RecordRef>) {
    if (Record* record = value.record()) return record;
    wrongType("a record", value);
  } else if constexpr (IsShared<T>::value) {
    T object = std::dynamic_pointer_cast<typename T::element_type>(value.object());
    if (object == nullptr && value.isTrue()) wrongType("an object of another class", value);
    return object;
  } else if constexpr (IsOptional<T>::value) {
    if (value.isAbsent()) return {};
    return kx::fromValue<typename T::value_type>(value);
  } else if constexpr (IsVector<T>::value || IsArray<T>::value) {
    T made{};
    const Record& record = listOf(value, IsArray<T>::value ? made.size() : ~std::size_t{0});
    if constexpr (IsVector<T>::value) made.resize(record.length());
    std::size_t at = 0;
    try {
      for (; at < record.length(); ++at) made[at] = fromSlot<typename T::value_type>(record.get(at + 1));
    } catch (const Error& error) {
      throwWithin("[" + std::to_string(at + 1) + "]", error);
    }
    return made;
  } else if constexpr (IsMap<T>::value) {
    T made;
    for (const auto& [key, element] : recordOf(value)) {
      try {
        made.emplace(kx::fromValue<typename T::key_type>(key), kx::fromValue<typename T::mapped_type>(element));
      } catch (const Error& error) {
        throwWithin("[" + textOf(key) + "]", error);
      }
    }
    return made;
  } else {
    static_assert(Described<T>, "describe the fields of this type with BOOST_DESCRIBE_STRUCT");
    T made{};
    setFields(&made, settersOf<T>(), recordOf(value));
    return made;
  }
}

namespace convert {

template <class T>
using Fields = boost::mp11::mp_rename<
    boost::describe::describe_members<T, boost::describe::mod_any_access | boost::describe::mod_inherited>,
    boost::mp11::mp_list>;

template <class T>
std::span<const Getter> gettersOf() {
  static constexpr auto fields = []<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<Getter, sizeof...(M)>{Getter{nameOf(M::name), [](const void* object) {
                                                     const T& from = *static_cast<const T*>(object);
                                                     return kx::toValue(from.*M::pointer);
                                                   }}...};
  }(Fields<T>());
  return fields;
}

template <class T>
std::span<const Setter> settersOf() {
  static constexpr auto fields = []<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<Setter, sizeof...(M)>{Setter{nameOf(M::name), [](void* object, const Value& value) {
                                                     auto& field = static_cast<T*>(object)->*M::pointer;
                                                     using Field = std::remove_reference_t<decltype(field)>;
                                                     field = kx::fromValue<Field>(value);
                                                   }}...};
  }(Fields<T>());
  return fields;
}

}  // namespace convert

/// Puts the fields of a record into a struct. What the record leaves out keeps its value; a field that the struct
/// doesn't have is an error.
template <convert::Described T>
void readFields(const Record& record, T& into) {
  convert::setFields(&into, convert::settersOf<T>(), record);
}

}  // namespace kx
