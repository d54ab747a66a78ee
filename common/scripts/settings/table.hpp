#pragma once

#include "base/convert.hpp"
#include "base/row_id.hpp"
#include "base/state_layout.hpp"

#include <boost/container_hash/hash.hpp>
#include <boost/unordered/unordered_flat_map.hpp>
#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <tuple>
#include <vector>

/// The design tables. A table is a row type and a folder of rows:
///
///   settings/Kongfu/Skill.hpp      struct SkillRow, and the table itself: inline Table<SkillRow> Skill{"Kongfu/Skill"};
///   settings/Kongfu/Skill/*.jsonl  one row a line, in the order of their ids
///
/// What the rows of a family share stands once, under a name, in the folder's `families.jsonl`, and a row says what is
/// its own. `null` gives a field its usual value; a list or record is replaced whole. A family has no family itself.
///
///   {"family":"野招二","needLv":40,"needMoney":100000}
///   {"id":11601111,"like":"野招二","name":"弓弦嗡鸣"}
///
/// A row type may have two functions of its own. `void complete()` runs for each row after it has inherited: rules, and
/// what follows from other fields. `static void finish(std::vector<Row>& rows)` runs once for the table, with its rows in
/// order: it can fill in what follows from other rows, and add rows that follow from other tables. The tables that it
/// reads stand before its own in the lists (`tables.cpp` of each group).
///
/// A field that names rows of another table has the type `Id<"Skill">`; a name that leads nowhere stops the start. Where
/// only some rows name others (parameters of scripts), the row type lists them in `eachName`.
///
/// A row is found by its `id`, or by the fields that its table names:
///
///   inline Table<TitleRow, &TitleRow::titleId, &TitleRow::titleLv> Title{"Activity/Title"};
///   Title.find({13, 2})
///
/// Tables are loaded once for the process and never change afterwards; every thread reads them.
namespace kx::settings {

/// The places of so many things in ascending order. Equal ones keep theirs.
std::vector<std::uint32_t> sortedPlaces(std::size_t count,
                                        const std::function<bool(std::uint32_t one, std::uint32_t other)>& isLess);

/// As `std::ranges::stable_sort`, but quick to compile for one more type.
template <class T, class KeyOf>
void sortBy(std::vector<T>& things, KeyOf keyOf) {
  if (std::ranges::is_sorted(things, {}, keyOf)) return;
  std::vector<T> sorted;
  sorted.reserve(things.size());
  const auto isLess = [&](std::uint32_t one, std::uint32_t other) { return keyOf(things[one]) < keyOf(things[other]); };
  for (const std::uint32_t place : sortedPlaces(things.size(), isLess)) sorted.push_back(std::move(things[place]));
  things = std::move(sorted);
}

template <class Row, auto FirstKey = &Row::id, auto... MoreKeys>
class Table {
  template <auto Field>
  using TypeOf = std::remove_cvref_t<decltype(std::declval<Row>().*Field)>;

 public:
  /// One field, or several as a tuple.
  using Key = std::conditional_t<sizeof...(MoreKeys) == 0, TypeOf<FirstKey>,
                                 std::tuple<TypeOf<FirstKey>, TypeOf<MoreKeys>...>>;

  constexpr explicit Table(std::string_view path) : mPath(path) {}

  std::string_view path() const { return mPath; }
  /// "Skill"
  std::string_view name() const { return mPath.substr(mPath.rfind('/') + 1); }

  /// The row with this key, or nothing.
  const Row* find(const Key& key) const {
    touchLayout<Row>();
    if (mContent == nullptr) return nullptr;
    const auto found = mContent->places.find(key);
    return found == mContent->places.end() ? nullptr : &mContent->rows[found->second];
  }
  /// The row with this key, which must exist.
  const Row& operator[](const Key& key) const {
    if (const Row* row = find(key)) return *row;
    throw Error("table " + std::string(name()) + " has no row " + textOfKey(key));
  }

  /// The rows in ascending order of their keys.
  const Row* begin() const { return mContent ? mContent->rows.data() : nullptr; }
  const Row* end() const { return begin() + size(); }
  std::size_t size() const { return mContent ? mContent->rows.size() : 0; }

 private:
  template <class R, auto First, auto... More>
  friend class TestRows;
  template <class T>
  friend class TableAccess;

  struct Content {
    std::vector<Row> rows;
    boost::unordered_flat_map<Key, std::uint32_t> places;
  };

  static Key keyOf(const Row& row) { return Key{row.*FirstKey, row.*MoreKeys...}; }
  static std::string textOfKey(const Key& key) {
    if constexpr (sizeof...(MoreKeys) == 0)
      return textOf(kx::toValue(key));
    else
      return std::apply([](const auto& first, const auto&... more) {
        return (textOf(kx::toValue(first)) + ... + (", " + textOf(kx::toValue(more))));
      }, key);
  }

  static std::unique_ptr<const Content> indexed(std::vector<Row> rows) {
    auto content = std::make_unique<Content>();
    sortBy(rows, keyOf);
    content->places.reserve(rows.size());
    for (const Row& row : rows) content->places.emplace(keyOf(row), content->places.size());
    content->rows = std::move(rows);
    return content;
  }

  std::string_view mPath;
  std::unique_ptr<const Content> mContent;
};

/// Loads every table from the folders, each of which may hold some of them. The first call in a process does it; later
/// ones find it done. An error names each mistake with its file, its line and the reason.
void load(const std::vector<std::string>& folders);

}  // namespace kx::settings
