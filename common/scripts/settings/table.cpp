/*
 * Loads the design tables once per process, in phases that each rely on the one before: open the
 * files, read them, close the tables in list order, check references, drop the sources. Mistakes
 * are collected as text and thrown together as one error, so a designer sees many at once. After a
 * hot reload, the file hashes and symbol names are compared with what was loaded, to name the
 * changes that need a restart.
 */
#include "settings/any_table.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "base/patch.hpp"
#include "global/FightMap.hpp"
#include "global/SpecialHero.hpp"
#include "global/records.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/script_list.hpp"

#include <boost/algorithm/string/erase.hpp>
#include <boost/unordered/unordered_flat_map.hpp>
#include <fmt/ranges.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <future>
#include <map>
#include <mutex>
#include <numeric>
#include <set>
#include <thread>

namespace kx::settings {

// Numbers come first, then the text if there is one: 13 and 2 give "13, 2". A key of one number is
// the bare number, which the lookup of scripts relies on.
std::string textOf(const RowKey& key) {
  std::string text;
  for (std::size_t at = 0; at < key.count; ++at) text += (at == 0 ? "" : ", ") + std::to_string(key.numbers[at]);
  if (!key.text.empty()) text += (text.empty() ? "" : ", ") + std::string(key.text);
  return text;
}

void throwMissing(std::string_view table, const RowKey& key) {
  throw Error(fmt::format("table {} has no row {}", table, textOf(key)));
}

void throwNotLoaded(std::string_view table) {
  throw Error(fmt::format("table {} isn't loaded: start the kx::Layer first", table));
}

// Stores the key as text, because a RowKey only views its text and the error can outlive the row.
RowError::RowError(const RowReference& row, std::string_view problem)
    : std::runtime_error(std::string(problem.substr(problem.starts_with(": ") ? 2 : 0))),
      table(row.table),
      key(textOf(row.key)) {}

// Returns places instead of moving the keys: keys 3, 1, 2 give 1, 2, 0. Rows with equal keys stay
// in their given order.
std::vector<std::uint32_t> inOrder(std::span<const RowKey> keys) {
  std::vector<std::uint32_t> places(keys.size());
  std::iota(places.begin(), places.end(), 0);
  if (!std::ranges::is_sorted(keys))
    std::ranges::stable_sort(places, {}, [&](std::uint32_t place) -> const RowKey& { return keys[place]; });
  return places;
}

const Tables& tables() {
  static const Tables kAll = [] {
    Tables list;
    // The order of the groups is also the order in which loadNow closes the tables, so a table
    // must come after those it is made from.
    for (Tables (*group)() :
         {kongfuTables, playerTables, itemTables, sceneTables, storyTables, activityTables, shopTables, hostTables})
      std::ranges::move(group(), std::back_inserter(list));
    return list;
  }();
  return kAll;
}

// Null if no table has this name. The table still belongs to the list.
const AnyTable* findTable(std::string_view name) {
  const auto found = std::ranges::find(tables(), name, &AnyTable::name);
  return found == tables().end() ? nullptr : found->get();
}

static std::vector<std::string> filesOf(const std::vector<std::string>& folders, std::string_view path) {
  std::vector<std::string> files;
  for (const std::string& folder : folders) {
    const auto rows = std::filesystem::path(folder) / path;
    // A folder may hold only some of the tables, so a missing subfolder is no mistake.
    if (!std::filesystem::is_directory(rows)) continue;
    for (const auto& file : std::filesystem::recursive_directory_iterator(rows))
      if (file.path().extension() == ".jsonl") files.push_back(file.path().string());
  }
  // Directory iteration has no defined order; sorting makes the order of files and mistakes
  // repeatable.
  std::ranges::sort(files);
  return files;
}

/// Runs jobs in parallel and returns their mistakes in the order of the jobs.
static Mistakes runParallel(std::size_t jobs, const std::function<void(std::size_t job, Mistakes&)>& run) {
  // Each job writes only to its own slot, so the threads need no lock and the mistakes can be
  // joined in job order.
  std::vector<Mistakes> found(jobs);
  std::atomic<std::size_t> next = 0;
  const auto work = [&] {
    for (std::size_t job = next++; job < jobs; job = next++) run(job, found[job]);
  };
  const std::size_t cores = std::max(std::thread::hardware_concurrency(), 1u);  // 0 if unknown
  // The calling thread works too, so one fewer is started: 3 jobs on 8 cores start 2 threads, and
  // 0 jobs start none.
  std::vector<std::future<void>> others(std::clamp<std::size_t>(jobs, 1, cores) - 1);
  for (std::future<void>& other : others) other = std::async(std::launch::async, work);
  work();
  // Rethrows what a job threw. Even then, the futures wait for their threads when destroyed, which
  // happens before `next` and `found` go, as these are declared earlier.
  for (std::future<void>& other : others) other.get();
  Mistakes all;
  for (Mistakes& mistakes : found) std::ranges::move(mistakes, std::back_inserter(all));
  return all;
}

// With 42 mistakes, 30 are listed and the text ends in "... and 12 more".
static void throwIfAny(const Mistakes& mistakes) {
  constexpr std::size_t most = 30;
  if (mistakes.empty()) return;
  const std::span shown(mistakes.data(), std::min(mistakes.size(), most));
  throw Error(fmt::format("{}{}", fmt::join(shown, "\n"),
                          mistakes.size() > most ? fmt::format("\n... and {} more", mistakes.size() - most) : ""));
}

/// The scripts that the server has, such as "scripts.csv SKILL 5"; nothing without a list of scripts.
static std::optional<std::set<std::string>> listedScripts() {
  platform::Files* files = Layer::current().services().files;
  auto rows = files == nullptr ? std::nullopt : files->csv("script/scripts.csv");
  if (!rows) return {};
  const ScriptList list(std::move(*rows));
  std::set<std::string> listed;
  for (const ScriptList::Row& row : list.rows()) {
    if (const std::string mistake = list.mistakeIn(row); !mistake.empty()) throw Error(mistake);
    const std::string_view type = list.text(row, "Type");
    const int id = list.number(row, "Id");
    // A script without a server path isn't listed, so a reference to it counts as missing.
    if (!type.empty() && id > 0 && !list.text(row, "SvrPath").empty())
      listed.insert(fmt::format("scripts.csv {} {}", type, id));
  }
  // A misnamed column reads as empty and every row is skipped. Without this error, each reference
  // to a script would be reported instead of the one cause.
  if (listed.empty())
    throw Error("script/scripts.csv lists no scripts of the server: are its columns Type, Id, ClPath and SvrPath?");
  return listed;
}

void checkGlobalReferences(const FindsRow& findsRow, Mistakes& mistakes) {
  for (const global::SettingsRecord& record : global::records())
    record.eachReference([&](std::string_view field, std::string_view table, int id) {
      // Ids of 0 and below mean no reference.
      if (id > 0 && !findsRow(table, id))
        mistakes.push_back(fmt::format("{}.{}: {} has no row {}", record.name, field, table, id));
    });
}

static Mistakes checkReferences(std::span<const std::unique_ptr<AnyTable>> from) {
  boost::unordered_flat_map<std::string_view, const AnyTable*> known;
  // Holds all tables, not just those in `from`, because a reference can lead to a table outside of
  // it.
  for (const auto& table : tables()) known.emplace(table->name(), table.get());
  const auto scripts = listedScripts();
  const auto findsRow = [&](std::string_view name, const RowKey& key) {
    // The name carries the script type: "scripts.csv SKILL" with key 5 looks for "scripts.csv
    // SKILL 5". Without a list, every script is accepted.
    if (name.starts_with("scripts.csv")) return !scripts || scripts->contains(fmt::format("{} {}", name, textOf(key)));
    if (name == "SpecialHero.list") return global::SpecialHero::list.find(key.numbers[0]) != nullptr;
    if (name == "EventNpc.info")
      return std::ranges::any_of(EventNpc, [&](const auto& group) { return group.info.contains(key.numbers[0]); });
    if (name == "FightMap.list") return global::FightMap::list.find(key.numbers[0]) != nullptr;
    const auto table = known.find(name);
    // Thrown at once instead of collected: the name comes from a reference in the code, not from a
    // row.
    if (table == known.end()) throw Error(fmt::format("unknown table {}", name));
    return table->second->has(key);
  };
  Mistakes mistakes;
  for (const auto& table : from) table->checkReferences(findsRow, mistakes);
  // The global records are checked only when as many tables are loaded as there are.
  if (from.size() == tables().size()) checkGlobalReferences(findsRow, mistakes);
  return mistakes;
}

void loadNow(std::span<const std::unique_ptr<AnyTable>> tables, const std::vector<std::string>& folders) {
  for (const std::string& folder : folders)
    if (!std::filesystem::is_directory(folder)) throw Error(folder + ": this folder of design tables does not exist");
  throwIfAny(runParallel(tables.size(), [&](std::size_t at, Mistakes& mistakes) {
    tables[at]->open(filesOf(folders, tables[at]->path()), mistakes);
  }));
  // One job per file, so that several threads can share a table with many files. The tables must
  // be open by now, for their files to be known.
  std::vector<std::pair<AnyTable*, std::size_t>> files;
  for (const auto& table : tables)
    for (std::size_t file = 0; file < table->files(); ++file) files.emplace_back(table.get(), file);
  // Files of the same table can be read at the same time, so `read` must not change anything that
  // they share without a lock.
  throwIfAny(runParallel(
      files.size(), [&](std::size_t at, Mistakes& mistakes) { files[at].first->read(files[at].second, mistakes); }));
  for (const auto& table : tables) {  // no table is generated from invalid ones
    Mistakes mistakes;
    table->close(mistakes);
    throwIfAny(mistakes);
  }
  // Waits until all tables are closed, because a reference can point to a table later in the list.
  throwIfAny(checkReferences(tables));
  for (const auto& table : tables) table->clearSources();
}

/// Hashes of all tables' files, by path.
static std::map<std::string, std::size_t> contents(const std::vector<std::string>& folders) {
  std::map<std::string, std::size_t> found;
  for (const auto& table : tables())
    for (const std::string& file : filesOf(folders, table->path())) {
      std::ifstream rows(file, std::ios::binary);
      // Hashes the raw bytes, so even a changed space counts. The hashes are compared only within
      // this process.
      found[file] = std::hash<std::string>()({std::istreambuf_iterator(rows), {}});
    }
  return found;
}

// Inline variables keep their values in a reload
inline std::once_flag gLoaded;
inline std::vector<std::string> gFolders;
// The state of the files when the rows were loaded. A reload doesn't renew it, so a changed file
// is named again after each reload until the restart.
inline std::map<std::string, std::size_t> gContents;

constexpr std::string_view kOfTable = "kx::settings::TableAccess<kx::settings::Table<kx::settings::";
constexpr std::string_view kOfFields = "kx::settings::fieldsOf<kx::settings::";

/// "TeaRow" of a symbol that starts like this, followed by a row type; empty for any other.
static std::string_view rowIn(std::string_view symbol, std::string_view start) {
  if (!symbol.starts_with(start)) return {};
  symbol.remove_prefix(start.size());
  // The row type ends at the comma before the next template argument, or at the closing bracket.
  return symbol.substr(0, symbol.find_first_of(",>"));
}

/// The row type, or the function or constant of the tables, that a symbol belongs to; empty for any other.
static std::string makerIn(const std::string& symbol) {
  for (const std::string_view start : {kOfTable, kOfFields})
    if (const std::string_view row = rowIn(symbol, start); !row.empty()) return std::string(row);
  // Removed first, because its bracket and space would be mistaken for those of the function.
  const std::string name = boost::erase_all_copy(symbol, "(anonymous namespace)::");
  const std::size_t bracket = name.find_first_of("(<");
  // Without a space, `rfind` gives npos, and adding 1 makes it 0, the start of the name.
  const std::size_t begin = name.rfind(' ', bracket) + 1;  // templates are preceded by their result
  // "void kx::settings::f<int>(int)" gives "kx::settings::f". Without a result in front, the name
  // runs to the round bracket and keeps its template arguments, by which the next check can
  // recognize members of Table.
  const std::string maker = name.substr(begin, (begin == 0 ? name.find('(') : bracket) - begin);
  const bool isOfRows = maker.starts_with("kx::settings::") && !maker.starts_with("kx::settings::Table<") &&
                        !maker.starts_with("kx::settings::reader::makeType<");  // changes with an enumeration
  return isOfRows ? maker : std::string();
}

/// A reload doesn't load rows again: names the changes that need a restart.
static std::vector<std::string> missedByReload(const hot_code::Changes& changes) {
  std::vector<std::string> lines;
  for (const std::string& name : changes.added)
    if (const std::string_view row = rowIn(name, kOfTable); !row.empty())
      throw patch::NeedsRestart(fmt::format("the table of {} is new, and tables are loaded only at startup", row));
  const auto now = contents(gFolders);
  for (const auto& [file, content] : now)
    if (const auto known = gContents.find(file); known == gContents.end() || known->second != content)
      lines.push_back(file + " has changed: its rows need a restart of the server.");
  for (const auto& [file, content] : gContents)
    if (!now.contains(file)) lines.push_back(file + " is gone: its rows stay until a restart of the server.");
  // A set, so that a row type with many changed symbols is named once.
  std::set<std::string> makers;
  for (const std::string& changed : changes.replaced)
    if (std::string maker = makerIn(changed); !maker.empty()) makers.insert(std::move(maker));
  if (!makers.empty())
    lines.push_back(
        fmt::format("Rows stay as they were made until a restart of the server: {} changed.", fmt::join(makers, ", ")));
  return lines;
}

Mistakes filesThatNoTableReads(const std::vector<std::string>& folders) {
  Mistakes mistakes;
  for (const std::string& folder : folders) {
    // Skipped here, because loadNow reports a folder that doesn't exist.
    if (!std::filesystem::is_directory(folder)) continue;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      const std::string path = file.path().string();
      const auto isRead = [&](const auto& table) {
        // The slash keeps a table "Scene/Tea" from claiming the files of "Scene/TeaHouse".
        return path.starts_with((std::filesystem::path(folder) / table->path()).string() + "/");
      };
      if (file.path().extension() == ".jsonl" && std::ranges::none_of(tables(), isRead))
        mistakes.push_back(path + ": no table reads this file");
    }
  }
  return mistakes;
}

void load(const std::vector<std::string>& folders) {
  // If loading throws, the flag stays unset and a later call tries again. Concurrent callers wait
  // for the one that loads.
  std::call_once(gLoaded, [&] {
    throwIfAny(filesThatNoTableReads(folders));
    loadNow(tables(), folders);
    for (const std::string& folder : folders) gFolders.push_back(std::filesystem::canonical(folder));  // for `chdir`
    // Uses the canonical folders, as the comparison after a reload does; otherwise the same file
    // could have two paths.
    gContents = contents(gFolders);
  });
  // Outside of the once-block, so it also runs when the tables are already loaded.
  patch::tellMissed(&missedByReload);
}

}  // namespace kx::settings
