#pragma once

#include "base/codes.hpp"

#include <boost/describe.hpp>
#include <boost/mp11/algorithm.hpp>
#include <boost/pfr/core.hpp>

#include <cstdint>
#include <string_view>
#include <tuple>
#include <type_traits>

/// Hashes of the memory layout of the types in the running state. A reload keeps the state, so `kx::hot_code` refuses
/// new code in which one of these types has another layout. Each file that uses a state type contains its hash, in a
/// variable named after the type. Objects of the program need no hash: if their types change, so does the program,
/// which is checked separately.
///
/// The hash covers the size of a type and the types of its fields, also in containers and behind smart pointers. With
/// BOOST_DESCRIBE_STRUCT it also covers the names and offsets of the fields; types with private fields, constructors,
/// bases, C arrays or bit-fields must be described for their fields to be covered at all.
namespace kx {

namespace layout {

constexpr std::uint64_t mix(std::uint64_t hash, std::uint64_t part) {
  hash = (hash ^ part) * 0x9e3779b97f4a7c15ull;
  return hash ^ (hash >> 32);
}

constexpr std::uint64_t hashOf(std::string_view text) {
  std::uint64_t hash = text.size();
  for (const char c : text) hash = mix(hash, static_cast<unsigned char>(c));
  return hash;
}

template <class T>
constexpr std::string_view nameOf() {
  return __PRETTY_FUNCTION__;
}

/// An object that is never constructed, for computing the offsets of its fields.
template <class T>
union Place {
  char bytes[sizeof(T)];
  T object;
  ~Place();
};
#ifdef __clang__
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wundefined-internal"
#pragma clang diagnostic ignored "-Wundefined-var-template"
#endif
template <class T>
struct Nowhere {
  static const Place<T> place;  // one for all versions
};

template <class T, class Owner, class Field>
consteval std::uint64_t placeOf(Field Owner::*inherited) {
  Field T::*const field = inherited;
  const void* const address = &(Nowhere<T>::place.object.*field);
  std::uint64_t place = 0;
  while (static_cast<const void*>(Nowhere<T>::place.bytes + place) != address) ++place;
  return place;
}
#ifdef __clang__
#pragma clang diagnostic pop
#endif

template <class T>
struct AnyBase {
  template <class Base>
    requires(std::is_base_of_v<Base, T> && !std::is_same_v<Base, T>)
  operator Base() const;
};
struct AnyField {
  template <class Field>
  operator Field() const;
};

template <class T>
concept Described = boost::describe::has_describe_members<T>::value && !std::is_union_v<T> && !std::is_abstract_v<T>;
template <class T>
concept Plain = std::is_aggregate_v<T> && !std::is_union_v<T> && !requires { T{AnyBase<T>()}; };

/// The number of fields of an aggregate, in which each base counts as one. (Boost.PFR has such a function, but it
/// crashes g++ 12.) Fields with an explicit default constructor can't be omitted, so an initialiser with fewer values
/// may not compile.
template <class T, class... Fields>
consteval std::size_t countFields() {
  if constexpr (requires { T{Fields()..., AnyField()}; })
    return countFields<T, Fields..., AnyField>();
  else if constexpr (requires { T{Fields()...}; })
    return sizeof...(Fields);
  else if constexpr (sizeof...(Fields) < sizeof(T))
    return countFields<T, Fields..., AnyField>();
  else
    return 0;
}
template <class T>
using FieldCount = std::integral_constant<std::size_t, countFields<T>()>;

template <class T, class... Outer>
constexpr std::uint64_t of();

/// The layouts of a template's arguments, such as the elements of a container or the target of a pointer.
template <class T, class... Outer>
struct Arguments {
  static constexpr bool kAny = false;
};
template <template <class...> class Template, class... Args, class... Outer>
struct Arguments<Template<Args...>, Outer...> {
  static constexpr bool kAny = true;
  static constexpr std::uint64_t mixInto(std::uint64_t hash) {
    ((hash = mix(hash, of<std::remove_cvref_t<Args>, Outer...>())), ...);
    return hash;
  }
};
template <template <class, std::size_t> class Template, class Arg, std::size_t N, class... Outer>
struct Arguments<Template<Arg, N>, Outer...> : Arguments<std::tuple<Arg>, Outer...> {};

/// A field of `T`. For types other than classes, `Outer` isn't needed, which saves instantiations.
template <class T, class... Outer, class Owner, class Field>
constexpr std::uint64_t ofField(Field Owner::*) {
  if constexpr (std::is_class_v<Field>)
    return of<Field, T, Outer...>();
  else
    return of<Field>();
}

/// `Outer` are the enclosing types, which stop the recursion.
template <class T, class... Outer>
constexpr std::uint64_t of() {
  std::uint64_t hash = hashOf(nameOf<T>());
  if constexpr (IsCode<T>) static_cast<void>(kCodes<T>);  // a reload compares them
  if constexpr (std::is_object_v<T> && !(std::is_same_v<T, Outer> || ...)) {
    hash = mix(mix(hash, sizeof(T)), alignof(T));
    if constexpr (std::is_empty_v<T>) {
    } else if constexpr (Described<T>) {
      using namespace boost::describe;
      [&]<template <class...> class List, class... Fields>(List<Fields...>) {
        ((hash = mix(mix(hash, hashOf(Fields::name)), placeOf<T>(Fields::pointer)),
          hash = mix(hash, ofField<T, Outer...>(Fields::pointer))), ...);
      }(describe_members<T, mod_any_access | mod_inherited>());
    } else if constexpr (Arguments<T>::kAny) {
      hash = Arguments<T, T, Outer...>::mixInto(hash);
    } else if constexpr (Plain<T>) {
      using Fields = decltype(boost::pfr::detail::tie_as_tuple(std::declval<T&>(), FieldCount<T>()));
      hash = Arguments<Fields, T, Outer...>::mixInto(hash);
    }
  }
  return hash;
}

}  // namespace layout

template <class T>
[[gnu::used]] inline constexpr std::uint64_t stateLayout = layout::of<T>();

/// Adds the layout of `T` to the current file. Call it wherever objects of a type are stored beyond a call, so that a
/// reload can find them.
template <class T>
void touchLayout() {
  static_cast<void>(stateLayout<T>);
}

}  // namespace kx
