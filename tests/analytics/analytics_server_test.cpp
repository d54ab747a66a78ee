/*
 * Compares the reports that the analytics functions send over HTTP with the expected paths and
 * queries, without a network. A test calls a report function, the recorder made by the layer's
 * newHttpClient puts the request into `requests`, and sent() takes it out and returns it as one
 * text. sent() accepts exactly one new request, so it has to follow each report whose text
 * matters.
 */
#include "analytics/analytics_server.hpp"

#include "base/json.hpp"
#include "http_fun.hpp"
#include "network/httpclient.hpp"
#include "support/http_recorder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::analytics_server {
namespace {

class AnalyticsServer : public testing::Test {
 protected:
  AnalyticsServer() {
    httpclient::init();
    layer->state<Settings>() = {.host = "dc.example", .appId = "0123456789ABCDEF0123456789ABCDEF"};
    // Reports carry whole seconds: pay() below must send 1700000000 as its payTime, without the
    // fraction.
    layer.now = 1700000000.9;
  }

  /// The path of the only new request, and its query as JSON, without `appId`.
  std::string sent() {
    if (requests.size() != 1) return std::to_string(requests.size()) + " requests";
    // Emptying the list lets the next call see only what is sent after this one.
    const platform::HttpRequest request = *std::exchange(requests, {})[0];
    EXPECT_EQ(request.headers.at("Host"), "dc.example:80");
    EXPECT_EQ(request.method, platform::HttpRequest::Method::kGet);
    const std::size_t mark = request.url.find('?');
    const RecordRef query = http_fun::decodeHttpRequest(std::string_view(request.url).substr(mark + 1));
    EXPECT_EQ(query->get("appId"), Value("0123456789ABCDEF0123456789ABCDEF"));
    query->set("appId", {});
    return request.url.substr(0, mark) + " " + json::write(query);
  }

  // Declared before the layer, whose factory refers to it, so it is created earlier and destroyed
  // later.
  test::Requests requests;
  test::TestLayer layer{1, nullptr, [this](Services& services) {
                          services.newHttpClient = [this] { return std::make_unique<test::HttpRecorder>(requests); };
                        }};
  const Role role{.accountId = "a&b", .roleId = 7, .roleName = "李", .platform = "ios", .gameRegion = 2, .channel = 6};
  // A query has no types, so the numbers come back as texts. The & in the account must arrive
  // escaped, or it would split the field.
  const std::string who =
      R"("accountId":"a&b","roleId":"7","roleName":"李","platform":"ios","gameRegion":"2","channel":"6")";
};

TEST_F(AnalyticsServer, SendsReports) {
  actOrReg({.accountId = "a", .platform = "ios", .gameRegion = 2, .channel = 6, .regTime = 1700000000});
  EXPECT_EQ(sent(), R"(/dc/rest/actOrReg {"accountId":"a","platform":"ios","gameRegion":"2","channel":"6",)"
                    R"("regTime":"1700000000"})");
  online(role, {.loginTime = 5, .onlineTime = 60});
  EXPECT_EQ(sent(), "/dc/rest/online {" + who + R"(,"loginTime":"5","onlineTime":"60"})");
  pay(role, {.currencyAmount = 6.5, .currencyType = "CNY"});
  EXPECT_EQ(sent(), "/dc/rest/pay {" + who + R"(,"currencyAmount":"6.5","currencyType":"CNY","payTime":"1700000000"})");
  itemBuy(role, {.itemId = 1, .itemType = 2, .itemCnt = 3, .coinNum = 4, .coinType = 5});
  EXPECT_EQ(sent(), "/dc/rest/itemBuy {" + who +
                        R"(,"itemId":"1","itemType":"2","itemCnt":"3","coinNum":"4","coinType":"5"})");
  event(role, {.eventId = "boss", .labelMap = "a:1,b:2", .duration = 3});
  EXPECT_EQ(sent(), "/dc/rest/event {" + who + R"(,"eventId":"boss","labelMap":"a:1,b:2","duration":"3"})");
  // levelUp() has no path of its own but shares that of event().
  levelUp(role, {.startLevel = 1, .endLevel = 2, .interval = 3});
  EXPECT_EQ(sent(), "/dc/rest/event {" + who + R"(,"startLevel":"1","endLevel":"2","interval":"3"})");
}

TEST_F(AnalyticsServer, OmitsAbsentAndFalseValues) {
  // A zero is sent, as in totalCoin, but false is left out like an absent value.
  coin({.roleId = 7}, {.coinNum = 5, .coinType = 1, .isGain = false, .totalCoin = 0});
  EXPECT_EQ(sent(), R"(/dc/rest/coin {"roleId":"7","coinNum":"5","coinType":"1","totalCoin":"0"})");
  coin({}, {.isGain = true});
  EXPECT_EQ(sent(), R"(/dc/rest/coin {"isGain":"true"})");
}

TEST_F(AnalyticsServer, WaitsForResponses) {
  online(role, {});
  EXPECT_EQ(state<httpclient::Client>().waiting.size(), 1u);
  // A single pass is enough to take the finished request off the waiting list.
  httpclient::process();
  EXPECT_TRUE(state<httpclient::Client>().waiting.empty());
  // Without a host a report makes no request at all.
  layer->state<Settings>().host.clear();
  requests.clear();
  online(role, {});
  EXPECT_TRUE(requests.empty());
}

}  // namespace
}  // namespace kx::analytics_server
