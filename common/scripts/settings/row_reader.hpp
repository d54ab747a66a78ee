#pragma once

#include "base/convert.hpp"
#include "base/i18n.hpp"
#include "base/row_id.hpp"
#include "settings/formula.hpp"
#include "settings/positive.hpp"
#include "settings/read.hpp"

#include <functional>
#include <set>

/// Reads rows from JSON into structs. This runs in any thread, so texts are translated later.
namespace kx::settings {

/// Called for the displayed texts and the references to other rows in a row, at any depth.
struct Visitor {
  std::function<void(Text& text, bool isFilledLater)> text = [](Text&, bool) {};
  std::function<void(std::string_view table, int id)> reference = [](std::string_view, int) {};
};

/// The operations of a type that occurs in rows, for type-erased code.
struct PartType {
  void (*read)(const Json& json, void* part);
  void (*copy)(const void* from, void* part);
  void (*visit)(void* part, const Visitor& visitor);  // null if the type contains neither texts nor references
  bool (*isNoCode)(const void* part);                 // whether the value is no valid code; null for other types
};
template <class T>
const PartType& partType();

struct Field {
  std::string_view name;
  std::size_t place;  // the offset in its struct
  const void* usual;  // the default value
  const PartType* type;
  bool (*isUsual)(const void* part, const void* usual) = nullptr;  // only for required fields
  bool isComputed = false;

  void* of(void* object) const { return static_cast<char*>(object) + place; }
};
/// The described fields of a struct.
template <class T>
std::span<const Field> fieldsOf();

/// Reads the fields that the record contains and leaves the others unchanged. The key `apart` is ignored. Throws if the
/// field is computed: whoever wrote it would wait for its effect.
void readFields(const Json& record, std::span<const Field> fields, void* into,
                std::optional<std::string_view> apart = {});
/// Throws if a required field is missing or has no valid value.
void checkNeeded(const Json& record, std::span<const Field> fields, void* object);
template <class T>
void readFields(const Json& record, T& into) {
  readFields(record, fieldsOf<T>(), &into);
  checkNeeded(record, fieldsOf<T>(), &into);
}

template <class T>
void read(const Json& json, T& into) {
  partType<T>().read(json, &into);
}

namespace reader {

/// Converts the JSON of a line.
struct FromJson {
  using Source = Json;

  template <class T>
  static constexpr bool kReadsItself = requires(const Json& json) {
    { T::from(json) } -> std::same_as<T>;
  };
  template <class T>
  static constexpr bool kHasOwnForm =
      kReadsItself<T> || std::derived_from<T, Text> || std::same_as<T, Formula> || convert::IsRowId<T>;
  template <class T>
  static T own(const Json& json) {
    if constexpr (kReadsItself<T>) {
      return T::from(json);
    } else if constexpr (std::derived_from<T, Text>) {
      T untranslated;
      untranslated.shown = text(json);
      return untranslated;
    } else if constexpr (convert::IsRowId<T>) {
      return rowId(json, T::kTable);
    } else {
      return formula(json);
    }
  }

  static bool isAbsent(const Json&) { return false; }
  static bool truth(const Json& json);
  /// Throws if the number is negative.
  static double number(const Json& json);
  static double anyNumber(const Json& json);
  static std::string text(const Json& json);
  static int rowId(const Json& json, std::string_view table);
  static Formula formula(const Json& json);
  static std::int64_t code(const Json& json, std::span<const Code> codes);

  static void readList(const Json& json, void* list, convert::Resize resize, convert::ReadElement<Json> read,
                       bool hasGaps);
  /// Arrays of numbers must be complete: a missing price would be 0.
  static void checkCount(std::size_t count, std::size_t size, bool areNumbers);
  /// A map whose keys are numbers can also be written as a list, whose keys count from 1.
  static void readMap(const Json& json, void* map, convert::ReadEntry<Json> read, bool hasNumbers);
  template <class T>
  static void readFields(const Json& json, T& into) {
    settings::readFields(json, into);
  }
};

/// For fields whose default is -1 or no row: a row can write these too. For references, 0 and -1 both become 0.
struct FromJsonOrNone : FromJson {
  static double number(const Json& json);
  template <class T>
  static T own(const Json& json) {
    if constexpr (convert::IsRowId<T>)
      return std::max(rowIdOrNone(json, T::kTable), 0);
    else
      return FromJson::own<T>(json);
  }
  static int rowIdOrNone(const Json& json, std::string_view table);
};
template <class Part>
constexpr bool isNone(const Part& usual) {
  if constexpr (convert::IsRowId<Part>)
    return usual <= 0;
  else if constexpr (std::signed_integral<Part>)
    return usual == -1;
  else
    return false;
}

/// For the fields that a row type names in `kSigned`. References keep their -1.
struct FromSigned : FromJsonOrNone {
  template <class T>
  static T own(const Json& json) {
    if constexpr (convert::IsRowId<T>)
      return rowIdOrNone(json, T::kTable);
    else
      return FromJson::own<T>(json);
  }
  static double number(const Json& json) { return anyNumber(json); }
};
template <class T>
concept HasSigned = requires { T::kSigned; };

template <class Part>
bool isUsual(const void* place, const void* usual) {
  const auto& part = *static_cast<const Part*>(place);
  if constexpr (convert::IsArray<Part>)  // every element is required
    return std::ranges::any_of(part, [](const auto& element) {
      static const typename Part::value_type kUsual{};
      return isUsual<typename Part::value_type>(&element, &kUsual);
    });
  else if constexpr (requires { part.empty(); })
    return part.empty();
  else if constexpr (std::equality_comparable<Part>)
    return part == *static_cast<const Part*>(usual);
  else
    return false;
}

bool isNoCode(std::int64_t code, std::span<const Code> codes);

/// Whether the type contains texts or references.
template <class T>
constexpr bool isVisited() {
  using namespace convert;
  if constexpr (std::derived_from<T, Text> || IsRowId<T>)
    return true;
  else if constexpr (IsMap<T>)
    return isVisited<typename T::mapped_type>();
  else if constexpr (IsOptional<T> || IsList<T>)
    return isVisited<typename T::value_type>();
  else if constexpr (Described<T>)
    return []<class... M>(boost::mp11::mp_list<M...>) {
      return (isVisited<std::remove_cvref_t<decltype(std::declval<T>().*M::pointer)>>() || ...);
    }(Fields<T>());
  else
    return false;
}

template <class T>
void visitPart(void* place, const Visitor& visitor) {
  using namespace convert;
  T& part = *static_cast<T*>(place);
  if constexpr (std::derived_from<T, Text>) {
    visitor.text(part, std::same_as<T, TextFormat>);
  } else if constexpr (IsRowId<T>) {
    visitor.reference(T::kTable, part);
  } else if constexpr (IsOptional<T>) {
    if (part) visitPart<typename T::value_type>(&*part, visitor);
  } else if constexpr (IsList<T>) {
    for (auto& element : part) visitPart<typename T::value_type>(&element, visitor);
  } else if constexpr (IsMap<T>) {
    for (auto& [key, element] : part) visitPart<typename T::mapped_type>(&element, visitor);
  } else {
    for (const Field& field : fieldsOf<T>())
      if (field.type->visit) field.type->visit(field.of(&part), visitor);
  }
}

/// A list whose elements name their key in `kKey`.
template <class T>
concept HasKeys = convert::IsList<T> && requires {
  T::value_type::kKey;
};

template <HasKeys T, class From>
void readWithKeys(const Json& json, void* list) {
  convert::readPart<T, From>(json, list);
  std::set<int> keys;
  for (const auto& element : *static_cast<const T*>(list))
    if (const int key = element.*T::value_type::kKey; !keys.insert(key).second)
      convert::wrongValue(std::to_string(key) + " is listed twice");
}

template <class T, class From = FromJson>
constexpr PartType makeType() {
  PartType type{&convert::readPart<T, From>,
                [](const void* from, void* part) { *static_cast<T*>(part) = *static_cast<const T*>(from); }, nullptr,
                nullptr};
  if constexpr (HasKeys<T>) type.read = &readWithKeys<T, From>;
  if constexpr (isVisited<T>()) type.visit = &visitPart<T>;
  if constexpr (IsCode<T>)
    type.isNoCode = [](const void* part) {
      return isNoCode(static_cast<std::int64_t>(*static_cast<const T*>(part)), codesOf<T>());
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
const PartType& typeOrNone() {
  static constexpr PartType kType = reader::makeType<T, reader::FromJsonOrNone>();
  return kType;
}

template <class T>
const PartType& signedType() {
  static constexpr PartType kType = reader::makeType<T, reader::FromSigned>();
  return kType;
}

/// Whether the struct has a field of each of these names. A misspelt one would switch its check off.
template <class T>
constexpr bool hasFields(std::span<const std::string_view> names) {
  return [&]<class... M>(boost::mp11::mp_list<M...>) {
    const auto isField = [](std::string_view name) { return ((name == convert::nameOf(M::name)) || ...); };
    return std::ranges::all_of(names, isField);
  }(convert::Fields<T>());
}

/// The type of a field or parameter of a struct.
template <class T, class Part>
const PartType& typeWithin(std::string_view name) {
  if constexpr (reader::HasSigned<T>) {
    static_assert(hasFields<T>(T::kSigned), "kSigned names an unknown field");
    if (std::ranges::find(T::kSigned, name) != std::end(T::kSigned)) return signedType<Part>();
  }
  return partType<Part>();
}

/// Whether a field with this default is required.
template <class T, class Part>
bool isNeeded(std::string_view name, const Part& usual) {
  if constexpr (kIsFromOne<Part>)
    if (usual == 0) return true;
  if constexpr (requires { T::kNeeded; }) return std::ranges::find(T::kNeeded, name) != std::end(T::kNeeded);
  return false;
}

template <class T>
std::span<const Field> fieldsOf() {
  if constexpr (requires { T::kNeeded; }) static_assert(hasFields<T>(T::kNeeded), "kNeeded names an unknown field");
  if constexpr (requires { T::kComputed; })
    static_assert(hasFields<T>(T::kComputed), "kComputed names an unknown field");
  if constexpr (requires { T::kDistinct; })
    static_assert(hasFields<T>(T::kDistinct), "kDistinct names an unknown field");
  if constexpr (requires { T::kHidden; }) static_assert(hasFields<T>(T::kHidden), "kHidden names an unknown field");
  static_assert(convert::isFullyDescribed<T>(),
                "list all fields in BOOST_DESCRIBE_STRUCT, and those that dumps omit in kHidden");
  static const T kUsual{};
  const auto fieldOf = [](std::string_view name, const auto& value) {
    const auto place = reinterpret_cast<const char*>(&value) - reinterpret_cast<const char*>(&kUsual);
    using Part = std::remove_cvref_t<decltype(value)>;
    Field field{name, static_cast<std::size_t>(place), &value, &typeWithin<T, Part>(name)};
    if (isNeeded<T>(name, value))
      field.isUsual = &reader::isUsual<Part>;
    else if (reader::isNone(value) && field.type == &partType<Part>())
      field.type = &typeOrNone<Part>();
    if constexpr (requires { T::kComputed; })
      field.isComputed = std::ranges::find(T::kComputed, name) != std::end(T::kComputed);
    return field;
  };
  static const auto kFields = [&]<class... M>(boost::mp11::mp_list<M...>) {
    return std::array<Field, sizeof...(M)>{fieldOf(convert::nameOf(M::name), kUsual.*M::pointer)...};
  }(convert::Fields<T>());
  return kFields;
}

}  // namespace kx::settings
