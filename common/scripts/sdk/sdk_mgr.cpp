/*
 * Passes login, logout and payment requests to the channel service of the host, and handles the
 * channel's answers in the `G_on...` callbacks. The two directions meet in the shared `SdkInfo`:
 * the callbacks write the login there, and the getters prefer it to asking the channel. A logout
 * can take two passes through `logout`, first as a request to the channel and then as its report.
 * A payment gets its callback address and data here before it goes to the channel. Two extension
 * events carry payment data, of which one is forwarded and the other stored.
 */
#include "sdk/sdk_mgr.hpp"

#include "base/convert.hpp"
#include "base/data_mgr.hpp"
#include "base/json.hpp"
#include "base/layer.hpp"
#include "base/log.hpp"
#include "http_fun.hpp"
#include "network/httpclient.hpp"
#include "platform/network.hpp"

namespace kx::sdk_mgr {

using egame::ChannelType;
using egame::LogoutType;

// `last` starts as a record of its own, so `getQQPayInfo` has one to return before the first event
// arrives.
struct QQPayInfo {
  RecordRef last = record();
};

static platform::Channel& channel() { return hostService(&Services::channel); }

SdkInfo& getSdkInfo() { return state<SdkInfo>(); }

std::optional<std::string> getOpenuid() { return getSdkInfo().openuid; }

ChannelType getChannel() {
  const SdkInfo& info = getSdkInfo();
  return info.channel ? *info.channel : channel().sdkGetChannel();
}

std::string getToken() {
  const SdkInfo& info = getSdkInfo();
  // The stored token wins even after a logout, because `G_onLogout` sets only the flag and leaves
  // the token in place.
  return info.token ? *info.token : channel().sdkGetToken();
}

RecordRef getQQPayInfo() { return state<QQPayInfo>().last; }

void setQQPayInfo(RecordRef info) { state<QQPayInfo>().last = std::move(info); }

void autoLogin() { channel().sdkAutoLogin(); }

void showLogin() { channel().sdkUserLogin(); }

void extend(int type, const std::string& jsonString) { channel().sdkExtend(type, jsonString); }

void exit() { channel().sdkExit(); }

// Logout

static void logoutAtChannel() {
  // If the channel has already reported a logout, there is no session left to end, so its login is
  // shown instead.
  if (getSdkInfo().isLogout) {
    log::must("showlogin");
    showLogin();
  } else {
    log::must("sdklogout");
    channel().sdkLogout();
  }
}

static void returnToLogin() {
  auto& layouts = hostService(&Services::layoutManager);
  // This is the state before `switchState`, so the test for "create_role" below asks where the
  // player came from, not where the switch led.
  const std::string state = layouts.state();
  if (state != "login")
    layouts.switchState("login");
  else if (const auto login = layouts.get("login"))
    login->enter();
  if (state != "create_role") {
    if (const auto notice = layouts.get("notice")) notice->setVisible(false);
    log::must("showlogin111");
  }
  showLogin();
}

static void leaveGame() {
  log::must("leavegame");
  hostService(&Services::gameServer).send("LeaveGame");
}

// `GameLogout` only turns to the channel. Leaving the game or going back to the login screen
// happens when `G_onLogout` calls this again with `SDKLogout`. Other reasons are logged and change
// nothing.
void logout(LogoutType reason) {
  if (reason == LogoutType::GameLogout)
    logoutAtChannel();
  else if (reason != LogoutType::SDKLogout)
    log::error("SDK的logout函数参数reason未定义!");
  else if (data_mgr::get("player_infor")->count() != 0)
    leaveGame();
  else
    returnToLogin();
}

// Payment

static std::string_view routeOf(ChannelType channel) {
  using enum ChannelType;
  // These names end up in the payment callback's path, so their spelling and case matter. Several
  // differ from their enumerator by more than the suffix, so they can't be derived from it.
  // Channels without a case share the default route.
  switch (channel) {
    case XYSdk: return "XY";
    case I4Sdk: return "I4";
    case UCSdk: return "UC";
    case DownjoySdk: return "Downjoy";
    case QQSdk: return "QQ";
    case LenovoSdk: return "Lenovo";
    case x7659Sdk: return "7659";
    case OPPOSdk: return "OPPO";
    case TBSdk: return "TB";
    case IToolsSdk: return "ITools";
    case XiaomiSdk: return "Xiaomi";
    case AppchinaSdk: return "Appchina";
    case WanDouJiaSdk: return "WanDouJia";
    case VIVOSdk: return "VIVO";
    case GFanSdk: return "GFan";
    case IIAppleSdk: return "IIApple";
    case HaiMaSdk: return "HaiMa";
    case CoolpadSdk: return "Coolpad";
    case AnZhiSdk: return "AnZhi";
    case YKSdk: return "YK";
    case AMSdk: return "AM";
    case IApppayOnlineGameSdk: return "IApppayOnlineGame";
    case QihooSdk: return "Qihoo360";
    case OnlineGameSinaSdk: return "OnlineGameSina";
    case GDTSdk: return "GDT";
    case KaopuSdk: return "Kaopu";
    case PaojiaoSdk: return "Paojiao";
    case YySdk: return "Yy";
    case Le8Sdk: return "le8";
    case GuoSdk: return "guopan";
    case MumayiSdk: return "Mumayi";
    case BaiduSdk: return "Baidu";
    case FreeShopSdk: return "FreeShop";
    case HuaWeiSdk: return "HuaWei";
    case LuokuangSdk: return "IApppayLuokuang";
    default: return "IApppay";
  }
}

std::string getNotifyUrl() {
  const Settings& settings = state<Settings>();
  // `url` is a copy, so appending leaves the settings intact. No separator is inserted, so the
  // configured address must end with its own slash.
  std::string url = settings.debugMode ? settings.debugNotifyUrl : settings.notifyUrl;
  return url.append("payCallback_").append(routeOf(getChannel()));
}

/// What the channel passes back when it reports the payment. Some channels limit its size.
static std::string callbackInfoOf(const platform::Payment& payment, ChannelType channel) {
  const RecordRef info = record({{"serverId", toValue(payment.serverId)},
                                 {"charId", toValue(payment.charId)},
                                 {"itemId", toValue(payment.itemId)},
                                 {"customOrderId", payment.customOrderId}});
  using enum ChannelType;
  if (channel != XYSdk && channel != AppchinaSdk && channel != IIAppleSdk) {
    info->set("charName", toValue(payment.charName));
    info->set("amount", toValue(payment.amount));
  }
  return json::write(info);
}

/// The channel has its own ids for the game's pay items.
static int lenovoItem(int itemId) {
  // The position is the game's item id minus 1: item 1 gives 9233, item 3 gives 9238 and item 9
  // gives 12276. Ids outside 1 to 9 are returned unchanged.
  constexpr int kItems[] = {9233, 9239, 9238, 9237, 9236, 9235, 9234, 9231, 12276};
  return itemId >= 1 && itemId <= static_cast<int>(std::size(kItems)) ? kItems[itemId - 1] : itemId;
}

std::string pay(platform::Payment payment) {
  const ChannelType type = getChannel();
  payment.notifyUrl = getNotifyUrl();
  // This must come before the item id is replaced below: the callback data keeps the game's own
  // id, while the channel receives its own.
  payment.callbackInfo = callbackInfoOf(payment, type);
  if (type == ChannelType::LenovoSdk && payment.itemId) {
    payment.itemId = lenovoItem(*payment.itemId);
    log::must("change itemId=%d", *payment.itemId);
  }
  log::must("callbackInfo=" + payment.callbackInfo);
  log::must("customOrderId=" + payment.customOrderId);
  channel().sdkPay(payment);
  return payment.customOrderId;
}

// Events of individual channels

constexpr int kQQPayData = 3;
constexpr int kQQPayInfo = 4;

/// Null for anything but a JSON object. The text must not be logged: it holds the player's payment credentials.
static RecordRef readEvent(int type, std::string_view json) {
  try {
    // Empty text, arrays and plain values are turned away by their first character. They and text
    // that fails to parse end at the same log line, which names only the event type.
    const std::size_t begin = json.find_first_not_of(" \t\r\n");
    if (begin != std::string_view::npos && json[begin] == '{') return fromValue<RecordRef>(json::parse(json));
  } catch (const Error&) {  // reported below
  }
  log::error("渠道扩展事件%d的内容无法解析, 已忽略!", type);
  return {};
}

/// The response to the pay data is ignored.
void Resp(const platform::HttpResponse&) {}

static void reportPayData(const RecordRef& data) {
  // The parsed record is encoded anew, so the text from the channel is not forwarded as it came.
  const std::string transdata = hostService(&Services::serialiser).encode(data);
  const platform::WebAddress& service = state<Settings>().qqPayCallback;
  httpclient::sendHttpRequest(service.ip, service.port, "/payCallback_QQ", false,
                              http_fun::getUrlString({{"transdata", transdata}}), true, Resp);
}

}  // namespace kx::sdk_mgr

namespace kx {

void G_onInit(std::string_view) {}

void G_onLogin(const std::optional<std::string>& openuid, const std::string& token) {
  // An incomplete login is dropped before any state changes, so an earlier login stays as it was.
  if (!openuid || token.empty()) return;
  sdk_mgr::SdkInfo& info = sdk_mgr::getSdkInfo();
  info.openuid = openuid;
  info.token = token;
  info.isLogout = false;
  // The login is stored completely by now, so whatever this call reads through the getters is
  // already the new one.
  hostService(&Services::loginScreen).onLoginOk();
}

void G_onLogout() {
  // The flag has to be set first: from here on `isLoggedIn` is false, and a later `GameLogout`
  // shows the login instead of logging out again.
  sdk_mgr::getSdkInfo().isLogout = true;
  sdk_mgr::logout(egame::LogoutType::SDKLogout);
}

void G_onLeaved() {
  // A player still logged in at the channel needs no new login. The automatic one is for a
  // reported logout or for a missing `openuid`.
  if (sdk_mgr::getSdkInfo().isLoggedIn()) return;
  log::must("onleaved and not lgoin and autologin");
  sdk_mgr::autoLogin();
}

void G_onPay(std::string_view) {}

void G_onExtend(int type, std::string_view json) {
  using namespace sdk_mgr;
  if (type != kQQPayData && type != kQQPayInfo) return;
  const RecordRef event = readEvent(type, json);
  if (event == nullptr) return;
  if (type == kQQPayData)
    reportPayData(event);
  else
    setQQPayInfo(event);
}

}  // namespace kx
