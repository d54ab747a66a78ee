#pragma once

#include "base/value.hpp"
#include "consts/egame.hpp"

#include <memory>
#include <string>

/// The usage-analytics package of a phone. It consists of five interfaces, each behind a wrapper that may be missing.
namespace kx::platform::analytics {

class Interface {
 public:
  virtual ~Interface() = default;
};

class Account : public Interface {
 public:
  virtual void login(const std::string& accountId, const std::string& gameServer) = 0;
  virtual void logout() = 0;
  virtual void setLevel(int level) = 0;
  /// `None` means unspecified.
  virtual void setGender(egame::Sex gender) = 0;
  virtual void setAccountType(int type) = 0;
  virtual void setAge(int age) = 0;
  virtual void setGameServer(const std::string& server) = 0;
  virtual void addTag(const std::string& tag, const std::string& subTag) = 0;
  virtual void removeTag(const std::string& tag, const std::string& subTag) = 0;
};

class Event : public Interface {
 public:
  virtual void onEventBeforeLogin(const std::string& eventId, const RecordRef& map, double duration) = 0;
  virtual void onEvent(const std::string& eventId, const RecordRef& map) = 0;
};

class Agent : public Interface {
 public:
  virtual void onStart(const std::string& appId, const std::string& channelId) = 0;
  virtual void setDebugMode(bool mode) = 0;
  /// Defers reports until the player logs in.
  virtual void reportAfterLogin() = 0;
  virtual void reportError(const std::string& title, const std::string& content) = 0;
};

class Levels : public Interface {
 public:
  virtual void begin(const std::string& levelId) = 0;
  virtual void complete(const std::string& levelId) = 0;
  virtual void fail(const std::string& levelId, const std::string& reason) = 0;
};

class Package {
 public:
  virtual ~Package() = default;
  /// The interface behind the wrapper at this path, or null.
  virtual std::shared_ptr<Interface> load(const std::string& path) = 0;
};

}  // namespace kx::platform::analytics
