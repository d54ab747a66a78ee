#pragma once

#include "host/screen.hpp"
#include "platform/channel.hpp"

#include <deque>

namespace kx::host {

/// A small distribution channel. Everybody has an account there, and every payment succeeds. It writes down what its own
/// screens would show.
class Channel : public platform::Channel {
 public:
  explicit Channel(Write write, egame::ChannelType type = egame::ChannelType::Tavrin);

  /// Tells the layer what has happened; the client's main loop calls it on every pass.
  void process();

  // What the player does on the channel's login screen.

  void signIn(const std::string& openuid);
  void closeLogin();

  std::vector<platform::Payment> payments;  // in the order in which they were made

  egame::ChannelType sdkGetChannel() override { return mType; }
  std::string sdkGetToken() override { return mToken; }
  void sdkAutoLogin() override;
  void sdkUserLogin() override;
  void sdkLogout() override;
  void sdkPay(const platform::Payment& payment) override;
  void sdkExtend(int type, const std::string& json) override;
  void sdkExit() override;

 private:
  Write mWrite;
  egame::ChannelType mType;
  std::string mOpenuid;  // the account of the last login
  std::string mToken;
  std::deque<std::function<void()>> mEvents;
};

}  // namespace kx::host
