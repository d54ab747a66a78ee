#pragma once

#include "settings/row_reader.hpp"
#include "settings/table.hpp"

#include <map>
#include <memory>
#include <optional>
#include <utility>

/// Type-erased access to the tables, for loading and dumping them. Only the lists of tables need this header, which is
/// much slower to compile than `settings/table.hpp`.
namespace kx::settings {

/// Error messages, one per mistake in the rows.
using Mistakes = std::vector<std::string>;

/// Runs a function and adds its error, if any, to the mistakes.
void keepMistake(Mistakes& mistakes, const std::string& place, const std::function<void()>& run);

/// Whether a row with this key, or with a key that starts with it, exists.
using FindsRow = std::function<bool(std::string_view table, const RowKey& key)>;

/// Checks the references in the settings of `global`.
void checkGlobalReferences(const FindsRow& findsRow, Mistakes& mistakes);

/// A row of any type.
using RowPointer = std::unique_ptr<void, void (*)(void* row)>;

/// A table with any type of rows. `TableAccess` implements what depends on the type.
class AnyTable {
 public:
  explicit AnyTable(std::string_view path) : mPath(path) {}
  virtual ~AnyTable() = default;

  std::string_view path() const { return mPath; }
  std::string_view name() const { return mPath.substr(mPath.rfind('/') + 1); }
  virtual std::size_t size() const = 0;
  /// Whether a row has this key, or a key that starts with it.
  bool has(const RowKey& key) const;
  /// The table as a record, nested by the fields of the key; or only the part with this id, absent if there is none.
  Value toValue(std::optional<int> id = {}) const;

  // The steps of loading, in order. `open` and `read` run in parallel: a table per thread, then a file per thread.
  void open(const std::vector<std::string>& files, Mistakes& mistakes);
  std::size_t files() const { return mFiles.size(); }
  void read(std::size_t file, Mistakes& mistakes);
  void close(Mistakes& mistakes);
  void checkReferences(const FindsRow& findsRow, Mistakes& mistakes);
  void clearSources();

 protected:
  virtual std::span<const Field> fields() const = 0;
  virtual bool isOfKey(const void* part, const void* row) const = 0;
  virtual RowPointer newRow(const void* like) const = 0;
  virtual const void* row(std::size_t at) const = 0;
  virtual RowKey keyOf(const void* row) const = 0;
  /// Whether the row with this key needs no previous row.
  virtual bool canBeFirst(const RowKey& key) const = 0;
  virtual Value valueOf(const void* row) const = 0;
  /// The fields in `kDistinct` with their values; empty without any.
  virtual std::string distinctPart(const void* row) const = 0;
  virtual void complete(void* row) const = 0;
  virtual void eachReference(const void* row, const CheckReference& check) const = 0;
  virtual std::optional<RowReference> followsFrom(const void* row) const = 0;
  /// Fills the table with these rows and the generated ones.
  virtual void keep(std::span<void* const> rows) = 0;

 private:
  struct Line {
    std::string place;
    RowPointer row;
    std::string key;
  };
  struct File {
    std::string path;
    std::vector<Line> lines;
  };

  RowPointer read(const Json& json) const;
  // The steps of `close`
  void completeRows(Mistakes& mistakes);
  void checkDistinct(Mistakes& mistakes) const;
  void checkKeys(Mistakes& mistakes) const;
  void checkGaps(Mistakes& mistakes) const;
  void finish(Mistakes& mistakes);

  /// The line of the row with this key; null if the row is generated.
  const Line* lineOf(std::string_view key) const;
  /// Where to correct the row with this key: its file and line, or the table's name and the key.
  std::string placeOf(std::string_view key) const;
  /// For a generated row, this starts with the place of its source.
  std::string placeOfRow(const void* row) const;
  const AnyTable& tableNamed(std::string_view name) const;

  std::string_view mPath;
  // Only while loading
  std::map<std::string, RowPointer, std::less<>> mFamilies;
  std::vector<File> mFiles;
  std::vector<const Line*> mLines;  // of all files, in the order of their keys
};

template <class T>
class TableAccess;

template <class Row, auto FirstKey, auto... MoreKeys>
class TableAccess<Table<Row, FirstKey, MoreKeys...>> final : public AnyTable {
  using Of = Table<Row, FirstKey, MoreKeys...>;

 public:
  explicit TableAccess(Of& table) : AnyTable(table.path()), mTable(table) {}

  std::size_t size() const override { return mTable.size(); }

 private:
  static const Row& of(const void* row) { return *static_cast<const Row*>(row); }

  std::span<const Field> fields() const override { return fieldsOf<Row>(); }
  bool isOfKey(const void* part, const void* row) const override {
    return part == &(of(row).*FirstKey) || ((part == &(of(row).*MoreKeys)) || ...);
  }
  RowPointer newRow(const void* like) const override {
    return {like ? new Row(of(like)) : new Row(), [](void* row) { delete static_cast<Row*>(row); }};
  }
  const void* row(std::size_t at) const override { return mTable.begin() + at; }
  RowKey keyOf(const void* row) const override { return Of::keyOf(of(row)); }
  bool canBeFirst(const RowKey& key) const override {
    if constexpr (requires { Row::kNumbered; })
      return (Row::kNumbered == Numbered::FromOne ? key.last() : key.last() % 100) == 1;
    return true;
  }
  Value valueOf(const void* row) const override {
    const Value shown = kx::toValue(of(row));
    if constexpr (requires { Row::kHidden; })
      for (const std::string_view field : Row::kHidden) shown.record()->set(field, {});
    return shown;
  }
  std::string distinctPart(const void* row) const override {
    std::string part;
    if constexpr (requires { Row::kDistinct; })
      for (const auto& [name, get] : convert::gettersOf<Row>())
        if (std::ranges::find(Row::kDistinct, name) != std::end(Row::kDistinct))
          part += (part.empty() ? "" : ", ") + std::string(name) + " " + textOf(get(row));
    return part;
  }
  void complete(void* row) const override {
    if constexpr (requires(Row& any) { any.complete(); }) static_cast<Row*>(row)->complete();
  }
  void eachReference(const void* row, const CheckReference& check) const override {
    if constexpr (requires { of(row).eachReference(check); }) of(row).eachReference(check);
  }
  std::optional<RowReference> followsFrom(const void* row) const override {
    if constexpr (requires { of(row).followsFrom(); }) return of(row).followsFrom();
    return {};
  }
  void keep(std::span<void* const> rows) override {
    std::vector<Row> all;
    all.reserve(rows.size());
    for (void* row : rows) all.push_back(std::move(*static_cast<Row*>(row)));
    if constexpr (requires { Row::finish(all); }) Row::finish(all);
    delete std::exchange(mTable.mRows, Of::sorted(std::move(all)));
  }

  Of& mTable;
};

using Tables = std::vector<std::unique_ptr<AnyTable>>;
template <class... Ts>
Tables listOf(Ts&... tables) {
  AnyTable* const made[] = {new TableAccess<Ts>(tables)...};
  return Tables(std::begin(made), std::end(made));
}

// The tables of each folder
Tables activityTables();
Tables hostTables();
Tables itemTables();
Tables kongfuTables();
Tables playerTables();
Tables sceneTables();
Tables shopTables();
Tables storyTables();

/// All tables. Those that others are generated from come first.
const Tables& tables();

/// The table with this name, or null.
const AnyTable* findTable(std::string_view name);

/// A mistake for each `.jsonl` file that belongs to no table.
Mistakes filesThatNoTableReads(const std::vector<std::string>& folders);

/// Loads these tables. They can reference each other and tables that are loaded already.
void loadNow(std::span<const std::unique_ptr<AnyTable>> tables, const std::vector<std::string>& folders);

}  // namespace kx::settings
