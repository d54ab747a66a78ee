#pragma once

#include "settings/table.hpp"

/// What can be done with a table whose rows are of any type: load it and show it. Only the lists of tables need this;
/// it is much dearer to compile than looking rows up.
namespace kx::settings {

/// A line of a table's file.
struct Line {
  std::string place;  // "settings/Kongfu/Skill/01_base.jsonl:12"
  Value row;
};

class AnyTable {
 public:
  virtual ~AnyTable() = default;
  virtual std::string_view path() const = 0;
  virtual std::string_view name() const = 0;
  virtual std::size_t size() const = 0;
  /// The whole table as a record, by key, with a record inside for each further field of the key. Or only what stands
  /// under this id; absent when there is nothing.
  virtual Value toValue(std::optional<int> id = {}) const = 0;
  /// Takes the rows of one line each; an error is led by the line's place.
  virtual void take(std::span<const Line> lines) = 0;
};

template <class T>
class TableAccess;

template <class Row, auto FirstKey, auto... MoreKeys>
class TableAccess<Table<Row, FirstKey, MoreKeys...>> final : public AnyTable {
  using Of = Table<Row, FirstKey, MoreKeys...>;

 public:
  explicit TableAccess(Of& table) : mTable(table) {}

  std::string_view path() const override { return mTable.path(); }
  std::string_view name() const override { return mTable.name(); }
  std::size_t size() const override { return mTable.size(); }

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

  void take(std::span<const Line> lines) override {
    std::vector<Row> rows;
    rows.reserve(lines.size());
    boost::unordered_flat_map<typename Of::Key, const Line*> known;
    known.reserve(lines.size());
    for (const Line& line : lines)
      convert::within(line.place, [&] {
        rows.push_back(fromValue<Row>(line.row));
        checkComplete(rows.back(), convert::recordOf(line.row));
        const typename Of::Key key = Of::keyOf(rows.back());
        const auto [earlier, isNew] = known.emplace(key, &line);
        if (!isNew)
          convert::wrongValue(fmt::format("row {} stands at {} already", Of::textOfKey(key), earlier->second->place));
      });
    mTable.mContent = Of::indexed(std::move(rows));
  }

 private:
  /// A line gives the fields of the row's key, and every code that has no usual value.
  static void checkComplete(const Row& row, const Record& line) {
    boost::mp11::mp_for_each<boost::describe::describe_members<Row, boost::describe::mod_public>>([&](auto field) {
      const std::string_view name = convert::nameOf(field.name);
      if ((isOfKey(field.pointer) || isNoCode(row.*field.pointer)) && line.get(name).isAbsent())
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
};

/// A group's list of tables.
using Tables = std::vector<std::unique_ptr<AnyTable>>;
template <class... Ts>
Tables listOf(Ts&... tables) {
  Tables list;
  (list.push_back(std::make_unique<TableAccess<Ts>>(tables)), ...);
  return list;
}

/// Every table, in the order of their names.
const Tables& tables();

/// The table of this name, or nothing.
const AnyTable* findTable(std::string_view name);

/// Loads one table.
void load(AnyTable& table, const std::vector<std::string>& folders);

}  // namespace kx::settings
