#pragma once

#include "host/services/screen.hpp"
#include "platform/channel.hpp"

#include <deque>
#include <map>
#include <mutex>

namespace kx::host {

/// The service behind a distribution channel, which its software and the game servers ask. Everybody has an account
/// there.
class ChannelService {
 public:
  /// Gives the token by which others know the login.
  std::string logIn(const std::string& openuid);
  void logOut(const std::string& openuid);
  bool isLoggedIn(const std::string& openuid, const std::string& token) const;

 private:
  mutable std::mutex mMutex;
  std::map<std::string, std::string> mTokens;
};

/// The channel's software on a client. Every payment succeeds. It writes down what its own screens would show.
class Channel : public platform::Channel {
 public:
  explicit Channel(Write write, std::shared_ptr<ChannelService> service = std::make_shared<ChannelService>());

  /// Tells the layer what has happened since the last call.
  void process();

  // What the player does on the channel's login screen.

  void signIn(const std::string& openuid);
  void closeLogin();

  std::vector<platform::Payment> payments;  // in the order in which they were made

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
  std::string mOpenuid;  // the account of the last login
  std::string mToken;
  std::deque<std::function<void()>> mEvents;
};

}  // namespace kx::host
