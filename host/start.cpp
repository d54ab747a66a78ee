#include "host/services.hpp"

#include "base/import.hpp"
#include "consts/eopr.hpp"
#include "network/gmmsgdef.hpp"
#include "network/httpclient.hpp"
#include "network/msgdefine.hpp"
#include "platform/http.hpp"
#include "platform/rewards.hpp"
#include "script/script_mgr.hpp"
#include "settings/Host/OpResult.hpp"

#include <dlfcn.h>

#include <filesystem>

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
  made.newHttpClient = makeHttpClient;
  return made;
}

/// Beside the program where the layer is a part of it.
static std::filesystem::path besideLibrary(const char* name) {
  Dl_info library;
  const bool isFound = dladdr(reinterpret_cast<const void*>(&importAll), &library) != 0;
  const std::filesystem::path file = isFound ? library.dli_fname : std::filesystem::read_symlink("/proc/self/exe");
  return std::filesystem::path(file).replace_filename(name);
}

std::string gameFile(const std::string& name) {
  return std::filesystem::proximate(besideLibrary("data") / name);  // as short as a reader wants it
}

void loadTables() { settings::load({gameFile("common/scripts/settings"), gameFile("host/settings")}); }

static void initResults() {
  std::map<int, std::string> names;
  for (const settings::OpResultRow& row : settings::OpResult) names[row.code] = row.id;
  eopr::init(names);
}

void startLayer(bool isServer) {
  state<import::Registry>().searchPath = besideLibrary("modules/?.so");
  importAll();
  msgdefine::templates();  // a mistake in the messages stops the start
  gmmsgdef::templates();
  loadTables();
  initResults();
  script_mgr::init(isServer);
  httpclient::init();
}

}  // namespace kx::host
