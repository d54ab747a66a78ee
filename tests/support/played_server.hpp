#pragma once

#include "base/data_mgr.hpp"
#include "base/i18n.hpp"
#include "host/client/client.hpp"
#include "host/server/server.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/placeholders.hpp"

#include <gtest/gtest.h>

namespace kx::host {

using Lines = std::vector<std::string>;

/// Collects the warnings and errors of all threads.
class Problems : public platform::Logger {
 public:
  void log(Level level, std::string_view, std::string_view text) override {
    if (level != Level::Warning && level != Level::Error) return;
    const std::lock_guard lock(mMutex);
    mLines.emplace_back(text);
  }
  std::string callStack() override { return {}; }

  Lines take() {
    const std::lock_guard lock(mMutex);
    return std::exchange(mLines, {});
  }

 private:
  std::mutex mMutex;
  Lines mLines;
};

/// A server, and clients that connect to it over the network.
struct PlayedServer : testing::Test {
  Problems problems;
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
  Server server{*channel, problems, {.threads = 2, .seed = 1}};
  Lines screen;

  /// The client shows texts untranslated, even if there is a catalogue.
  std::unique_ptr<Client> newClient() {
    auto client = std::make_unique<Client>(server.port(), channel, problems,
                                           [this](const std::string& line) { screen.push_back(line); }, 1);
    i18n::disable(true);
    return client;
  }
};

/// What the screen shows for a result.
inline std::string textOf(const eopr::Result& result, const std::vector<Value>& values = {}) {
  std::vector<std::string> shown;
  for (const Value& value : values) shown.push_back(kx::textOf(value));
  return settings::fillPlaceholders(settings::OpResult[result.code()].text, shown);
}

inline Value ownPlayer(const char* field) { return data_mgr::get("player_infor")->get(field); }

}  // namespace kx::host
