#pragma once

#include "base/layer.hpp"

#include <memory>
#include <string>

/// A minimal client and server that run the whole layer.
namespace kx::host {

/// Writes to a file, or by default to stderr. Thread-safe. The logs of earlier runs are kept.
std::unique_ptr<platform::Logger> makeLogger(const std::string& fileName = {});
/// For commands that are run often: keeps only the log of the last run. If the file can't be written, nothing is
/// logged.
std::unique_ptr<platform::Logger> makeLastRunLogger(const std::string& fileName);
std::unique_ptr<platform::Catalogue> makeCatalogue();
std::unique_ptr<platform::Serialiser> makeSerialiser();
std::unique_ptr<platform::Compressor> makeCompressor();
std::unique_ptr<platform::Storage> makeStorage();
/// Its `serverTime` is that of this machine. Clients elsewhere need a clock that they set by `CS_GetServerTime`.
std::unique_ptr<platform::Clock> makeClock();
std::unique_ptr<platform::Files> makeFiles();
std::unique_ptr<platform::HttpClient> makeHttpClient();
std::unique_ptr<platform::PseudoRandomManager> makeHistories();

/// The default services. Members can be replaced before calling `services`.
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

/// The path of one of the game's files or folders, such as "i18n/zh_TW.mo". They are in the folder that the environment
/// variable KX_DATA names, or else in `data` beside the library.
std::string gameFile(const std::string& name);

/// Throws if a file of the design tables is missing in the game's folder. The build writes the list of files there.
void requireAllRows(const std::string& data);

/// Loads the design tables.
void loadTables();

/// Starts a new layer: imports the modules, loads tables and scripts, and starts the HTTP client.
void startLayer(bool isServer);

}  // namespace kx::host
