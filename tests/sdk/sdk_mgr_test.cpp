/*
 * Follows logins, logouts, payments and pay data between the client and a channel. The fixture
 * plays the client's layouts, login screen and game server, and writes what they are told into one
 * list shared with the channel, so the list shows the order across all of them; HTTP requests are
 * kept apart. A test acts and then compares the expected lines with done(), which lets the channel
 * process its events before it hands over the list and empties it. Some tests skip the channel and
 * call the G_on functions themselves.
 */
#include "sdk/sdk_mgr.hpp"

#include "base/data_mgr.hpp"
#include "base/json.hpp"
#include "host/services/channel.hpp"
#include "http_fun.hpp"
#include "network/httpclient.hpp"
#include "platform/network.hpp"
#include "support/http_recorder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::sdk_mgr {
namespace {

using egame::ChannelType;
using egame::LogoutType;
using Lines = std::vector<std::string>;

class Layout : public host::WrittenNode<platform::Layout> {
 public:
  using WrittenNode::WrittenNode;
  void enter() override { write("begins again"); }
};

/// A client that records what it shows and sends.
class SdkMgr : public testing::Test,
               protected platform::LayoutManager,
               protected platform::LoginScreen,
               protected platform::GameServer {
 protected:
  std::string screen = "login";
  Lines layouts = {"login", "notice"};
  Lines lines;
  test::Requests requests;
  // Stands before the layer, whose services take its address.
  host::Channel channel{[this](const std::string& line) { lines.push_back(line); }};
  test::TestLayer layer{1, nullptr, [this](Services& services) {
                          services.channel = &channel;
                          services.layoutManager = this;
                          services.loginScreen = this;
                          services.gameServer = this;
                          services.newHttpClient = [this] { return std::make_unique<test::HttpRecorder>(requests); };
                        }};

  /// What the client did since the last call.
  Lines done() {
    channel.process();
    return std::exchange(lines, {});
  }

  std::string state() override { return screen; }
  void switchState(std::string_view name) override {
    screen = name;
    lines.push_back("screen " + screen);
  }
  std::shared_ptr<platform::Layout> get(std::string_view name) override {
    if (std::ranges::find(layouts, name) == layouts.end()) return {};
    return std::make_shared<Layout>([this](const std::string& line) { lines.push_back(line); }, std::string(name));
  }
  // value() throws if the account isn't stored yet, so the test fails if the welcome comes before
  // that.
  void onLoginOk() override { lines.push_back("welcome " + getOpenuid().value()); }
  void send(std::string_view name, const Value&) override { lines.push_back("sent " + std::string(name)); }
};

TEST_F(SdkMgr, LogsInAndOutThroughTheChannel) {
  // Closing the window without an account asks again; after a sign-in it does nothing.
  channel.closeLogin();
  EXPECT_EQ(done(), Lines{"channel: who are you?"});
  EXPECT_TRUE(layer.logged("onleaved and not lgoin and autologin"));
  channel.signIn("li");
  EXPECT_EQ(done(), (Lines{"channel: li is logged in", "welcome li"}));
  const std::string token = getToken();
  EXPECT_EQ(token, channel.sdkGetToken());
  channel.closeLogin();
  EXPECT_EQ(done(), Lines{});

  screen = "create_role";
  // Logging out from another screen returns to the login and asks for an account. The second
  // logout finds both done and just asks.
  logout(LogoutType::GameLogout);
  EXPECT_EQ(done(), (Lines{"channel: li is logged out", "screen login", "channel: who are you?"}));
  EXPECT_EQ(getToken(), token);
  logout(LogoutType::GameLogout);
  EXPECT_EQ(done(), Lines{"channel: who are you?"});
  // After the logout, closing the window signs li in again with a new token. The old one was still
  // readable until then, but must not have reached the log.
  channel.closeLogin();
  EXPECT_EQ(done(), (Lines{"channel: li is logged in", "welcome li"}));
  EXPECT_NE(getToken(), token);
  logout(LogoutType::GameLogout);
  EXPECT_EQ(done().front(), "channel: li is logged out");
  EXPECT_FALSE(layer.logged(token));
}

TEST_F(SdkMgr, IgnoresIncompleteLogins) {
  G_onLogin({}, "token");
  G_onLogin("li", "");
  EXPECT_EQ(done(), Lines{});
  EXPECT_FALSE(getOpenuid());
  G_onLogin("", "token");  // some channels reveal the account only to the server
  EXPECT_EQ(done(), Lines{"welcome "});
}

TEST_F(SdkMgr, ReturnsToTheLoginWhenTheChannelLogsOut) {
  // On the login screen its layout starts over and the notice goes away; from the battle the
  // screen is switched instead.
  G_onLogout();
  EXPECT_EQ(done(), (Lines{"login begins again", "notice disappears", "channel: who are you?"}));
  screen = "battle";
  layouts = {"login"};
  G_onLogout();
  EXPECT_EQ(done(), (Lines{"screen login", "channel: who are you?"}));
  EXPECT_EQ(layer.count("showlogin111"), 2);

  // With a player id set, the client just tells the server that it leaves; the screen doesn't
  // change here.
  data_mgr::get("player_infor")->set("id", 7);
  G_onLogout();
  EXPECT_EQ(done(), Lines{"sent LeaveGame"});
  logout(LogoutType{3});
  EXPECT_EQ(done(), Lines{});
  EXPECT_TRUE(layer.logged("SDK的logout函数参数reason未定义!"));
}

TEST_F(SdkMgr, TellsTheChannelWhereToReportPayments) {
  const auto urlOf = [](ChannelType type) {
    getSdkInfo().channel = type;
    return getNotifyUrl();
  };
  EXPECT_EQ(getNotifyUrl(), "http://127.0.0.1:11526/payCallback_IApppay");
  EXPECT_EQ(urlOf(ChannelType::x7659Sdk), "http://127.0.0.1:11526/payCallback_7659");
  EXPECT_EQ(urlOf(ChannelType{41}), "http://127.0.0.1:11526/payCallback_IApppay");
  layer->state<Settings>().debugMode = true;
  EXPECT_EQ(urlOf(ChannelType::LuokuangSdk), "http://127.0.0.1:8091/payCallback_IApppayLuokuang");
}

TEST_F(SdkMgr, PaysThroughTheChannel) {
  // The %s and %d are part of the data and must come out unchanged in the payment and the log, so
  // these texts may not be used as a format.
  const platform::Payment order{.serverId = 2,
                                .charId = 7,
                                .charName = "李%s",
                                .charLvl = 30,
                                .itemId = 9,
                                .amount = 6,
                                .customOrderId = "A%d1",
                                .itemName = "元宝"};
  // For LenovoSdk the payment gets another item number, 1 becomes 9233 and 9 becomes 12276, while
  // 10 stays. callbackInfo keeps the original number and omits fields that aren't set. UCSdk adds
  // the name and the amount to it.
  const struct {
    ChannelType channel;
    platform::Payment order;
    int itemId;
    const char* callbackInfo;
  } cases[] = {
      {ChannelType::UCSdk, order, 9,
       R"({"serverId":2,"charId":7,"itemId":9,"customOrderId":"A%d1","charName":"李%s","amount":6})"},
      {ChannelType::XYSdk, order, 9, R"({"serverId":2,"charId":7,"itemId":9,"customOrderId":"A%d1"})"},
      {ChannelType::LenovoSdk, {.itemId = 1, .customOrderId = "B"}, 9233, R"({"itemId":1,"customOrderId":"B"})"},
      {ChannelType::LenovoSdk, {.itemId = 9, .customOrderId = "B"}, 12276, R"({"itemId":9,"customOrderId":"B"})"},
      {ChannelType::LenovoSdk, {.itemId = 10, .customOrderId = "B"}, 10, R"({"itemId":10,"customOrderId":"B"})"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.callbackInfo);
    getSdkInfo().channel = c.channel;
    EXPECT_EQ(pay(c.order), c.order.customOrderId);
    const platform::Payment& paid = channel.payments.back();
    EXPECT_EQ(paid.itemId, c.itemId);
    EXPECT_EQ(paid.callbackInfo, c.callbackInfo);
    EXPECT_EQ(paid.notifyUrl, getNotifyUrl());
    EXPECT_EQ(paid.charName, c.order.charName);
    EXPECT_EQ(paid.amount, c.order.amount);
    EXPECT_TRUE(layer.logged(std::string("callbackInfo=") + c.callbackInfo));
    EXPECT_TRUE(layer.logged("customOrderId=" + c.order.customOrderId));
  }
  EXPECT_EQ(layer.count("change itemId="), 3);
  EXPECT_TRUE(layer.logged("change itemId=12276"));
  EXPECT_EQ(done().front(), "channel: 元宝 is paid, 6");
}

TEST_F(SdkMgr, ForwardsPayData) {
  httpclient::init();
  // Type 3 is sent on as an HTTP request, while type 4 replaces the stored pay info.
  extend(3, R"({"openkey":"secret & more","zone":1})");
  done();
  ASSERT_EQ(requests.size(), 1u);
  const platform::HttpRequest& post = *requests[0];
  EXPECT_EQ(post.method, platform::HttpRequest::Method::kPost);
  EXPECT_EQ(post.headers.at("Host"), "127.0.0.1:13526");
  EXPECT_EQ(post.headers.at("Content-Length"), std::to_string(post.body.size()));
  EXPECT_EQ(post.url, "/payCallback_QQ");
  const RecordRef form = http_fun::decodeHttpRequest(post.body);
  // The & in the value would split the form into two fields if it weren't escaped.
  EXPECT_EQ(form->count(), 1u);
  const auto data = layer->services().serialiser->decode(*form->get("transdata").text());
  EXPECT_EQ(json::write(data.value()), R"({"openkey":"secret & more","zone":1})");
  httpclient::process();
  EXPECT_TRUE(layer->state<httpclient::Client>().waiting.empty());
}

TEST_F(SdkMgr, IgnoresInvalidEvents) {
  httpclient::init();
  // Held across the event to show that the stored record is exchanged and not filled: the old one
  // stays empty.
  const RecordRef before = getQQPayInfo();
  G_onExtend(4, R"({"pf":"new"})");
  EXPECT_EQ(before->count(), 0u);
  EXPECT_EQ(json::write(getQQPayInfo()), R"({"pf":"new"})");

  // Broken syntax, JSON that isn't an object, a byte that isn't UTF-8, a number beyond double,
  // very deep nesting, and a NUL in front. The last needs its length of 7, or the text would end
  // before its first letter.
  const std::string unreadable[] = {"", "secret", R"({"secret":1)", R"("secret")", R"([{"secret":1}])", "null",
                                    "{\"secret\":\"\xff\"}", R"({"secret":1e999})", std::string(100'000, '['),
                                    std::string("\0secret", 7)};
  for (const std::string& text : unreadable)
    for (const int type : {3, 4}) G_onExtend(type, text);
  G_onExtend(5, "{}");
  // Both types log once for each of the 10 texts, which makes 20 lines; type 5 adds none although
  // its text is readable.
  EXPECT_EQ(layer.count("无法解析"), 2 * std::ssize(unreadable));
  EXPECT_FALSE(layer.logged("secret"));
  EXPECT_TRUE(requests.empty());
  EXPECT_EQ(json::write(getQQPayInfo()), R"({"pf":"new"})");
}

}  // namespace
}  // namespace kx::sdk_mgr
