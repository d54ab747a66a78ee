#include "settings/any_table.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "base/text.hpp"
#include "global/SpecialHero.hpp"
#include "global/records.hpp"
#include "settings/awaited.hpp"
#include "settings/param_names.hpp"

#include <boost/json/monotonic_resource.hpp>
#include <boost/json/stream_parser.hpp>
#include <fmt/ranges.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <numeric>
#include <set>
#include <thread>

namespace kx::settings {

std::vector<std::uint32_t> sortedPlaces(std::size_t count,
                                        const std::function<bool(std::uint32_t one, std::uint32_t other)>& isLess) {
  std::vector<std::uint32_t> places(count);
  std::iota(places.begin(), places.end(), 0);
  std::ranges::stable_sort(places, isLess);
  return places;
}

Tables activityTables();
Tables hostTables();
Tables itemTables();
Tables kongfuTables();
Tables playerTables();
Tables sceneTables();
Tables storyTables();

const Tables& tables() {
  static const Tables kAll = [] {
    Tables list;
    for (Tables (*group)() :
         {kongfuTables, playerTables, itemTables, sceneTables, storyTables, activityTables, hostTables})
      std::ranges::move(group(), std::back_inserter(list));
    return list;
  }();
  return kAll;
}

const AnyTable* findTable(std::string_view name) {
  const auto found = std::ranges::find(tables(), name, &AnyTable::name);
  return found == tables().end() ? nullptr : found->get();
}

/// Boost.JSON keeps one of two fields of the same name, so a field that a line gives twice shows in their number.
static std::size_t countFields(const Json& json) {
  std::size_t count = 0;
  if (json.is_array())
    for (const Json& element : json.get_array()) count += countFields(element);
  if (json.is_object())
    for (const auto& [name, element] : json.get_object()) count += 1 + countFields(element);
  return count;
}
static std::size_t countColons(std::string_view text) {
  std::size_t count = 0;
  bool isInText = false;
  for (std::size_t at = 0; at < text.size(); ++at) {
    if (text[at] == '"') isInText = !isInText;
    if (isInText && text[at] == '\\') ++at;
    if (!isInText && text[at] == ':') ++count;
  }
  return count;
}

static Json parse(std::string_view text, boost::json::storage_ptr memory) {
  boost::json::stream_parser parser(std::move(memory));
  boost::system::error_code fault;
  const std::size_t taken = parser.write_some(text.data(), text.size(), fault);
  if (!fault) parser.finish(fault);
  if (!fault && taken != text.size()) fault = boost::json::error::extra_data;
  if (fault)
    convert::wrongValue(fmt::format("{} at character {}", fault.message(), utf8Length(text.substr(0, taken)) + 1));
  Json json = parser.release();
  if (countFields(json) != countColons(text)) convert::wrongValue("a field stands here twice");
  return json;
}

void eachLine(const std::string& file, Mistakes& mistakes, const TakeLine& take) {
  std::ifstream stream(file);
  std::vector<unsigned char> buffer(64 * 1024);
  std::string text;
  for (int line = 1; std::getline(stream, text); ++line) {
    boost::json::monotonic_resource memory(buffer.data(), buffer.size());
    keepMistake(mistakes, file + ":" + std::to_string(line), [&] { take(parse(text, &memory), line); });
  }
  if (stream.bad() || !stream.eof()) mistakes.push_back(file + ": the file can't be read");
}

static std::vector<std::string> filesOf(const std::vector<std::string>& folders, std::string_view path) {
  std::vector<std::string> files;
  for (const std::string& folder : folders) {
    const auto rows = std::filesystem::path(folder) / path;
    if (!std::filesystem::is_directory(rows)) continue;
    for (const auto& file : std::filesystem::recursive_directory_iterator(rows))
      if (file.path().extension() == ".jsonl") files.push_back(file.path().string());
  }
  std::ranges::sort(files);
  return files;
}

/// Does jobs side by side, each with mistakes of its own, and returns all of them in the order of the jobs.
static Mistakes sideBySide(std::size_t jobs, const std::function<void(std::size_t job, Mistakes&)>& run) {
  std::vector<Mistakes> found(jobs);
  std::atomic<std::size_t> next = 0;
  const auto work = [&] {
    for (std::size_t job = next++; job < jobs; job = next++) run(job, found[job]);
  };
  {
    std::vector<std::jthread> others(std::min<std::size_t>(std::thread::hardware_concurrency(), jobs) - (jobs > 0));
    for (std::jthread& other : others) other = std::jthread(work);
    work();
  }
  Mistakes all;
  for (Mistakes& mistakes : found) std::ranges::move(mistakes, std::back_inserter(all));
  return all;
}

static void stopAt(const Mistakes& mistakes) {
  constexpr std::size_t most = 30;
  if (mistakes.empty()) return;
  const std::span shown(mistakes.data(), std::min(mistakes.size(), most));
  throw Error(fmt::format("{}{}", fmt::join(shown, "\n"),
                          mistakes.size() > most ? fmt::format("\n... and {} more", mistakes.size() - most) : ""));
}

/// What the list of scripts names for one side at least: "scripts.csv SKILL 5". Without the list there are no scripts.
static std::optional<std::set<std::string>> listedScripts() {
  platform::Files* files = Layer::current().services().files;
  const auto rows = files == nullptr ? std::nullopt : files->csv("script/scripts.csv");
  if (!rows) return {};
  std::set<std::string> listed;
  for (const std::vector<std::string>& row : *rows)
    if (row.size() > 2 && !(row[2] + row.back()).empty()) listed.insert("scripts.csv " + row[0] + " " + row[1]);
  return listed;
}

void followGlobal(const FindsRow& findsRow, Mistakes& mistakes) {
  for (const global::SettingsRecord& record : global::records())
    record.eachName([&](std::string_view field, std::string_view table, int id) {
      if (id > 0 && !findsRow(table, id))
        mistakes.push_back(fmt::format("{}.{}: {} has no row {}", record.name, field, table, id));
    });
}

/// Follows what rows name, and says which of the awaited rows have arrived.
static Mistakes followNames(std::span<const std::unique_ptr<AnyTable>> from) {
  boost::unordered_flat_map<std::string_view, const AnyTable*> known;
  for (const auto& table : tables()) known.emplace(table->name(), table.get());
  const auto scripts = listedScripts();
  std::set<const Awaited*> missing;
  const auto findsRow = [&](std::string_view name, int id) {
    if (name == kItemScripts || name == kSkillScripts)
      return !scripts || scripts->contains(fmt::format("{} {}", name, id));
    if (name == kHeroCards) return static_cast<std::size_t>(id) <= global::SpecialHero::list.size();
    const auto table = known.find(name);
    if (table == known.end()) throw Error(fmt::format("there is no table {}", name));
    if (table->second->has(id)) return true;
    const auto awaited = std::ranges::find_if(kAwaited, [&](const Awaited& rows) {
      return rows.table == name && rows.first <= id && id <= rows.last;
    });
    if (awaited == std::end(kAwaited)) return false;
    missing.insert(awaited);
    return true;
  };
  Mistakes mistakes;
  for (const auto& table : from) table->follow(findsRow, mistakes);
  if (from.size() != tables().size()) return mistakes;
  followGlobal(findsRow, mistakes);
  for (const Awaited& rows : kAwaited)
    if (!missing.contains(&rows))
      log::info("The rows %d to %d of %s stand now, as far as others name them: they are awaited no more.", rows.first,
                rows.last, rows.table);
  return mistakes;
}

void loadNow(std::span<const std::unique_ptr<AnyTable>> tables, const std::vector<std::string>& folders) {
  for (const std::string& folder : folders)
    if (!std::filesystem::is_directory(folder)) throw Error(folder + ": there is no such folder of design tables");
  stopAt(sideBySide(tables.size(), [&](std::size_t at, Mistakes& mistakes) {
    tables[at]->open(filesOf(folders, tables[at]->path()), mistakes);
  }));
  std::vector<std::pair<AnyTable*, std::size_t>> files;
  for (const auto& table : tables)
    for (std::size_t file = 0; file < table->files(); ++file) files.emplace_back(table.get(), file);
  Mistakes mistakes = sideBySide(
      files.size(), [&](std::size_t at, Mistakes& found) { files[at].first->read(files[at].second, found); });
  for (const auto& table : tables) table->close(mistakes);
  stopAt(mistakes);
  stopAt(followNames(tables));
}

inline std::once_flag gLoaded;  // and so for new code too

void load(const std::vector<std::string>& folders) {
  std::call_once(gLoaded, [&] { loadNow(tables(), folders); });
}

}  // namespace kx::settings
