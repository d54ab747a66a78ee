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

/// The design tables. A table is a row type, and beside its header a folder of rows. This one has all options:
///
///   struct TeaRow {
///     static constexpr std::string_view kNeeded[] = {"name", "leaf"};  // required: their defaults aren't valid
///     static constexpr std::string_view kSigned[] = {"warmth"};        // can be negative
///     static constexpr std::string_view kComputed[] = {"label"};       // can't be written
///     static constexpr std::string_view kDistinct[] = {"leaf"};        // no two rows have the same in all of these
///     static constexpr std::string_view kHidden[] = {"id"};            // omitted in dumps
///     static constexpr Numbered kNumbered = Numbered::FromOne;         // no number is missing
///
///     int id = 0;
///     Text name;                    // shown as it is; a `TextFormat` has placeholders, which `complete` checks
///     std::string label;
///     egame::Quality quality{};     // written by name; required, because 0 is no quality
///     Positive price;               // required, too, because it has no default
///     int warmth = 0;
///     int cups = -1;                // a row can write this -1, too
///     Id<"Item"> leaf;              // a row of `Item`, which must exist
///     Id<"Buffer"> effect;          // not required, so 0 and -1 mean none
///     std::vector<ItemCost> water;  // `ItemCost` names its key in `kKey`, so no item is listed twice
///
///     void complete();                                        // runs for each row: checks it, and computes fields
///     static void finish(std::vector<TeaRow>& rows);          // runs once, with all rows in order; can add some
///     RowReference followsFrom() const;                       // the source of an added row, for error messages
///     void eachReference(const CheckReference& check) const;  // references in other fields than an `Id`
///   };
///   BOOST_DESCRIBE_STRUCT(TeaRow, (), (id, name, label, quality, price, warmth, cups, leaf, effect, water))
///   inline constinit Table<TeaRow> Tea{"Scene/Tea"};  // found by `id`; for other keys: Table<TeaRow, &TeaRow::leaf>
///
/// Besides this header, it needs `base/i18n.hpp`, `consts/egame.hpp` and `settings/positive.hpp`.
///
/// The folder `settings/Scene/Tea` has one row per line, ordered by id. What several rows share is a family, in its
/// `families.jsonl`. `null` resets a field to its default; lists and records are replaced as a whole.
///
///   {"family":"绿茶","quality":"Green","price":30}
///   {"id":1,"like":"绿茶","name":"龙井","leaf":64010}
///
/// A table can be made from others that come before it in the lists (`tables.cpp` of each group). `makeFrom` reports
/// errors with the line of the source. Tables never change after the start, so all threads can read them.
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
