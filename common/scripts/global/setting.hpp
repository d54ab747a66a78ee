#pragma once

#include "base/convert.hpp"
#include "base/i18n.hpp"
#include "base/row_id.hpp"

#include <array>
#include <cmath>
#include <ctime>
#include <utility>

/// The building blocks of the settings records. A record is a struct of static constants, along with its rules:
///
///   struct Vip {
///     static constexpr int maxLvl = 15;
///     static constexpr List Rmb{10, 100, 300};
///     static int vipLvl(double vipPayRmb);
///   };
///   BOOST_DESCRIBE_STRUCT(Vip, (), (maxLvl, Rmb))
///
/// The values are compile-time constants, shared by all threads.
namespace kx::global {

/// A displayed text in the settings, translated on use.
struct Phrase {
  const char* source;

  constexpr Phrase(const char* text = "") : source(text) {}

  std::string shown() const { return *source == '\0' ? std::string() : tr(source); }
  Value toValue() const { return shown(); }
};

/// A list whose positions count from `First`. Positions often come from players, so access is bounds-checked.
template <class T, std::size_t N, int First = 1>
struct List {
  std::array<T, N> values;

  template <class... Ts>
    requires(sizeof...(Ts) == N)
  constexpr List(Ts... elements) : values{elements...} {}
  constexpr explicit List(const std::array<T, N>& rows) : values(rows) {}

  /// The element at a position, or null.
  constexpr const T* find(double position) const {
    if (!(position >= First && position <= last())) return nullptr;
    const auto at = static_cast<std::size_t>(position - First);
    return position == static_cast<double>(at) + First ? &values[at] : nullptr;
  }
  /// The element at a position; throws if there is none.
  constexpr const T& operator[](double position) const {
    if (const T* found = find(position)) return *found;
    throw Error("position " + numberText(position) + " is out of range in a list of the settings");
  }

  constexpr auto begin() const { return values.begin(); }
  constexpr auto end() const { return values.end(); }
  static constexpr std::size_t size() { return N; }
  static constexpr int last() { return First + static_cast<int>(N) - 1; }

  Value toValue() const {
    RecordRef made = new Record;
    for (std::size_t at = 0; at < N; ++at) {
      const Value element = kx::toValue(values[at]);
      made->set(static_cast<int>(at) + First, element.isAbsent() ? Value(false) : element);
    }
    return made;
  }
};
template <class T, class... Ts>
List(T, Ts...) -> List<T, 1 + sizeof...(Ts)>;

/// A list that counts from 0, such as those by VIP level.
template <class T, std::size_t N>
struct ListFrom0 : List<T, N, 0> {
  using List<T, N, 0>::List;
};
template <class T, class... Ts>
ListFrom0(T, Ts...) -> ListFrom0<T, 1 + sizeof...(Ts)>;

/// Creates a list of structs from a table: `rows<Step>({{10, 4000001}, {30, 4000003}})`.
template <class Row, int First = 1, std::size_t N>
constexpr List<Row, N, First> rows(const Row (&table)[N]) {
  return List<Row, N, First>(std::to_array(table));
}

/// Extracts a column of such a table.
template <class Row, std::size_t N, int First, class T>
constexpr List<T, N, First> column(const List<Row, N, First>& table, T Row::*field) {
  std::array<T, N> made{};
  for (std::size_t at = 0; at < N; ++at) made[at] = table.values[at].*field;
  return List<T, N, First>(made);
}

/// A list of up to `Most` elements, for rows whose lists differ in length.
template <class T, std::size_t Most>
struct Few {
  std::array<T, Most> values{};
  std::size_t count = 0;

  constexpr Few() = default;
  constexpr Few(std::initializer_list<T> elements) {
    for (const T& element : elements) {
      if constexpr (requires { T::kKey; })
        for (const T& other : *this)
          if (element.*T::kKey == other.*T::kKey) throw Error("listed twice");  // a compile error
      values.at(count++) = element;
    }
  }

  constexpr auto begin() const { return values.begin(); }
  constexpr auto end() const { return values.begin() + count; }
  constexpr std::size_t size() const { return count; }

  Value toValue() const {
    RecordRef made = new Record;
    for (const T& element : *this) made->append(kx::toValue(element));
    return made;
  }
};

/// A map from ids or other integers, with up to `Most` entries.
template <class T, std::size_t Most, class Key = int>
struct Map {
  struct Entry {
    Key key = 0;
    T value{};

    static constexpr auto kKey = &Entry::key;
  };
  Few<Entry, Most> entries;

  constexpr Map() = default;
  constexpr Map(std::initializer_list<Entry> table) : entries(table) {}

  constexpr const T* find(double key) const {
    for (const Entry& entry : entries)
      if (entry.key == key) return &entry.value;
    return nullptr;
  }

  Value toValue() const {
    RecordRef made = new Record;
    for (const Entry& entry : entries) made->set(kx::toValue(entry.key), kx::toValue(entry.value));
    return made;
  }
};

/// A set of ids or other integers. Converts to a record in which each member maps to true.
template <class T, std::size_t N>
struct Set {
  std::array<T, N> members;

  constexpr auto begin() const { return members.begin(); }
  constexpr auto end() const { return members.end(); }

  constexpr bool contains(double wanted) const {
    for (const int member : members)
      if (member == wanted) return true;
    return false;
  }

  Value toValue() const {
    RecordRef made = new Record;
    for (const T& member : members) made->set(kx::toValue(member), true);
    return made;
  }
};
template <class... Ts>
Set(Ts...) -> Set<int, sizeof...(Ts)>;

/// An item and its count. Currencies have item ids too.
struct PrizeEntry {
  static constexpr std::string_view kNeeded[] = {"typeId", "count"};

  Id<"Item"> typeId;
  int count;

  static constexpr auto kKey = &PrizeEntry::typeId;
};
BOOST_DESCRIBE_STRUCT(PrizeEntry, (), (typeId, count))

/// A date and time in the machine's time zone. Converts to seconds since the epoch.
struct Date {
  int year, month, day;
  int hour = 0, min = 0, sec = 0;

  double time() const {
    std::tm calendar{};
    calendar.tm_year = year - 1900;
    calendar.tm_mon = month - 1;
    calendar.tm_mday = day;
    calendar.tm_hour = hour;
    calendar.tm_min = min;
    calendar.tm_sec = sec;
    calendar.tm_isdst = -1;
    return static_cast<double>(std::mktime(&calendar));
  }
  Value toValue() const { return time(); }
};

/// A weekday, from 1 (Monday), and a time.
struct WeekTime {
  int wday;
  int hour;
  int min;
};
BOOST_DESCRIBE_STRUCT(WeekTime, (), (wday, hour, min))

/// Whether a count requested by a player is a whole number from 1 to `allowance`. Such a count may be any number, so
/// check it before computing its price.
inline bool isAllowed(double count, double allowance) {
  return count >= 1 && count <= allowance && count == std::floor(count);
}

/// Converts a settings record to a record of its values by name.
template <class Settings>
Value show() {
  using namespace boost::describe;
  RecordRef made = new Record;
  [&]<template <class...> class List, class... Members>(List<Members...>) {
    (made->set(convert::nameOf(Members::name), kx::toValue(*Members::pointer)), ...);
  }(describe_members<Settings, mod_any_access | mod_static | mod_inherited>());
  return made;
}

/// Converts a settings record that is itself a list or a set.
template <const auto& setting>
Value show() {
  return kx::toValue(setting);
}

}  // namespace kx::global
