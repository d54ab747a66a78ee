#pragma once

#include "base/value.hpp"

#include <string>

namespace kx::platform {

/// Routes received messages to the service that handles them. Only servers have several services.
class NetworkManager {
 public:
  virtual ~NetworkManager() = default;
  /// Routes messages of this name to the service `sid`.
  virtual void addMessage(int sid, const std::string& name) = 0;
};

/// A client's connection to the game server.
class GameServer {
 public:
  virtual ~GameServer() = default;
  /// Sends a message, with or without a payload.
  virtual void send(std::string_view name, const Value& msg = {}) = 0;
};

}  // namespace kx::platform
