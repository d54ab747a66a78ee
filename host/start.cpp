/*
 * Creates the host's services and starts the layer on top of them. Starting goes through modules,
 * message definitions, tables, names of results, scripts and the HTTP client, in this order,
 * because later steps use what earlier ones loaded. All data files come from one folder, which is
 * either named in the environment or found beside the library. Most problems end the start with an
 * `Error` that says which file or row is at fault; missing translations are only logged.
 */
#include "host/services.hpp"

#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "base/log.hpp"
#include "consts/eopr.hpp"
#include "network/gmmsgdef.hpp"
#include "network/httpclient.hpp"
#include "network/msgdefine.hpp"
#include "platform/http.hpp"
#include "platform/rewards.hpp"
#include "script/script_mgr.hpp"
#include "settings/Host/OpResult.hpp"

#include <fmt/core.h>

#include <filesystem>
#include <fstream>
#include <set>

namespace kx::host {

HostServices::HostServices()
    : logger(makeLogger()),
      catalogue(makeCatalogue()),
      serialiser(makeSerialiser()),
      compressor(makeCompressor()),
      storage(makeStorage()),
      clock(makeClock()),
      files(makeFiles()),
      histories(makeHistories()) {}
HostServices::~HostServices() = default;

// Hands out plain pointers. This object keeps the ownership, so it must outlive everything that
// uses them.
Services HostServices::services() const {
  Services made;
  made.logger = logger.get();
  made.catalogue = catalogue.get();
  made.serialiser = serialiser.get();
  made.compressor = compressor.get();
  made.storage = storage.get();
  made.clock = clock.get();
  made.files = files.get();
  made.pseudoRandomMgr = histories.get();
  // The function itself is handed over, not a client, so that clients can be made on demand.
  made.newHttpClient = makeHttpClient;
  return made;
}

// Swaps the last part of the library's path: for "/opt/kx/layer.so" and "data" it gives
// "/opt/kx/data".
static std::filesystem::path besideLibrary(const char* name) {
  return std::filesystem::path(hot_code::libraryPath()).replace_filename(name);
}

static std::filesystem::path dataFolder() {
  static const std::filesystem::path start = std::filesystem::current_path();  // a host can change it before a reload
  const char* const named = std::getenv("KX_DATA");
  // An empty KX_DATA counts as unset. A relative one is taken from the folder at the first call;
  // an absolute one replaces `start` altogether, as `/` does with absolute paths.
  return named != nullptr && *named != '\0' ? start / named : besideLibrary("data");
}

/// The path from the current folder, which is shorter in messages, or the whole one if that folder was deleted.
static std::string pathFromHere(const std::filesystem::path& file) {
  // With an error code, a deleted current folder is reported here instead of thrown.
  std::error_code isDeleted;
  const std::filesystem::path here = std::filesystem::current_path(isDeleted);
  return isDeleted ? file : std::filesystem::proximate(file, here);
}

std::string gameFile(const std::string& name) { return pathFromHere(dataFolder() / name); }

static bool isMissingOrEmpty(const std::string& file) {
  // The order matters: `is_empty` throws if the file doesn't exist.
  return !std::filesystem::exists(file) || std::filesystem::is_empty(file);
}

// Checks the folder, then the list, then each file in the list, so that the message names the
// first thing that is wrong.
void requireAllRows(const std::string& data) {
  if (!std::filesystem::exists(data))
    throw Error(data + ": this folder is missing: copy kx/data from your build there, or name it in KX_DATA");
  const std::string rows = data + "/rows.txt";
  if (isMissingOrEmpty(rows))
    throw Error(rows + ": this list of table files is missing or empty: copy the whole folder kx/data from your build");
  std::ifstream list(rows);
  for (std::string file; std::getline(list, file);)
    if (const std::string path = data + "/" + file; isMissingOrEmpty(path))
      throw Error(path + ": this file of a table is missing or empty. If you renamed or deleted it, run make build");
}

void loadTables() {
  // Comes before loading, so that an incomplete copy of the data is reported with advice on how to
  // repair it.
  requireAllRows(pathFromHere(dataFolder()));
  settings::load({gameFile("common/scripts/settings"), gameFile("host/settings")});
}

/// The host's table contains its own results in addition to the layer's.
static void initResults() {
  std::map<int, std::string> names;
  std::set<std::string_view> known;
  for (const settings::OpResultRow& row : settings::OpResult) {
    // Ids must be unique, whereas of several rows with one code the last gives the name.
    if (!known.insert(row.id).second)
      throw Error(fmt::format("OpResult {}: \"{}\" has a row already", row.code, row.id));
    names[row.code] = row.id;
  }
  // The host may have more results than the layer, but not fewer.
  for (const eopr::Result& result : eopr::kAll)
    if (!known.contains(result.name)) throw Error(fmt::format("OpResult has no row \"{}\"", result.name));
  eopr::init(names);
}

void startLayer(bool isServer) {
  state<import::Registry>().searchPath = besideLibrary("modules/?.so");
  importAll();
  msgdefine::templates();  // throws here, at the start, if a definition is invalid
  gmmsgdef::templates();
  loadTables();
  if (const std::string texts = gameFile("i18n/zh_TW.mo"); isMissingOrEmpty(texts))
    log::error("%s is missing or empty: texts appear in simplified characters", texts);
  // Reads the table of results, so it must come after `loadTables()`.
  initResults();
  script_mgr::init(isServer);
  if (!script_mgr::isComplete())
    throw Error("script/scripts.csv has a mistake, or names scripts that the program lacks: see the log");
  httpclient::init();
}

}  // namespace kx::host
