#pragma once

#include "base/convert.hpp"
#include "base/i18n.hpp"
#include "settings/formula.hpp"
#include "settings/read.hpp"

#include <boost/json/value.hpp>

#include <charconv>

/// How the JSON of a table's line becomes a struct. Rows are read by any thread: their texts are translated later.
namespace kx::settings {

using Json = boost::json::value;

namespace reader {

/// What a line says beside its row's fields: the name of the family that it describes, or that its row belongs to.
inline constexpr std::string_view kFamily = "family";
inline constexpr std::string_view kLike = "like";

[[noreturn]] void wrongType(const char* wanted, const Json& json);
double number(const Json& json);
std::string text(const Json& json);
std::int64_t codeOf(const Json& json, std::span<const convert::Code> codes);
const boost::json::object& record(const Json& json);
const boost::json::array& list(const Json& json, std::size_t atMost);

template <class T>
concept ReadsItself = requires(const Json& json) {
  { T::from(json) } -> std::same_as<T>;
};

template <class T>
std::span<const convert::Code> codesOf() {
  static constexpr auto codes = []<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<convert::Code, sizeof...(M)>{convert::Code{M::name, static_cast<std::int64_t>(M::value)}...};
  }(boost::mp11::mp_rename<convert::Members<T>, boost::mp11::mp_list>());
  return codes;
}

/// A field of a struct: how it is read, and how it gets the value that it has when no row speaks of it.
struct Field {
  std::string_view name;
  void (*read)(void* object, const Json& json);
  void (*reset)(void* object);
};

template <class T>
std::span<const Field> fieldsOf() {
  static constexpr auto fields = []<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<Field, sizeof...(M)>{
        Field{convert::nameOf(M::name),
              [](void* object, const Json& json) { settings::read(json, static_cast<T*>(object)->*M::pointer); },
              [](void* object) {
                T usual{};
                static_cast<T*>(object)->*M::pointer = std::move(usual.*M::pointer);
              }}...};
  }(convert::Fields<T>());
  return fields;
}

/// Reads what the record says and leaves the rest as it is.
void readRecord(const boost::json::object& record, std::span<const Field> fields, void* into);

/// The key of a map: a number, a code or a text.
template <class Key>
Key keyOf(std::string_view name) {
  if constexpr (std::is_integral_v<Key>) {
    Key key{};
    const auto [end, fault] = std::from_chars(name.data(), name.data() + name.size(), key);
    if (fault != std::errc() || end != name.data() + name.size())
      convert::wrongValue("a whole number is wanted, not " + std::string(name));
    return key;
  } else {
    Key key{};
    settings::read(Json(name), key);
    return key;
  }
}

}  // namespace reader

template <class Source, class T>
void readFields(const Source& json, T& into) {
  reader::readRecord(reader::record(json), reader::fieldsOf<T>(), &into);
}

template <class Source, class T>
void read(const Source& json, T& into) {
  using namespace convert;
  if constexpr (reader::ReadsItself<T>) {
    into = T::from(json);
  } else if constexpr (std::same_as<T, bool>) {
    if (!json.is_bool()) reader::wrongType("true or false", json);
    into = json.get_bool();
  } else if constexpr (std::is_integral_v<T>) {
    using Limits = std::numeric_limits<T>;
    into = static_cast<T>(
        readWhole(reader::number(json), static_cast<double>(Limits::min()), std::ldexp(1.0, Limits::digits)));
  } else if constexpr (std::is_floating_point_v<T>) {
    into = static_cast<T>(reader::number(json));
  } else if constexpr (IsCode<T>) {
    into = static_cast<T>(reader::codeOf(json, reader::codesOf<T>()));
  } else if constexpr (std::same_as<T, std::string>) {
    into = reader::text(json);
  } else if constexpr (std::same_as<T, Text>) {
    into.shown = reader::text(json);
  } else if constexpr (std::same_as<T, Formula>) {
    into.text = json.is_number() ? numberText(reader::number(json)) : reader::text(json);
    if (!json.is_number()) into.check();
  } else if constexpr (requires { into.id; T::kTable; }) {
    read(json, into.id);
  } else if constexpr (IsOptional<T>::value) {
    read(json, into.emplace());
  } else if constexpr (IsVector<T>::value || IsArray<T>::value) {
    const auto& list = reader::list(json, IsArray<T>::value ? T().size() : ~std::size_t{0});
    into = T();
    if constexpr (IsArray<T>::value && std::is_arithmetic_v<typename T::value_type>)  // a missing price would be none
      if (list.size() != into.size()) wrongValue(std::to_string(into.size()) + " entries are wanted");
    if constexpr (IsVector<T>::value) into.resize(list.size());
    for (std::size_t at = 0; at < list.size(); ++at) {
      try {
        read(list[at], into[at]);
      } catch (const Error& error) {
        throwWithin("[" + std::to_string(at + 1) + "]", error);
      }
    }
  } else if constexpr (IsMap<T>::value) {
    into.clear();
    if constexpr (std::is_integral_v<typename T::key_type>)
      if (json.is_array()) {  // keys that count from 1
        std::vector<typename T::mapped_type> elements;
        read(json, elements);
        for (auto& element : elements) into.emplace(into.size() + 1, std::move(element));
        return;
      }
    for (const auto& [name, element] : reader::record(json))
      within("[" + std::string(name) + "]",
             [&] { read(element, into[reader::keyOf<typename T::key_type>(name)]); });
  } else {
    into = T();
    readFields(json, into);
  }
}

/// Visits every part of a row that the visitor takes, at any depth.
template <class T, class Visit>
void eachPart(T& part, Visit& visit) {
  using Part = std::remove_const_t<T>;
  if constexpr (std::invocable<Visit&, T&>) {
    visit(part);
  } else if constexpr (convert::IsOptional<Part>::value) {
    if (part) eachPart(*part, visit);
  } else if constexpr (convert::IsVector<Part>::value || convert::IsArray<Part>::value) {
    for (auto& element : part) eachPart(element, visit);
  } else if constexpr (convert::IsMap<Part>::value) {
    for (auto& [key, element] : part) eachPart(element, visit);
  } else if constexpr (convert::Described<Part>) {
    boost::mp11::mp_for_each<convert::Fields<Part>>([&](auto field) { eachPart(part.*field.pointer, visit); });
  }
}

}  // namespace kx::settings
