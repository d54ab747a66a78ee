#pragma once

#include "base/convert.hpp"
#include "base/state_layout.hpp"

#include <boost/core/demangle.hpp>

#include <ranges>
#include <typeinfo>

namespace kx {

template <class T>
Value inspect(const T& x);

namespace detail {

template <layout::Described T>
RecordRef inspectFields(const T& x) {
  using namespace boost::describe;
  const RecordRef made = record();
  [&]<template <class...> class List, class... Fields>(List<Fields...>) {
    (made->set(Fields::name, inspect(x.*Fields::pointer)), ...);
  }(describe_members<T, mod_any_access | mod_inherited>());
  return made;
}

/// Structs without a description: by position, as the field names are unknown.
template <layout::Plain T>
RecordRef inspectFields(const T& x) {
  using namespace boost::pfr::detail;
  const auto fields = tie_as_tuple(const_cast<T&>(x), layout::FieldCount<T>());
  const RecordRef made = record();
  [&]<std::size_t... At>(std::index_sequence<At...>) {
    (made->set(At + 1, inspect(sequence_tuple::get<At>(fields))), ...);
  }(std::make_index_sequence<layout::FieldCount<T>::value>());
  return made;
}

template <class Container>
RecordRef inspectElements(const Container& elements) {
  const RecordRef made = record();
  for (const auto& element : elements) {
    if constexpr (requires { Value(element.first); })
      made->set(element.first, inspect(element.second));
    else if constexpr (requires { element.second; })
      made->append(inspect(element.second));
    else
      made->append(inspect(element));
  }
  return made;
}

}  // namespace detail

/// Shows any object, for debugging a running system: values as they are, structs by field, containers and smart
/// pointers by content. Anything else, such as a function, is shown as the name of its type.
template <class T>
Value inspect(const T& x) {
  if constexpr (convert::WritesItself<T>)
    return x.toValue();
  else if constexpr (requires { x.toRecord(); })
    return x.toRecord();
  else if constexpr (std::is_enum_v<T>)
    return static_cast<double>(x);
  else if constexpr (std::is_constructible_v<Value, const T&>)
    return Value(x);
  else if constexpr (std::ranges::range<const T>)
    return detail::inspectElements(x);
  else if constexpr (requires { &x.operator*(); })  // not of a pointer to void
    return x ? inspect(*x) : Value();
  else if constexpr (requires { detail::inspectFields(x); })
    return detail::inspectFields(x);
  else
    return boost::core::demangle(typeid(T).name());
}

}  // namespace kx
