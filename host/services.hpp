#pragma once

#include "base/layer.hpp"
#include "platform/fight.hpp"

#include <memory>

/// The smallest hosts that let the whole layer run.
namespace kx::host {

std::unique_ptr<platform::Logger> makeLogger();
std::unique_ptr<platform::Catalogue> makeCatalogue();
std::unique_ptr<platform::Serialiser> makeSerialiser();
std::unique_ptr<platform::Compressor> makeCompressor();
std::unique_ptr<platform::Storage> makeStorage();
std::unique_ptr<platform::Clock> makeClock();
std::unique_ptr<platform::Files> makeFiles();
std::unique_ptr<platform::FightObjects> makeFightObjects();
std::unique_ptr<platform::HttpClient> makeHttpClient();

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
    made.newHttpClient = makeHttpClient;
    return made;
  }
};

}  // namespace kx::host
