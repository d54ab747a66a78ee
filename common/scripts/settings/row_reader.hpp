#pragma once

#include "base/convert.hpp"
#include "base/i18n.hpp"
#include "base/row_id.hpp"
#include "settings/formula.hpp"
#include "settings/read.hpp"

#include <functional>

/// How the JSON of a table's line becomes a struct. Rows are read by any thread: their texts are translated later.
namespace kx::settings {

/// What is visited in a row, at any depth: the displayed texts, and the names of other tables' rows.
struct Visitor {
  std::function<void(Text& text)> text = [](Text&) {};
  std::function<void(std::string_view table, int id)> name = [](std::string_view, int) {};
};

/// A type of a row or of a part of it, for code that works with any of them.
struct PartType {
  void (*read)(const Json& json, void* part);
  void (*copy)(const void* from, void* part);
  void (*visit)(void* part, const Visitor& visitor);  // nothing where no text and no name can be
  bool (*isNoCode)(const void* part);                 // only for codes
};
template <class T>
const PartType& partType();

struct Field {
  std::string_view name;
  std::size_t place;  // in bytes, from the start of its struct
  const void* usual;  // the value that it has when no row speaks of it
  const PartType* type;

  void* of(void* object) const { return static_cast<char*>(object) + place; }
};
/// The described fields of a struct.
template <class T>
std::span<const Field> fieldsOf();

/// What a line says beside its row's fields: the name of the family that it describes, or that its row belongs to.
inline constexpr std::string_view kFamily = "family";
inline constexpr std::string_view kLike = "like";

/// Reads what the record says and leaves the rest as it is.
void readFields(const Json& record, std::span<const Field> fields, void* into);
template <class T>
void readFields(const Json& record, T& into) {
  readFields(record, fieldsOf<T>(), &into);
}

template <class T>
void read(const Json& json, T& into) {
  partType<T>().read(json, &into);
}

namespace reader {

bool truth(const Json& json);
double number(const Json& json);
double whole(const Json& json, double least, double above);
std::string text(const Json& json);
Formula formula(const Json& json);
std::int64_t codeOf(const Json& json, std::span<const Code> codes);
bool isNone(std::int64_t code, std::span<const Code> codes);

/// Makes place for so many elements, and says where the first is.
using Resize = void* (*)(void* list, std::size_t count);
void readList(const Json& json, void* list, Resize resize, const PartType& element, std::size_t size);

/// Makes place for the element that belongs to a key, and says where it is. Where keys are numbers, the elements can
/// also be a list: they count from 1.
using Emplace = void* (*)(void* map, const Json& key);
void readMap(const Json& json, void* map, Emplace emplace, const PartType& element, bool hasNumbers);

template <class T>
concept ReadsItself = requires(const Json& json) {
  { T::from(json) } -> std::same_as<T>;
};

template <class T>
void readPart(const Json& json, void* part) {
  using namespace convert;
  T& into = *static_cast<T*>(part);
  if constexpr (ReadsItself<T>) {
    into = T::from(json);
  } else if constexpr (std::same_as<T, bool>) {
    into = truth(json);
  } else if constexpr (std::is_integral_v<T>) {
    using Limits = std::numeric_limits<T>;
    into = static_cast<T>(whole(json, static_cast<double>(Limits::min()), std::ldexp(1.0, Limits::digits)));
  } else if constexpr (std::is_floating_point_v<T>) {
    into = static_cast<T>(number(json));
  } else if constexpr (IsCode<T>) {
    into = static_cast<T>(codeOf(json, codesOf<T>()));
  } else if constexpr (std::same_as<T, std::string>) {
    into = text(json);
  } else if constexpr (std::same_as<T, Text>) {
    into.shown = text(json);
  } else if constexpr (std::same_as<T, Formula>) {
    into = formula(json);
  } else if constexpr (requires { T::kTable; }) {
    read(json, into.id);
  } else if constexpr (IsOptional<T>::value) {
    read(json, into.emplace());
  } else if constexpr (IsVector<T>::value) {
    using Element = typename T::value_type;
    readList(json, &into, [](void* list, std::size_t count) -> void* {
      static_cast<T*>(list)->assign(count, Element());
      return static_cast<T*>(list)->data();
    }, partType<Element>(), sizeof(Element));
  } else if constexpr (IsArray<T>::value) {
    using Element = typename T::value_type;
    readList(json, &into, [](void* list, std::size_t count) -> void* {
      constexpr std::size_t size = std::tuple_size_v<T>;
      if (count > size) wrongValue("at most " + std::to_string(size) + " entries are wanted");
      if (std::is_arithmetic_v<Element> && count < size)  // a missing price would be none
        wrongValue(std::to_string(size) + " entries are wanted");
      static_cast<T*>(list)->fill(Element());
      return list;
    }, partType<Element>(), sizeof(Element));
  } else if constexpr (IsMap<T>::value) {
    using Key = typename T::key_type;
    into.clear();
    readMap(json, &into, [](void* map, const Json& name) -> void* {
      Key key{};
      read(name, key);
      return &(*static_cast<T*>(map))[key];
    }, partType<typename T::mapped_type>(), std::is_integral_v<Key>);
  } else {
    into = T();
    readFields(json, into);
  }
}

template <class T>
constexpr bool isVisited() {
  using namespace convert;
  if constexpr (IsOptional<T>::value || IsVector<T>::value || IsArray<T>::value)
    return isVisited<typename T::value_type>();
  else if constexpr (IsMap<T>::value)
    return isVisited<typename T::mapped_type>();
  else
    return std::same_as<T, Text> || requires { T::kTable; } || Described<T>;
}

template <class T>
void visitPart(void* place, const Visitor& visitor) {
  using namespace convert;
  T& part = *static_cast<T*>(place);
  if constexpr (std::same_as<T, Text>) {
    visitor.text(part);
  } else if constexpr (requires { T::kTable; }) {
    visitor.name(T::kTable, part);
  } else if constexpr (IsOptional<T>::value) {
    if (part) visitPart<typename T::value_type>(&*part, visitor);
  } else if constexpr (IsVector<T>::value || IsArray<T>::value) {
    for (auto& element : part) visitPart<typename T::value_type>(&element, visitor);
  } else if constexpr (IsMap<T>::value) {
    for (auto& [key, element] : part) visitPart<typename T::mapped_type>(&element, visitor);
  } else {
    for (const Field& field : fieldsOf<T>())
      if (field.type->visit) field.type->visit(field.of(&part), visitor);
  }
}

template <class T>
constexpr PartType makeType() {
  PartType type{&readPart<T>, [](const void* from, void* part) { *static_cast<T*>(part) = *static_cast<const T*>(from); },
                nullptr, nullptr};
  if constexpr (isVisited<T>()) type.visit = &visitPart<T>;
  if constexpr (IsCode<T>)
    type.isNoCode = [](const void* part) {
      return isNone(static_cast<std::int64_t>(*static_cast<const T*>(part)), codesOf<T>());
    };
  return type;
}

}  // namespace reader

template <class T>
const PartType& partType() {
  static constexpr PartType kType = reader::makeType<T>();
  return kType;
}

template <class T>
std::span<const Field> fieldsOf() {
  static const T kUsual{};
  const auto fieldOf = [](std::string_view name, const auto& value) {
    const auto place = reinterpret_cast<const char*>(&value) - reinterpret_cast<const char*>(&kUsual);
    return Field{name, static_cast<std::size_t>(place), &value, &partType<std::remove_cvref_t<decltype(value)>>()};
  };
  static const auto kFields = [&]<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<Field, sizeof...(M)>{fieldOf(convert::nameOf(M::name), kUsual.*M::pointer)...};
  }(convert::Fields<T>());
  return kFields;
}

}  // namespace kx::settings
