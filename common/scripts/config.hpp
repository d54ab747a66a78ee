#pragma once

#include "consts/egame.hpp"

#include <string>
#include <vector>

/// The client's configuration file: the game servers to choose from, and the messages shown when one refuses a login.
/// Texts are stored as written: show them with `tr`.
namespace kx::config {

struct ServerEntry {
  int id = 0;
  std::string name;
  std::string ip;
  int port = 0;
  egame::ServerState state{};
  int state2 = 1;
  std::string HttpUrl;  // the pay endpoint
  friend bool operator==(const ServerEntry&, const ServerEntry&) = default;
};
BOOST_DESCRIBE_STRUCT(ServerEntry, (), (id, name, ip, port, state, state2, HttpUrl))

struct Refusals {
  std::string ConnectionClose;
  std::string ServerClose;
  friend bool operator==(const Refusals&, const Refusals&) = default;
};
BOOST_DESCRIBE_STRUCT(Refusals, (), (ConnectionClose, ServerClose))

struct Config {
  std::vector<ServerEntry> GS;  // in display order
  Refusals Result;
  friend bool operator==(const Config&, const Config&) = default;
};
BOOST_DESCRIBE_STRUCT(Config, (), (GS, Result))

/// Reads the file, which is `common/scripts/config.json` in the game's data, into `state<config::Config>()`. Throws an
/// error that names the file and what is wrong in it.
const Config& load(const std::string& fileName);

}  // namespace kx::config
