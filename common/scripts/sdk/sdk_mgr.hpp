#pragma once

#include "base/value.hpp"
#include "platform/channel.hpp"
#include "platform/services.hpp"

/// The client's link to its distribution channel, which handles the player's login, logout and payments.
namespace kx::sdk_mgr {

/// The addresses of the publisher's payment services. Set by the client's host from its configuration.
struct Settings {
  bool debugMode = false;
  std::string notifyUrl = "http://127.0.0.1:11526/";
  std::string debugNotifyUrl = "http://127.0.0.1:8091/";  // in debug mode
  platform::WebAddress qqPayCallback{"127.0.0.1", 13526};
};

/// The player's login at the channel, kept after a logout until the next login.
struct SdkInfo {
  std::optional<std::string> openuid;
  std::optional<std::string> token;
  bool isLogout = false;
  std::optional<egame::ChannelType> channel;  // overrides what the channel itself reports

  bool isLoggedIn() const { return openuid && !isLogout; }
};

SdkInfo& getSdkInfo();
std::optional<std::string> getOpenuid();
egame::ChannelType getChannel();
std::string getToken();

/// The payment values that the QQ channel sent last.
RecordRef getQQPayInfo();
void setQQPayInfo(RecordRef info);

void autoLogin();
void showLogin();
/// After a logout at the channel, `LeaveGame` is sent only if the store "player_infor" of `data_mgr` has the player.
void logout(egame::LogoutType reason);
void extend(int type, const std::string& jsonString);
void exit();

/// Where this client's channel reports payments.
std::string getNotifyUrl();

/// Starts a payment and returns its order id. Fills in `notifyUrl` and `callbackInfo`.
std::string pay(platform::Payment payment);

}  // namespace kx::sdk_mgr

/// Callbacks for the channel's software. Their arguments are untrusted.
namespace kx {

void G_onInit(std::string_view platform);
void G_onLogin(const std::optional<std::string>& openuid, const std::string& token);
void G_onLogout();
void G_onLeaved();
void G_onPay(std::string_view result);
void G_onExtend(int type, std::string_view json);

}  // namespace kx
