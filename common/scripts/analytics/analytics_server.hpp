#pragma once

#include "base/convert.hpp"
#include "platform/http.hpp"

/// Reports how a game server's players use the game to a usage-analytics service. Reports are fire-and-forget: one that
/// fails is lost.
namespace kx::analytics_server {

/// Set by the server's host from its configuration. Nothing is reported while `host` is empty.
struct Settings {
  std::string host;
  int port = 80;
  std::string appId;  // 32 upper-case hexadecimal digits
};

// A report's values are strings, numbers or booleans. Absent and false ones aren't sent.

/// The player that a report is about.
struct Role {
  Value accountId{}, roleId{}, roleName{}, platform{}, gameRegion{}, channel{};
};
BOOST_DESCRIBE_STRUCT(Role, (), (accountId, roleId, roleName, platform, gameRegion, channel))

struct ActOrReg {
  Value accountId{}, platform{}, gameRegion{}, channel{}, regTime{};
};
BOOST_DESCRIBE_STRUCT(ActOrReg, (), (accountId, platform, gameRegion, channel, regTime))

struct Online {
  Value loginTime{}, onlineTime{};
};
BOOST_DESCRIBE_STRUCT(Online, (), (loginTime, onlineTime))

struct Pay {
  Value currencyAmount{}, currencyType{};
};
BOOST_DESCRIBE_STRUCT(Pay, (), (currencyAmount, currencyType))

struct Coin {
  Value coinNum{}, coinType{}, type{}, isGain{}, totalCoin{};
};
BOOST_DESCRIBE_STRUCT(Coin, (), (coinNum, coinType, type, isGain, totalCoin))

struct ItemBuy {
  Value itemId{}, itemType{}, itemCnt{}, coinNum{}, coinType{};
};
BOOST_DESCRIBE_STRUCT(ItemBuy, (), (itemId, itemType, itemCnt, coinNum, coinType))

struct Event {
  Value eventId{}, labelMap{}, duration{};
};
BOOST_DESCRIBE_STRUCT(Event, (), (eventId, labelMap, duration))

struct LevelUp {
  Value startLevel{}, endLevel{}, interval{};
};
BOOST_DESCRIBE_STRUCT(LevelUp, (), (startLevel, endLevel, interval))

/// A new account, or an old one that is active again.
void actOrReg(const ActOrReg& report);
void online(const Role& role, const Online& report);
void pay(const Role& role, const Pay& report);
void coin(const Role& role, const Coin& report);
void itemBuy(const Role& role, const ItemBuy& report);
void event(const Role& role, const Event& report);
void levelUp(const Role& role, const LevelUp& report);

/// The service's response to the report of that name.
void onCallBack(const platform::HttpResponse& resp, std::string_view name);

}  // namespace kx::analytics_server
