#pragma once

#include "consts/egame.hpp"
#include "platform/screen.hpp"

#include <cstdint>

/// What the layer needs from a client's distribution channel, and from the screens that a login or logout changes.
namespace kx::platform {

/// A purchase. Fields that the client doesn't know stay absent.
struct Payment {
  std::optional<int> serverId{};
  std::optional<std::int64_t> charId{};
  std::optional<std::string> charName{};
  int charLvl = 0;
  std::string notifyUrl{};  // where the channel reports the payment
  std::optional<int> itemId{};
  std::optional<double> amount{};
  std::string callbackInfo{};  // passed back with that report
  std::string customOrderId{};
  std::string itemName{};
  std::string itemDesc{};
};

/// The channel's SDK. All calls are asynchronous: results arrive later, in the layer's thread, through the callbacks
/// `G_on...` of sdk/sdk_mgr.hpp.
class Channel {
 public:
  virtual ~Channel() = default;
  virtual egame::ChannelType sdkGetChannel() = 0;
  virtual std::string sdkGetToken() = 0;
  /// Logs in without asking the player.
  virtual void sdkAutoLogin() = 0;
  /// Shows the channel's login screen.
  virtual void sdkUserLogin() = 0;
  virtual void sdkLogout() = 0;
  virtual void sdkPay(const Payment& payment) = 0;
  /// Calls a function that only this channel has.
  virtual void sdkExtend(int type, const std::string& json) = 0;
  virtual void sdkExit() = 0;
};

/// One of the client's screens or dialogs.
class Layout : public Node {
 public:
  /// Initialises the layout as if it had just been opened.
  virtual void enter() = 0;
};

/// The layer uses the names "login", "create_role" and "notice".
class LayoutManager {
 public:
  virtual ~LayoutManager() = default;
  /// The name of the current screen.
  virtual std::string state() = 0;
  virtual void switchState(std::string_view name) = 0;
  /// Null if there is no such layout at the moment.
  virtual std::shared_ptr<Layout> get(std::string_view name) = 0;
};

class LoginScreen {
 public:
  virtual ~LoginScreen() = default;
  /// The player has logged in at the channel.
  virtual void onLoginOk() = 0;
};

}  // namespace kx::platform
