/*
 * Tests the analytics client against a package whose interfaces write down each call as a line of
 * text. The fixture is itself that package: it enters the test layer as the analytics service, and
 * the interfaces that it hands out all write to its `lines`. A test starts the client with
 * `initSDK()`, calls the reporting functions, and then compares the lines. Calls that the client
 * refuses are found by counting messages in the test layer.
 */
#include "analytics/analytics_client.hpp"

#include "support/test_layer.hpp"
#include "support/written_sounds.hpp"

#include <gtest/gtest.h>

namespace kx::analytics_client {
namespace {

using Lines = std::vector<std::string>;
namespace package = platform::analytics;

/// An interface that records its calls.
template <class Kind>
struct Written : Kind {
  // Keeps a reference, so the lines must outlive the interface.
  explicit Written(Lines& to) : lines(to) {}
  Lines& lines;
  template <class... Args>
  void write(const char* name, const Args&... args) {
    // The fold adds a space and the text of each argument in order: "login" with "li" and "s1"
    // becomes "login li s1".
    std::string line = name;
    ((line += ' ' + textOf(Value(args))), ...);
    lines.push_back(line);
  }
};

struct Account : Written<package::Account> {
  using Written::Written;
  void login(const std::string& accountId, const std::string& server) override { write("login", accountId, server); }
  void logout() override { write("logout"); }
  void setLevel(int level) override { write("level", level); }
  // Written as its number, so `egame::Female` appears as "gender 2".
  void setGender(egame::Sex gender) override { write("gender", code(gender)); }
  void setAccountType(int type) override { write("type", type); }
  void setAge(int age) override { write("age", age); }
  void setGameServer(const std::string& server) override { write("server", server); }
  void addTag(const std::string& tag, const std::string& subTag) override { write("tag", tag, subTag); }
  void removeTag(const std::string& tag, const std::string& subTag) override { write("no tag", tag, subTag); }
};

struct Event : Written<package::Event> {
  using Written::Written;
  void onEventBeforeLogin(const std::string& eventId, const RecordRef& map, double duration) override {
    // Only the number of entries is written, not the entries: a map with just "mb" gives 1.
    write("early event", eventId, map->count(), duration);
  }
  void onEvent(const std::string& eventId, const RecordRef& map) override { write("event", eventId, map->count()); }
};

struct Agent : Written<package::Agent> {
  using Written::Written;
  void onStart(const std::string& appId, const std::string& channelId) override { write("start", appId, channelId); }
  void setDebugMode(bool mode) override { write("debug", mode); }
  void reportAfterLogin() override { write("after login"); }
  void reportError(const std::string& title, const std::string& content) override { write("error", title, content); }
};

struct Levels : Written<package::Levels> {
  using Written::Written;
  void begin(const std::string& levelId) override { write("begin", levelId); }
  void complete(const std::string& levelId) override { write("complete", levelId); }
  void fail(const std::string& levelId, const std::string& reason) override { write("fail", levelId, reason); }
};

class AnalyticsClient : public testing::Test, protected package::Package {
 protected:
  // The name of the system goes to the sounds service. It is all that differs between the two
  // fixtures.
  explicit AnalyticsClient(const std::string& system = "android") : sounds({}, system) {}

  Lines lines;
  // The last part of the path that `load()` refuses. A test can change it before `initSDK()`.
  std::string missing = "item";
  test::WrittenSounds sounds;
  // Declared last, so that the layer is destroyed first, while the sounds and lines that it refers
  // to still exist.
  test::TestLayer layer{1, nullptr, [this](Services& services) {
                          services.sounds = &sounds;
                          services.analytics = this;
                        }};

  std::shared_ptr<package::Interface> load(const std::string& path) override {
    // Comes before the other cases, so that a test can withhold any of the interfaces, including
    // those that record.
    if (path.ends_with("/" + missing)) return {};
    if (path.ends_with("/account")) return std::make_shared<Account>(lines);
    if (path.ends_with("/event")) return std::make_shared<Event>(lines);
    if (path.ends_with("/agent")) return std::make_shared<Agent>(lines);
    if (path.ends_with("/levels")) return std::make_shared<Levels>(lines);
    // Any other path succeeds with an interface that records nothing.
    return std::make_shared<package::Interface>();
  }

  // Makes seven calls, one for each function that needs an account. The tests count on this
  // number.
  static void reportOnAccount() {
    setLevel(30);
    setGender(egame::Female);
    setAccountType(1);
    setAge(20);
    setGameServer("s2");
    addTag("vip", "3");
    removeTag("vip", "2");
  }
  static void reportTheRest() {
    onStart("app", "6");
    setDebugMode(true);
    // Shows up as "after login", since it reaches the agent as `reportAfterLogin()`.
    setReportMode();
    reportError("oops", "text");
    onEventBeforeLogin("update", record({{"mb", 5}}), 2);
    onEvent("boss", record());
    levelsBegin("1");
    levelsComplete("1");
    levelsFail("2", "poison");
  }
};

TEST_F(AnalyticsClient, ReportsThroughThePackage) {
  initSDK();
  EXPECT_EQ(layer.count("analytics/client/"), 4);
  EXPECT_NE(getClass("levels"), nullptr);
  // The fixture withholds this one by default.
  EXPECT_EQ(getClass("item"), nullptr);
  // The fixture would supply this one if asked, so the null comes from the client, which has no
  // such class.
  EXPECT_EQ(getClass("weather"), nullptr);
  reportTheRest();
  EXPECT_EQ(std::exchange(lines, {}), (Lines{"start app 6", "debug true", "after login", "error oops text",
                                             "early event update 1 2", "event boss 0", "begin 1", "complete 1",
                                             "fail 2 poison"}));
}

TEST_F(AnalyticsClient, ReportsOnAnAccountWhileItIsLoggedIn) {
  initSDK();
  reportOnAccount();
  // None of the seven calls reaches the account before the login; each leaves one message instead.
  EXPECT_EQ(layer.count("sdk must login() first!"), 7);
  login("li", "s1");
  EXPECT_TRUE(getObj());
  reportOnAccount();
  // A value other than the named ones is dropped silently: below, there is neither a second line
  // for the gender nor an eighth message.
  setGender(egame::Sex{3});
  logout();
  EXPECT_EQ(lines, (Lines{"login li s1", "level 30", "gender 2", "type 1", "age 20", "server s2", "tag vip 3",
                          "no tag vip 2", "logout"}));
  EXPECT_EQ(layer.count("sdk must login() first!"), 7);
  // After the logout the client refuses again, as before the login: one more message, and no line
  // after "logout".
  setLevel(31);
  EXPECT_EQ(layer.count("sdk must login() first!"), 8);
  EXPECT_EQ(lines.back(), "logout");
}

TEST_F(AnalyticsClient, WorksWithoutAMissingInterface) {
  // Must be set before `initSDK()` to take effect on loading.
  missing = "account";
  initSDK();
  login("li", "s1");
  // The login has no account to go to, so there is still no object afterwards.
  EXPECT_FALSE(getObj());
  reportOnAccount();
  // Of the seven calls, six do nothing without a word.
  EXPECT_EQ(layer.count("sdk must login() first!"), 1);  // from setGender()
  // The other interfaces go on working without the account.
  onEvent("boss", record());
  EXPECT_EQ(lines, Lines{"event boss 0"});
}

// The same fixture on a desktop system, where the client is expected to stay idle.
struct AnalyticsClientOnDesktop : AnalyticsClient {
  AnalyticsClientOnDesktop() : AnalyticsClient("win32") {}
};

TEST_F(AnalyticsClientOnDesktop, ReportsNothing) {
  initSDK();
  login("li", "s1");
  reportTheRest();
  EXPECT_EQ(lines, Lines{});
  // The fixture would have supplied the account, so the null shows that the client didn't take it
  // up on this system.
  EXPECT_EQ(getClass("account"), nullptr);
  // Staying idle is no error here, so nothing is logged either.
  EXPECT_TRUE(layer.lines.empty());
}

}  // namespace
}  // namespace kx::analytics_client
