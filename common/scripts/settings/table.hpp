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
/// what follows from other fields. `static void finish(std::vector<Row>& rows)` runs once for the table, with its rows
/// in order: it can fill in what follows from other rows, and add rows that follow from other tables. The tables that
/// it reads stand before its own in the lists (`tables.cpp` of each group). What it makes from a row is made in
/// `makeFrom`, and a row that isn't written says in `RowName followsFrom() const` which one it is made from: mistakes
/// are looked for there.
///
/// A number in a row is 0 or more; a price, or what is divided by, is a `Positive`. The fields that can be negative
/// stand in the row type's list `kSigned`. Those that no row can leave out stand in `kNeeded`: they have another value
/// than their usual one. A usual -1 can also be written in the row.
///
/// Where each row needs the one before it, such as levels, the row type says how they count: a lost line stops the
/// start.
///
///   static constexpr Numbered kNumbered = Numbered::FromOne;
///
/// A text is shown as it stands. One that code fills in when it is read is a `TextWithPlaces`, and the row type's
/// `complete` says how many values it gets (`settings/places.hpp`).
///
/// A field that names rows of another table has the type `Id<"Skill">`; a name that leads nowhere stops the start. 0
/// and -1 stand for none only in a field that can do without, so neither in lists nor in what `kNeeded` names.
/// Where only some rows name others (parameters of scripts), the row type lists them in `eachName`.
///
/// A row is found by its `id`, or by the fields that its table names:
///
///   inline Table<TitleRow, &TitleRow::titleId, &TitleRow::titleLv> Title{"Activity/Title"};
///   Title.find({13, 2})
///
/// Tables are loaded once for the process and never change afterwards; every thread reads them.
namespace kx::settings {

/// A row's key, whatever the types of its fields: numbers, and a text after them.
struct RowKey {
  std::array<int, 3> numbers{};
  std::size_t count = 0;
  std::string_view text{};

  template <class... Fields>
  constexpr explicit(sizeof...(Fields) == 0) RowKey(const Fields&... fields) {
    (add(fields), ...);
  }

  /// The key without the fields behind its first ones.
  constexpr RowKey first(std::size_t fields) const {
    RowKey first;
    for (; first.count < fields; ++first.count) first.numbers[first.count] = numbers[first.count];
    return first;
  }

  constexpr int last() const { return numbers[count - 1]; }
  /// The same with the number before its last.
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

/// From 1 without a gap, the last number of the key for each of those before it; or so in each hundred: 201, 202, ...
enum class Numbered { FromOne, InHundreds };

/// Looks for the row that a field names, by the whole key or the first fields of it.
using CheckName = std::function<void(std::string_view field, std::string_view table, const RowKey& key)>;

[[noreturn]] void throwMissing(std::string_view table, const RowKey& key);

/// A row of any table.
struct RowName {
  std::string_view table;
  RowKey key;
};

/// What follows from a row can't be made.
class RowError : public std::runtime_error {
 public:
  RowError(const RowName& row, std::string_view problem);

  const std::string table, key;
};

/// The places of the keys in ascending order. Equal ones keep theirs.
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

  /// The row with this key, or nothing.
  const Row* find(const Key& key) const {
    touchLayout<Row>();
    const RowKey wanted = generalKey(key);
    const Row* const found = std::ranges::lower_bound(begin(), end(), wanted, {}, keyOf);
    return found != end() && keyOf(*found) == wanted ? found : nullptr;
  }
  /// The row with this key, which must exist.
  const Row& operator[](const Key& key) const {
    if (const Row* row = find(key)) return *row;
    throwMissing(name(), generalKey(key));
  }

  /// The rows in ascending order of their keys.
  const Row* begin() const { return mRows ? mRows->data() : nullptr; }
  const Row* end() const { return begin() + size(); }
  std::size_t size() const { return mRows ? mRows->size() : 0; }

  RowName nameOf(const Row& row) const { return {name(), keyOf(row)}; }

 private:
  template <class R, auto First, auto... More>
  friend class TestRows;
  template <class T>
  friend class TableAccess;

  static RowKey keyOf(const Row& row) { return RowKey(row.*FirstKey, row.*MoreKeys...); }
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

/// The row with this id among rows in the order of their ids, such as `finish` gets; or nothing.
auto* findRow(auto&& rows, int id) {
  const auto found = std::ranges::lower_bound(rows, id, {}, [](const auto& row) { return row.id; });
  return found != rows.end() && found->id == id ? &*found : nullptr;
}

/// A rule looked for what isn't there.
inline constexpr const char* kLeadsNowhere = "an id in it names a row that does not exist";

/// Makes what follows from a row. The start says where the row stands when that fails.
template <class Row, auto... Keys, class Make>
void makeFrom(const Table<Row, Keys...>& table, const Row& row, Make make) {
  try {
    make();
  } catch (const Error& error) {
    throw RowError(table.nameOf(row), error.what());
  } catch (const std::out_of_range&) {
    throw RowError(table.nameOf(row), kLeadsNowhere);
  }
}

/// Loads every table from the folders, each of which may hold some of them. The first call in a process does it; later
/// ones find it done. An error names each mistake with its file, its line and the reason.
void load(const std::vector<std::string>& folders);

}  // namespace kx::settings
