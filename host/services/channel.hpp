#pragma once

#include "host/services/screen.hpp"
#include "platform/channel.hpp"

#include <deque>
#include <map>
#include <mutex>

namespace kx::host {

/// The login service of a distribution channel, which clients and game servers use. Every name is a valid account.
class ChannelService {
 public:
  /// Returns a token with which others can verify the login.
  std::string logIn(const std::string& openuid);
  void logOut(const std::string& openuid);
  bool isLoggedIn(const std::string& openuid, const std::string& token) const;

 private:
  mutable std::mutex mMutex;
  std::map<std::string, std::string> mTokens;
};

/// The channel's software on a client. Every payment succeeds. Its screens are printed as text.
class Channel : public platform::Channel {
 public:
  explicit Channel(Write write, std::shared_ptr<ChannelService> service = std::make_shared<ChannelService>());

  /// Sends the layer the events since the last call.
  void process();

  // The player's actions on the channel's login screen

  void signIn(const std::string& openuid);
  void closeLogin();

  std::vector<platform::Payment> payments;

  egame::ChannelType sdkGetChannel() override { return egame::ChannelType::Tavrin; }
  std::string sdkGetToken() override { return mToken; }
  void sdkAutoLogin() override;
  void sdkUserLogin() override;
  void sdkLogout() override;
  void sdkPay(const platform::Payment& payment) override;
  void sdkExtend(int type, const std::string& json) override;
  void sdkExit() override;

 private:
  Write mWrite;
  std::shared_ptr<ChannelService> mService;
  std::string mOpenuid;  // of the last login
  std::string mToken;
  std::deque<std::function<void()>> mEvents;
};

/// For a client without screens to switch between.
class OneLayout : public platform::LayoutManager {
 public:
  std::string state() override { return "login"; }
  void switchState(std::string_view) override {}
  std::shared_ptr<platform::Layout> get(std::string_view) override { return {}; }
};

}  // namespace kx::host
