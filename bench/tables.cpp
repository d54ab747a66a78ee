#include "base/import.hpp"
#include "base/json.hpp"
#include "host/services.hpp"
#include "ratio.hpp"
#include "settings/any_table.hpp"

#include <filesystem>
#include <fstream>

namespace kx::bench {

static const std::vector<std::string> kFolders = {KX_SOURCE_DIR "/common/scripts/settings",
                                                  KX_SOURCE_DIR "/host/settings"};

/// The lines of all tables, each as a record.
static std::vector<Value> readAll() {
  std::vector<Value> rows;
  for (const std::string& folder : kFolders)
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      if (file.path().extension() != ".jsonl") continue;
      std::ifstream stream(file.path());
      for (std::string line; std::getline(stream, line);) rows.push_back(json::parse(line));
    }
  return rows;
}

/// The memory for an additional thread's layer, with every module.
static double bytesOfALayer() {
  host::HostServices host;
  Services services = host.services();
  services.logger = nullptr;
  services.catalogue = nullptr;  // it belongs to the host, not to the layer
  const auto before = heldBytes();
  Layer layer(services);
  importAll();
  return static_cast<double>(heldBytes() - before);
}

static void run() {
  bytesOfALayer();
  show("memory of an additional layer", bytesOfALayer() / 1024, "KB");

  host::HostServices host;
  Services services = host.services();
  services.logger = nullptr;
  Layer layer(services);
  const OnOneCore here;
  measure({"loading all tables (" + std::to_string(readAll().size()) + " rows)", "reading them as records", 4,
           [] { settings::loadNow(settings::tables(), kFolders); }, [] { benchmark::DoNotOptimize(readAll()); }});
}

static const Register tables{"tables", run};

}  // namespace kx::bench
