#pragma once

#include "base/codes.hpp"
#include "base/error.hpp"
#include "base/state_layout.hpp"
#include "base/value.hpp"

#include <boost/describe.hpp>
#include <boost/mp11/algorithm.hpp>

#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <span>

/// Converts between values and C++ types, including structs whose fields are described with `BOOST_DESCRIBE_STRUCT`:
///   toValue(x)            from a struct, a list, a map, a code, a number or a text
///   fromValue<T>(value)   the reverse; throws an error that names the field and the problem
/// A type can define its own conversion: `Value toValue() const` and `static T fromValue(const Value&)`.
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

// Categories of composite types, for code that traverses a type.
template <class T>
concept IsOptional = requires(T& x) { x.emplace(), x.has_value(); };
template <class T>
concept IsMap = requires { typename T::mapped_type; };
template <class T>
concept IsList =
    !IsMap<T> && !std::same_as<T, std::string> && requires(T& x) { typename T::value_type; x[0], x.size(); };
template <class T>
concept IsArray = IsList<T> && requires { std::tuple_size<T>::value; };
/// A reference to a row of another table (`Id`).
template <class T>
concept IsRowId = requires { T::kTable; };

/// Rethrows an error from a part of a value, prefixed with the part's name.
[[noreturn]] void throwWithin(const std::string& part, const Error& error);

/// Runs a function that reads a part of a value, and adds the part's name to its errors.
template <class Read>
decltype(auto) within(const std::string& part, Read read) {
  try {
    return read();
  } catch (const Error& error) {
    throwWithin(part, error);
  }
}

/// The name of a field in data: `class_` is "class".
constexpr std::string_view nameOf(const char* field) {
  std::string_view name = field;
  if (name.ends_with('_')) name.remove_suffix(1);
  return name;
}

[[noreturn]] void wrongType(const char* expected, const Value& value);
[[noreturn]] void wrongValue(const std::string& problem);
const Record& recordOf(const Value& value);

/// Type-erased access to the described fields of a struct. Those of its bases come first.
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
/// Throws if a field is unknown.
void setFields(void* object, std::span<const Setter> fields, const Record& record);

/// Throws unless the number is whole and in the range [least, above).
double readWhole(double number, double least, double above);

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
  } else if constexpr (IsOptional<T>) {
    return x ? kx::toValue(*x) : Value();
  } else if constexpr (IsList<T>) {
    RecordRef made = new Record;
    made->reserve(x.size(), 0);
    std::size_t position = 0;
    for (const auto& element : x) {
      Value slot = kx::toValue(element);
      made->set(++position, slot.isAbsent() ? Value(false) : std::move(slot));  // false keeps an empty one's position
    }
    return made;
  } else if constexpr (IsMap<T>) {
    RecordRef made = new Record;
    for (const auto& [key, element] : x) made->set(kx::toValue(key), kx::toValue(element));
    return made;
  } else {
    static_assert(Described<T>, "describe the fields of this type with BOOST_DESCRIBE_STRUCT");
    return getFields(&x, gettersOf<T>());
  }
}

namespace convert {

/// Resizes a list.
using Resize = void (*)(void* list, std::size_t count);
template <class Source>
using ReadElement = void (*)(const Source& source, void* list, std::size_t at);
template <class Source>
using ReadEntry = void (*)(const Source& key, const Source& source, void* map);

/// Reads a part of any type. `From` is the source format: `FromValue`, or `FromJson` for the lines of tables.
template <class T, class From>
void readPart(const typename From::Source& source, void* part);

template <class Map, class From>
void readEntry(const typename From::Source& name, const typename From::Source& source, void* map) {
  typename Map::key_type key{};
  readPart<typename Map::key_type, From>(name, &key);
  readPart<typename Map::mapped_type, From>(source, &(*static_cast<Map*>(map))[key]);
}

template <class List, class From>
void resize(void* list, std::size_t count) {
  if constexpr (IsArray<List>)
    From::checkCount(count, std::tuple_size<List>::value, std::is_arithmetic_v<typename List::value_type>);
  else
    static_cast<List*>(list)->resize(count);
}

template <class List, class From>
void readElement(const typename From::Source& source, void* list, std::size_t at) {
  typename List::value_type made{};
  readPart<typename List::value_type, From>(source, &made);
  (*static_cast<List*>(list))[at] = std::move(made);
}

template <class Element>
constexpr bool kHasGaps = IsOptional<Element> && !std::same_as<Element, std::optional<bool>>;

template <class T, class From>
void readPart(const typename From::Source& source, void* part) {
  T& into = *static_cast<T*>(part);
  if constexpr (From::template kHasOwnForm<T>) {
    into = From::template own<T>(source);
  } else if constexpr (std::same_as<T, bool>) {
    into = From::truth(source);
  } else if constexpr (std::is_integral_v<T>) {
    using Limits = std::numeric_limits<T>;
    into = static_cast<T>(
        readWhole(From::number(source), static_cast<double>(Limits::min()), std::ldexp(1.0, Limits::digits)));
  } else if constexpr (std::is_floating_point_v<T>) {
    into = static_cast<T>(From::number(source));
  } else if constexpr (IsCode<T>) {
    into = static_cast<T>(From::code(source, codesOf<T>()));
  } else if constexpr (std::same_as<T, std::string>) {
    into = From::text(source);
  } else if constexpr (IsRowId<T>) {
    readPart<int, From>(source, &into.id);
  } else if constexpr (IsOptional<T>) {
    into.reset();
    if (!From::isAbsent(source)) readPart<typename T::value_type, From>(source, &into.emplace());
  } else if constexpr (IsMap<T>) {
    into.clear();
    From::readMap(source, &into, &readEntry<T, From>, std::is_integral_v<typename T::key_type>);
  } else if constexpr (IsList<T>) {
    into = T();
    From::readList(source, &into, &resize<T, From>, &readElement<T, From>, kHasGaps<typename T::value_type>);
  } else {
    static_assert(Described<T>, "describe the fields of this type with BOOST_DESCRIBE_STRUCT");
    into = T();
    From::readFields(source, into);
  }
}

template <class T>
struct IsShared : std::false_type {};
template <class T>
struct IsShared<std::shared_ptr<T>> : std::true_type {};

struct FromValue {
  using Source = Value;

  template <class T>
  static constexpr bool kHasOwnForm =
      ReadsItself<T> || std::same_as<T, Value> || std::same_as<T, RecordRef> || IsShared<T>::value;
  template <class T>
  static T own(const Value& value) {
    if constexpr (ReadsItself<T>) {
      return T::fromValue(value);
    } else if constexpr (std::same_as<T, Value>) {
      return value;
    } else if constexpr (std::same_as<T, RecordRef>) {
      return const_cast<Record*>(&recordOf(value));
    } else {
      T object = std::dynamic_pointer_cast<typename T::element_type>(value.object());
      if (object == nullptr && value.isTrue()) wrongType("an object of another class", value);
      return object;
    }
  }

  static bool isAbsent(const Value& value) { return value.isAbsent(); }
  static bool truth(const Value& value);
  static double number(const Value& value);
  static const std::string& text(const Value& value);
  static std::int64_t code(const Value& value, std::span<const Code> codes);

  /// False is an empty element, if the list can have any.
  static void readList(const Value& value, void* list, Resize resize, ReadElement<Value> read, bool hasGaps);
  /// Missing elements at the end are empty.
  static void checkCount(std::size_t count, std::size_t size, bool areNumbers);
  static void readMap(const Value& value, void* map, ReadEntry<Value> read, bool hasNumbers);
  template <class T>
  static void readFields(const Value& value, T& into) {
    setFields(&into, settersOf<T>(), recordOf(value));
  }
};

}  // namespace convert

template <class T>
T fromValue(const Value& value) {
  T made{};
  convert::readPart<T, convert::FromValue>(value, &made);
  return made;
}

namespace convert {

template <class T>
using Fields = boost::mp11::mp_rename<
    boost::describe::describe_members<T, boost::describe::mod_any_access | boost::describe::mod_inherited>,
    boost::mp11::mp_list>;

/// Whether the description of a struct lists all of its fields. Only that of an aggregate can be checked.
template <class T>
constexpr bool isFullyDescribed() {
  using namespace boost::describe;
  if constexpr (std::is_aggregate_v<T>)
    return boost::mp11::mp_size<describe_members<T, mod_any_access>>::value +
               boost::mp11::mp_size<describe_bases<T, mod_any_access>>::value ==
           layout::countFields<T>();
  else
    return true;
}

template <class T, auto field>
Value getField(const void* object) {
  return kx::toValue(static_cast<const T*>(object)->*field);
}
template <class T, auto field>
void setField(void* object, const Value& value) {
  auto& part = static_cast<T*>(object)->*field;
  part = kx::fromValue<std::remove_reference_t<decltype(part)>>(value);
}

template <class T>
std::span<const Getter> gettersOf() {
  static constexpr auto fields = []<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<Getter, sizeof...(M)>{Getter{nameOf(M::name), &getField<T, M::pointer>}...};
  }(Fields<T>());
  return fields;
}

template <class T>
std::span<const Setter> settersOf() {
  static_assert(isFullyDescribed<T>(),
                "list all fields in BOOST_DESCRIBE_STRUCT: others would be lost when the struct is saved or sent");
  static constexpr auto fields = []<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<Setter, sizeof...(M)>{Setter{nameOf(M::name), &setField<T, M::pointer>}...};
  }(Fields<T>());
  return fields;
}

}  // namespace convert

}  // namespace kx
