#pragma once

#include "base/layer.hpp"
#include "platform/fight.hpp"
#include "platform/rewards.hpp"

#include <memory>
#include <string>

/// The smallest hosts that let the whole layer run.
namespace kx::host {

/// Writes into a file, or else to the standard error. It can serve several threads.
std::unique_ptr<platform::Logger> makeLogger(const std::string& fileName = {});
std::unique_ptr<platform::Catalogue> makeCatalogue();
std::unique_ptr<platform::Serialiser> makeSerialiser();
std::unique_ptr<platform::Compressor> makeCompressor();
std::unique_ptr<platform::Storage> makeStorage();
std::unique_ptr<platform::Clock> makeClock();
std::unique_ptr<platform::Files> makeFiles();
std::unique_ptr<platform::FightObjects> makeFightObjects();
std::unique_ptr<platform::HttpClient> makeHttpClient();
std::unique_ptr<platform::PseudoRandomManager> makeHistories();

/// One set of services. The members can be replaced before `services` is called.
struct HostServices {
  std::unique_ptr<platform::Logger> logger = makeLogger();
  std::unique_ptr<platform::Catalogue> catalogue = makeCatalogue();
  std::unique_ptr<platform::Serialiser> serialiser = makeSerialiser();
  std::unique_ptr<platform::Compressor> compressor = makeCompressor();
  std::unique_ptr<platform::Storage> storage = makeStorage();
  std::unique_ptr<platform::Clock> clock = makeClock();
  std::unique_ptr<platform::Files> files = makeFiles();
  std::unique_ptr<platform::FightObjects> fightObjects = makeFightObjects();
  std::unique_ptr<platform::PseudoRandomManager> histories = makeHistories();

  Services services() const {
    Services made;
    made.logger = logger.get();
    made.catalogue = catalogue.get();
    made.serialiser = serialiser.get();
    made.compressor = compressor.get();
    made.storage = storage.get();
    made.clock = clock.get();
    made.files = files.get();
    made.fightObjects = fightObjects.get();
    made.pseudoRandomMgr = histories.get();
    made.newHttpClient = makeHttpClient;
    return made;
  }
};

/// Where a file or folder of the game lies, such as "i18n/zh_TW.mo".
std::string gameFile(const std::string& name);

/// Loads the design tables.
void loadTables();

/// What a host does first in a new layer: it imports the modules, loads tables and scripts, and starts the HTTP client.
void startLayer(bool isServer);

}  // namespace kx::host
