#pragma once

#include "platform/analytics.hpp"

/// Reports how a client is used, through the usage-analytics package of phones. Reports do nothing elsewhere, or where
/// the package lacks their interface.
namespace kx::analytics_client {

/// Binds the package's interfaces.
void initSDK();
/// The bound interface "account", "event", "agent", "levels" or "item", or null.
platform::analytics::Interface* getClass(std::string_view name);

void onStart(const std::string& appId, const std::string& channelId);
void setDebugMode(bool mode);
/// Defers reports until login.
void setReportMode();
void reportError(const std::string& title, const std::string& content);

void login(const std::string& accountId, const std::string& gameServer);
void logout();
/// Whether an account is logged in.
bool getObj();
void setObj(bool flag);

// About the account that is logged in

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
