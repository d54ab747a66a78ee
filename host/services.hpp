#pragma once

#include "base/layer.hpp"

#include <memory>
#include <string>

/// The smallest hosts that let the whole layer run.
namespace kx::host {

/// Writes into a file, or else to the standard error. It can serve several threads. The logs of earlier runs are kept.
std::unique_ptr<platform::Logger> makeLogger(const std::string& fileName = {});
/// For a command that people call all day: the file has the log of the last run. It works without a log where it has to.
std::unique_ptr<platform::Logger> makeLastRunLogger(const std::string& fileName);
std::unique_ptr<platform::Catalogue> makeCatalogue();
std::unique_ptr<platform::Serialiser> makeSerialiser();
std::unique_ptr<platform::Compressor> makeCompressor();
std::unique_ptr<platform::Storage> makeStorage();
std::unique_ptr<platform::Clock> makeClock();
std::unique_ptr<platform::Files> makeFiles();
std::unique_ptr<platform::HttpClient> makeHttpClient();
std::unique_ptr<platform::PseudoRandomManager> makeHistories();

/// One set of services. The members can be replaced before `services` is called.
struct HostServices {
  HostServices();
  ~HostServices();

  std::unique_ptr<platform::Logger> logger;
  std::unique_ptr<platform::Catalogue> catalogue;
  std::unique_ptr<platform::Serialiser> serialiser;
  std::unique_ptr<platform::Compressor> compressor;
  std::unique_ptr<platform::Storage> storage;
  std::unique_ptr<platform::Clock> clock;
  std::unique_ptr<platform::Files> files;
  std::unique_ptr<platform::PseudoRandomManager> histories;

  Services services() const;
};

/// Where a file or folder of the game lies, such as "i18n/zh_TW.mo".
std::string gameFile(const std::string& name);

/// An error where a file of the design tables is missing in the game's folder. The build has listed them there.
void requireAllRows(const std::string& data);

/// Loads the design tables.
void loadTables();

/// What a host does first in a new layer: it imports the modules, loads tables and scripts, and starts the HTTP client.
void startLayer(bool isServer);

}  // namespace kx::host
