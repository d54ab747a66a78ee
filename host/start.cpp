#include "host/services.hpp"

#include "base/import.hpp"
#include "consts/eopr.hpp"
#include "network/gmmsgdef.hpp"
#include "network/httpclient.hpp"
#include "network/msgdefine.hpp"
#include "script/script_mgr.hpp"
#include "settings/Host/OpResult.hpp"

#include <filesystem>

namespace kx::host {

/// The build puts the module files beside the program.
static std::string moduleFiles() {
  std::error_code ignored;  // on systems without reload
  return std::filesystem::read_symlink("/proc/self/exe", ignored).replace_filename("modules/?.so");
}

static void initResults() {
  std::map<int, std::string> names;
  for (const settings::OpResultRow& row : settings::OpResult) names[row.code] = row.id;
  eopr::init(names);
}

void startLayer(bool isServer) {
  state<import::Registry>().searchPath = moduleFiles();
  importAll();
  msgdefine::templates();  // a mistake in the messages stops the start
  gmmsgdef::templates();
  settings::load(kTableFolders);
  initResults();
  script_mgr::init(isServer);
  httpclient::init();
}

}  // namespace kx::host
