#pragma once

#include "base/convert.hpp"
#include "base/row_id.hpp"
#include "base/state_layout.hpp"

#include <array>
#include <compare>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

/// The design tables. A table is a row type and a folder of rows:
///
///   settings/Kongfu/Skill.hpp      struct SkillRow, and inline Table<SkillRow> Skill{"Kongfu/Skill"};
///   settings/Kongfu/Skill/*.jsonl  one row per line, ordered by id
///
/// A row can inherit fields from a family, which the folder's `families.jsonl` defines. `null` resets a field to its
/// default; lists and records are replaced as a whole. Families can't inherit.
///
///   {"family":"野招二","needLv":40,"needMoney":100000}
///   {"id":11601111,"like":"野招二","name":"弓弦嗡鸣"}
///
/// A row type can define two functions. `void complete()` runs for each row after inheritance: it validates the row and
/// computes fields from others. `static void finish(std::vector<Row>& rows)` runs once per table, with the rows in
/// order: it can compute fields from other rows, and generate rows from other tables, which must come first in the
/// lists (`tables.cpp` of each group). Whatever depends on a row of another table is made in `makeFrom`, and a
/// generated row returns its source from `RowReference followsFrom() const`, so that errors name the line to change.
///
/// Numbers must not be negative, except in the fields that the row type lists in `kSigned`. A price or a divisor is a
/// `Positive`. Fields listed in `kNeeded` are required: their default isn't a valid value. If a field's default is -1,
/// a row can also write it. Those in `kComputed` can't be written.
///
/// If the elements of a list must differ in a field, such as the items of a reward, their type names it in `kKey`. If
/// something finds rows by other fields than their key, no two rows can have the same in all of these: the row type
/// lists them in `kDistinct`.
///
/// If each row needs the previous one, as levels do, the row type says how rows are numbered, and a missing row stops
/// the start.
///
///   static constexpr Numbered kNumbered = Numbered::FromOne;
///
/// A `Text` is shown as it is. One with placeholders is a `TextFormat`, and the row type's `complete` checks their
/// number (`settings/placeholders.hpp`).
///
/// A reference to a row of another table is an `Id<"Skill">`; if the row doesn't exist, the start stops. 0 and -1 mean
/// none, but are errors in lists and in required fields. References that only some rows have (in parameters of scripts)
/// are listed by the row type's `eachReference`.
///
/// Rows are found by `id`, or by the fields that the table names:
///
///   inline Table<TitleRow, &TitleRow::titleId, &TitleRow::titleLv> Title{"Activity/Title"};
///   Title.find({13, 2})
///
/// Tables are loaded once per process and never change afterwards, so all threads can read them.
namespace kx::settings {

/// The key of a row of any table: numbers, and possibly a text after them.
struct RowKey {
  std::array<int, 3> numbers{};
  std::size_t count = 0;
  std::string_view text{};

  template <class... Fields>
  constexpr explicit(sizeof...(Fields) == 0) RowKey(const Fields&... fields) {
    (add(fields), ...);
  }

  /// The first `fields` fields of the key.
  constexpr RowKey first(std::size_t fields) const {
    RowKey first;
    for (; first.count < fields; ++first.count) first.numbers[first.count] = numbers[first.count];
    return first;
  }

  constexpr int last() const { return numbers[count - 1]; }
  /// The key of the previous row: the last number is lower by one.
  constexpr RowKey before() const {
    RowKey before = *this;
    --before.numbers[count - 1];
    return before;
  }

  constexpr auto operator<=>(const RowKey&) const = default;

 private:
  constexpr void add(std::string_view field) { text = field; }
  template <class Number>
    requires requires(Number number) { static_cast<int>(number); }
  constexpr void add(Number field) {
    numbers[count++] = static_cast<int>(field);
  }
};
/// "13, 2"
std::string textOf(const RowKey& key);

/// The last number of the key counts from 1 without gaps, separately for each combination of the others; or from 1 in
/// each hundred: 201, 202, ...
enum class Numbered { FromOne, InHundreds };

/// Checks a reference in a field: the row with this key, or with a key that starts with it, must exist.
using CheckReference = std::function<void(std::string_view field, std::string_view table, const RowKey& key)>;

[[noreturn]] void throwMissing(std::string_view table, const RowKey& key);
[[noreturn]] void throwNotLoaded(std::string_view table);

/// Identifies a row of any table.
struct RowReference {
  std::string_view table;
  RowKey key;
};

/// The indices of the keys in ascending order of the keys (a stable sort).
std::vector<std::uint32_t> inOrder(std::span<const RowKey> keys);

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

  /// The row with this key, or null.
  const Row* find(const Key& key) const {
    const RowKey wanted = generalKey(key);
    const Row* const found = std::ranges::lower_bound(begin(), end(), wanted, {}, keyOf);
    return found != end() && keyOf(*found) == wanted ? found : nullptr;
  }
  /// The row with this key, which must exist.
  const Row& operator[](const Key& key) const {
    if (const Row* row = find(key)) return *row;
    throwMissing(name(), generalKey(key));
  }

  /// The rows in ascending order of keys. Throws if the table isn't loaded.
  const Row* begin() const {
    touchLayout<Row>();
    if (mRows == nullptr) throwNotLoaded(name());
    return mRows->data();
  }
  const Row* end() const { return begin() + size(); }
  std::size_t size() const { return mRows ? mRows->size() : 0; }

  static RowKey keyOf(const Row& row) { return RowKey(row.*FirstKey, row.*MoreKeys...); }

 private:
  template <class R, auto First, auto... More>
  friend class TestRows;
  template <class T>
  friend class TableAccess;

  static RowKey generalKey(const Key& key) {
    if constexpr (sizeof...(MoreKeys) == 0)
      return RowKey(key);
    else
      return std::apply([](const auto&... fields) { return RowKey(fields...); }, key);
  }

  static const std::vector<Row>* sorted(std::vector<Row> rows) {
    std::vector<RowKey> keys;
    keys.reserve(rows.size());
    for (const Row& row : rows) keys.push_back(keyOf(row));
    auto* sorted = new std::vector<Row>;
    sorted->reserve(rows.size());
    for (const std::uint32_t place : inOrder(keys)) sorted->push_back(std::move(rows[place]));
    return sorted;
  }

  std::string_view mPath;
  const std::vector<Row>* mRows = nullptr;  // never freed: threads read it until the process ends
};

/// An error in a row, or in what is generated from it.
class RowError : public std::runtime_error {
 public:
  RowError(const RowReference& row, std::string_view problem);
  template <class Row, auto... Keys>
  RowError(const Table<Row, Keys...>& of, const Row& row, std::string_view problem)
      : RowError({of.name(), of.keyOf(row)}, problem) {}

  const std::string table, key;
};

/// The row with this id, or null. The rows must be sorted by id, as those passed to `finish` are.
auto* findRow(auto&& rows, int id) {
  const auto found = std::ranges::lower_bound(rows, id, {}, [](const auto& row) { return row.id; });
  return found != rows.end() && found->id == id ? &*found : nullptr;
}

inline constexpr const char* kMissingRow = "an id in it refers to a row that does not exist";

/// Runs code that generates something from a row. Its errors are reported with the row's file and line.
template <class Row, auto... Keys, class Make>
void makeFrom(const Table<Row, Keys...>& table, const Row& row, Make make) {
  try {
    make();
  } catch (const Error& error) {
    throw RowError(table, row, error.what());
  } catch (const std::out_of_range&) {
    throw RowError(table, row, kMissingRow);
  }
}

/// Loads all tables from the folders, each of which can contain some of them. Only the first call in a process has an
/// effect. The error that it throws lists all mistakes with file, line and reason.
void load(const std::vector<std::string>& folders);

}  // namespace kx::settings
