#include "settings/any_table.hpp"

#include "base/json.hpp"

#include <filesystem>
#include <fstream>
#include <future>
#include <mutex>

namespace kx::settings {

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
         {activityTables, hostTables, itemTables, kongfuTables, playerTables, sceneTables, storyTables})
      std::ranges::move(group(), std::back_inserter(list));
    std::ranges::sort(list, {}, &AnyTable::name);
    return list;
  }();
  return kAll;
}

const AnyTable* findTable(std::string_view name) {
  const auto found = std::ranges::find(tables(), name, &AnyTable::name);
  return found == tables().end() ? nullptr : found->get();
}

static Value parse(const std::string& text) {
  try {
    return json::parse(text);
  } catch (const Error& error) {
    convert::wrongValue(error.what());
  }
}

static void readFile(const std::string& file, std::vector<Line>& lines) {
  std::ifstream stream(file);
  std::string text;
  for (int number = 1; std::getline(stream, text); ++number) {
    const std::string place = file + ":" + std::to_string(number);
    convert::within(place, [&] { lines.push_back({place, parse(text)}); });
  }
  if (stream.bad() || !stream.eof()) throw Error(file + ": the file can't be read");
}

static std::vector<Line> readTable(const std::vector<std::string>& folders, std::string_view path) {
  std::vector<std::filesystem::path> files;
  for (const std::string& folder : folders) {
    if (!std::filesystem::is_directory(folder)) throw Error(folder + ": there is no such folder of design tables");
    const auto rows = std::filesystem::path(folder) / path;
    if (!std::filesystem::is_directory(rows)) continue;
    for (const auto& file : std::filesystem::directory_iterator(rows))
      if (file.path().extension() == ".jsonl") files.push_back(file.path());
  }
  std::ranges::sort(files);
  std::vector<Line> lines;
  for (const auto& file : files) readFile(file.string(), lines);
  return lines;
}

void load(AnyTable& table, const std::vector<std::string>& folders) { table.take(readTable(folders, table.path())); }

/// The files of the tables are read side by side; the rows are made here, where their texts can be translated.
static void loadAll(const std::vector<std::string>& folders) {
  std::vector<std::future<std::vector<Line>>> files;
  for (const auto& table : tables())
    files.push_back(std::async(std::launch::async, [&] { return readTable(folders, table->path()); }));
  for (std::size_t at = 0; at < files.size(); ++at) tables()[at]->take(files[at].get());
}

inline std::once_flag gLoaded;  // and so for new code too

void load(const std::vector<std::string>& folders) { std::call_once(gLoaded, loadAll, folders); }

}  // namespace kx::settings
