#pragma once

#include "settings/row_reader.hpp"
#include "settings/table.hpp"

#include <functional>

/// What can be done with a table whose rows are of any type: load it and show it. Only the lists of tables need this;
/// it is much dearer to compile than looking rows up.
namespace kx::settings {

/// What is wrong with the rows, one message for each mistake.
using Mistakes = std::vector<std::string>;

/// Runs what reads or checks something, and keeps its error.
template <class Run>
void keepMistake(Mistakes& mistakes, const std::string& place, Run run) {
  try {
    convert::within(place, run);
  } catch (const Error& error) {
    mistakes.push_back(error.what());
  }
}

/// Hands on each line of a file.
using TakeLine = std::function<void(const Json& json, int line)>;
void eachLine(const std::string& file, Mistakes& mistakes, const TakeLine& take);

/// Whether the row that a field names exists.
using FindsRow = std::function<bool(std::string_view table, int id)>;

/// Follows what the settings of `global` name.
void followGlobal(const FindsRow& findsRow, Mistakes& mistakes);

class AnyTable {
 public:
  virtual ~AnyTable() = default;
  virtual std::string_view path() const = 0;
  virtual std::string_view name() const = 0;
  virtual std::size_t size() const = 0;
  virtual bool has(int id) const = 0;
  /// The whole table as a record, by key, with a record inside for each further field of the key. Or only what stands
  /// under this id; absent when there is nothing.
  virtual Value toValue(std::optional<int> id = {}) const = 0;

  // Loading, in these steps. The first two run in any thread, the files of a table side by side.
  virtual void open(const std::vector<std::string>& files, Mistakes& mistakes) = 0;
  virtual std::size_t files() const = 0;
  virtual void read(std::size_t file, Mistakes& mistakes) = 0;
  virtual void close(Mistakes& mistakes) = 0;
  virtual void follow(const FindsRow& findsRow, Mistakes& mistakes) = 0;
};

template <class T>
class TableAccess;

template <class Row, auto FirstKey, auto... MoreKeys>
class TableAccess<Table<Row, FirstKey, MoreKeys...>> final : public AnyTable {
  using Of = Table<Row, FirstKey, MoreKeys...>;
  using Key = typename Of::Key;

 public:
  explicit TableAccess(Of& table) : mTable(table) {}

  std::string_view path() const override { return mTable.path(); }
  std::string_view name() const override { return mTable.name(); }
  std::size_t size() const override { return mTable.size(); }
  bool has(int id) const override {
    const Row* row = std::ranges::lower_bound(mTable, id, {}, firstKeyOf);
    return row != mTable.end() && firstKeyOf(*row) == id;
  }

  Value toValue(std::optional<int> id) const override {
    const RecordRef made = record();
    for (const Row& row : mTable) {
      const Value keys[] = {kx::toValue(row.*FirstKey), kx::toValue(row.*MoreKeys)...};
      if (id && keys[0] != Value(*id)) continue;
      Record* within = made.get();
      for (std::size_t at = 0; at + 1 < std::size(keys); ++at) {
        if (within->get(keys[at]).isAbsent()) within->set(keys[at], record());
        within = within->get(keys[at]).record();
      }
      within->set(keys[std::size(keys) - 1], kx::toValue(row));
    }
    return id ? made->get(*id) : Value(made);
  }

  void open(const std::vector<std::string>& files, Mistakes& mistakes) override {
    mLoading = std::make_unique<Loading>();
    for (const std::string& file : files)
      if (!file.ends_with("/families.jsonl"))
        mLoading->files.push_back({file});
      else
        eachLine(file, mistakes, [&](const Json& json, int) {
          const auto& record = reader::record(json);
          if (!record.contains(reader::kFamily) || record.contains(reader::kLike))
            convert::wrongValue("a family has a name, and no family of its own");
          Row family;
          readFields(json, family);
          if (!mLoading->families.emplace(reader::text(record.at(reader::kFamily)), std::move(family)).second)
            convert::wrongValue("there is a family of this name already");
        });
  }

  std::size_t files() const override { return mLoading->files.size(); }

  void read(std::size_t at, Mistakes& mistakes) override {
    File& file = mLoading->files[at];
    eachLine(file.path, mistakes, [&](const Json& json, int line) {
      const auto& record = reader::record(json);
      Row row = familyOf(record);
      readFields(json, row);
      checkComplete(row, record);
      file.rows.push_back(std::move(row));
      file.lines.push_back(line);
    });
  }

  void close(Mistakes& mistakes) override {
    std::vector<File>& files = mLoading->files;
    std::erase_if(files, [](const File& file) { return file.rows.empty(); });
    sortBy(files, [](const File& file) { return Of::keyOf(file.rows.front()); });

    std::vector<Row> rows;
    std::size_t count = 0;
    for (const File& file : files) count += file.rows.size();
    rows.reserve(count);
    mLoading->places.reserve(count);
    auto translate = [](Text& text) { text = Text(text.shown); };
    for (std::size_t file = 0; file < files.size(); ++file)
      for (std::size_t at = 0; at < files[file].rows.size(); ++at) {
        Row& row = rows.emplace_back(std::move(files[file].rows[at]));
        const Place& place = mLoading->places.emplace_back(Of::keyOf(row), file, files[file].lines[at]);
        eachPart(row, translate);
        if constexpr (requires { row.complete(); })
          keepMistake(mistakes, textOf(place), [&] { row.complete(); });
      }
    sortBy(mLoading->places, [](const Place& place) -> const Key& { return place.key; });
    for (std::size_t at = 1; at < mLoading->places.size(); ++at)
      if (mLoading->places[at].key == mLoading->places[at - 1].key)
        keepMistake(mistakes, textOf(mLoading->places[at]), [&] {
          convert::wrongValue(fmt::format("row {} stands at {} already", Of::textOfKey(mLoading->places[at].key),
                                          textOf(mLoading->places[at - 1])));
        });
    if constexpr (requires { Row::finish(rows); }) {
      sortBy(rows, Of::keyOf);
      keepMistake(mistakes, std::string(name()), [&] { Row::finish(rows); });
    }
    mTable.mContent = Of::indexed(std::move(rows));
  }

  void follow(const FindsRow& findsRow, Mistakes& mistakes) override {
    for (const Row& row : mTable) {
      const auto check = [&](std::string_view field, std::string_view table, int id) {
        if (id <= 0 || findsRow(table, id)) return;
        mistakes.push_back(fmt::format("{}.{}: {} has no row {}", placeOf(row), field, table, id));
      };
      boost::mp11::mp_for_each<convert::Fields<Row>>([&](auto field) {
        auto visit = [&]<TableName Name>(const Id<Name>& id) { check(convert::nameOf(field.name), id.kTable, id); };
        eachPart(row.*field.pointer, visit);
      });
      if constexpr (requires { row.eachName(check); }) row.eachName(check);
    }
    mLoading.reset();
  }

 private:
  struct File {
    std::string path;
    std::vector<Row> rows{};
    std::vector<int> lines{};
  };
  struct Place {
    Key key;
    std::size_t file;
    int line;
    Place(Key of, std::size_t inFile, int inLine) : key(std::move(of)), file(inFile), line(inLine) {}
  };
  struct Loading {
    std::map<std::string, Row, std::less<>> families;
    std::vector<File> files;
    std::vector<Place> places;
  };

  static int firstKeyOf(const Row& row) { return static_cast<int>(row.*FirstKey); }

  std::string textOf(const Place& place) const {
    return mLoading->files[place.file].path + ":" + std::to_string(place.line);
  }
  /// Where a row stands, or what it is called when it follows from others.
  std::string placeOf(const Row& row) const {
    const auto found = std::ranges::lower_bound(mLoading->places, Of::keyOf(row), {}, &Place::key);
    if (found != mLoading->places.end() && found->key == Of::keyOf(row)) return textOf(*found);
    return fmt::format("{} {}", name(), Of::textOfKey(Of::keyOf(row)));
  }

  Row familyOf(const boost::json::object& record) const {
    const auto like = record.find(reader::kLike);
    if (like == record.end()) return Row();
    const auto family = mLoading->families.find(reader::text(like->value()));
    if (family == mLoading->families.end())
      convert::wrongValue("there is no family " + reader::text(like->value()));
    return family->second;
  }

  /// A line gives the fields of the row's key, and every code that has no usual value stands in it or its family.
  static void checkComplete(const Row& row, const boost::json::object& record) {
    boost::mp11::mp_for_each<boost::describe::describe_members<Row, boost::describe::mod_public>>([&](auto field) {
      const std::string_view name = convert::nameOf(field.name);
      if (isOfKey(field.pointer) ? !record.contains(name) : isNoCode(row.*field.pointer))
        convert::wrongValue(fmt::format("the row has no {}", name));
    });
  }
  static bool isOfKey(auto field) { return isSame(field, FirstKey) || (isSame(field, MoreKeys) || ...); }
  template <class One, class Other>
  static bool isSame(One one, Other other) {
    if constexpr (std::same_as<One, Other>) return one == other;
    return false;
  }
  template <class T>
  static bool isNoCode(const T& value) {
    if constexpr (convert::IsCode<T>) return boost::describe::enum_to_string(value, nullptr) == nullptr;
    return false;
  }

  Of& mTable;
  std::unique_ptr<Loading> mLoading;  // while it is being loaded
};

/// A group's list of tables.
using Tables = std::vector<std::unique_ptr<AnyTable>>;
template <class... Ts>
Tables listOf(Ts&... tables) {
  Tables list;
  (list.push_back(std::make_unique<TableAccess<Ts>>(tables)), ...);
  return list;
}

/// Every table; those that others are made from come first.
const Tables& tables();

/// The table of this name, or nothing.
const AnyTable* findTable(std::string_view name);

/// Loads these tables, whose names may lead to each other and to those that are loaded. `load` does it once for all.
void loadNow(std::span<const std::unique_ptr<AnyTable>> tables, const std::vector<std::string>& folders);

}  // namespace kx::settings
