#pragma once

#include "platform/analytics.hpp"

/// Reports how a client is used, through the usage-analytics package that phones have. Elsewhere, and while the package
/// lacks an interface, its reports do nothing.
namespace kx::analytics_client {

/// Binds the package's interfaces.
void initSDK();
/// The bound interface "account", "event", "agent", "levels" or "item", or nothing.
platform::analytics::Interface* getClass(std::string_view name);

void onStart(const std::string& appId, const std::string& channelId);
void setDebugMode(bool mode);
/// Holds the reports back until the login.
void setReportMode();
void reportError(const std::string& title, const std::string& content);

void login(const std::string& accountId, const std::string& gameServer);
void logout();
/// Whether an account is logged in.
bool getObj();
void setObj(bool flag);

// Of the account that is logged in

void setLevel(int level);
void setGender(egame::Sex gender);
void setAccountType(int type);
void setAge(int age);
void setGameServer(const std::string& server);
void addTag(const std::string& tag, const std::string& subTag);
void removeTag(const std::string& tag, const std::string& subTag);

void onEventBeforeLogin(const std::string& eventId, const RecordRef& map, double duration);
void onEvent(const std::string& eventId, const RecordRef& map);

void levelsBegin(const std::string& levelId);
void levelsComplete(const std::string& levelId);
void levelsFail(const std::string& levelId, const std::string& failReason);

}  // namespace kx::analytics_client
