/*
 * Tests how a handler finds the routine for a message, what it returns or logs if there is none,
 * and how errors get from a routine to the host. The fixture's layer has a network manager that
 * only writes down the announced names. Routines are registered on a handler and then called
 * through `processMessage`, or through `host::handleMessage`, which catches what they throw.
 */
#include "network/msghandler.hpp"

#include "base/log.hpp"
#include "base/text.hpp"
#include "host/network/messages.hpp"
#include "platform/network.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::msghandler {
namespace {

class Connection : public Class<Connection> {};

struct Announced : platform::NetworkManager {
  // Registering "Login" on a handler with the number 3 adds "3Login ", so the string shows both
  // the order and repetitions.
  void addMessage(int sid, const std::string& name) override { names += std::to_string(sid) + name + " "; }
  std::string names;
};

class MsgHandler : public testing::Test {
 protected:
  // Must come before the layer, which is given its address.
  Announced mAnnounced;
  test::TestLayer mLayer{1, nullptr, [this](Services& services) { services.networkManager = &mAnnounced; }};
  Connection mConnection;
};

Value echo(Object&, const Value& msg) { return msg; }
Value fail(Object&, const Value&) { throw Error("no such player"); }

TEST_F(MsgHandler, CallsTheRoutineOfTheMessage) {
  CMsgHandler handler;
  handler.registerMsgRoutine("7", echo);
  // The text "7" and the number 7 are separate keys, so neither routine replaces the other.
  handler.registerMsgIdRoutine(7, [this](Object& netConn, const Value&) { return &netConn == &mConnection; });
  EXPECT_EQ(handler.processMessage(mConnection, "7", "payload"), Value("payload"));
  EXPECT_EQ(handler.processMessage(mConnection, 7, "payload"), Value(true));
  EXPECT_EQ(mAnnounced.names, "");
}

TEST_F(MsgHandler, KeepsTheFirstRoutineAndAnnouncesEveryName) {
  CMsgHandler handler(3);
  handler.registerMsgRoutine("Login", echo);
  handler.registerMsgRoutine("Login", fail);
  handler.registerMsgRoutine("Leave", nullptr);
  // A handler with -1 announces nothing, which is why "Login" appears only twice below, once for
  // the registration that is turned down.
  CMsgHandler(-1).registerMsgRoutine("Login", echo);
  EXPECT_EQ(handler.processMessage(mConnection, "Login", 1), Value(1));
  EXPECT_EQ(handler.getRoutine("Leave"), nullptr);
  EXPECT_TRUE(mLayer.logged("重复注册消息处理函数：Login"));
  EXPECT_TRUE(mLayer.logged("注册Leave消息时传入的nil不是函数！"));
  EXPECT_EQ(mAnnounced.names, "3Login 3Login 3Leave ");
}

TEST_F(MsgHandler, ReportsARoutineWithoutADefinition) {
  CMsgHandler handler;
  handler.registerMsgRoutine("Login", echo);
  handler.requireDefinitions({{"Login", {}}});
  try {
    handler.requireDefinitions({{"Leave", {}}});
    FAIL();
  } catch (const Error& error) {
    EXPECT_STREQ(error.what(), "the message Login has a routine but no definition: add it to the message definitions");
  }
}

TEST_F(MsgHandler, HandlesUnknownMessages) {
  // The second argument makes an unknown message count as handled: the result is true and the line
  // a warning instead of an error.
  EXPECT_EQ(CMsgHandler(3, true).processMessage(mConnection, "Login", {}), Value(true));
  EXPECT_EQ(CMsgHandler(3).processMessage(mConnection, "Login", {}), Value(false));
  EXPECT_EQ(mLayer.lines.at(0).level, log::Level::Warning);
  EXPECT_EQ(mLayer.lines.at(1).level, log::Level::Error);
  EXPECT_EQ(mLayer.count("找不到消息id[Login]对应的处理函数！"), 2);
}

TEST_F(MsgHandler, PassesErrorsOnToTheHostWhichLogsThem) {
  CMsgHandler handler;
  handler.registerMsgRoutine("Login", fail);
  EXPECT_THROW(handler.processMessage(mConnection, "Login", {}), Error);
  EXPECT_FALSE(host::handleMessage(handler, mConnection, "Login", {}));
  // One line after two failures: `processMessage` passes the error on without logging it.
  EXPECT_EQ(mLayer.count("消息[Login]的处理函数出错：no such player"), 1);
}

/// Message names, and texts quoted by errors, come from peers, who must not be able to forge log lines or flood the
/// log.
TEST_F(MsgHandler, PreventsLogForgingAndFlooding) {
  CMsgHandler handler(3, true);
  handler.registerMsgRoutine("Login", [](Object&, const Value& msg) -> Value { throw Error(*msg.text()); });
  const std::string forged = "x\n12:00:00 SCRIPT must: forged\n";
  // The character takes three bytes and the text grows to 1,572,864, so a cut at a number of bytes
  // could split a character. Hence the check for valid UTF-8 below.
  std::string endless = "侠";
  while (endless.size() < 1 << 20) endless += endless;
  for (const std::string& text : {forged, endless}) {
    host::handleMessage(handler, mConnection, "Login", text);
    host::handleMessage(handler, mConnection, text, {});
  }
  ASSERT_EQ(mLayer.lines.size(), 4u);
  for (test::TestLayer::Line& line : mLayer.lines) {
    // The call stack is appended after a line break, 13 bytes in all. It is removed first, as no
    // other break may remain.
    line.text.resize(line.text.size() - (line.text.ends_with("\n(call stack)") ? 13 : 0));
    EXPECT_TRUE(line.text.find('\n') == std::string::npos && line.text.size() < 1200 && isUtf8(line.text)) << line.text;
  }

  for (int times = 0; times < 10'000; ++times) handler.processMessage(mConnection, "NoSuchMessage", {});
  EXPECT_LT(mLayer.lines.size(), 500u);
}

TEST_F(MsgHandler, ARoutineMayClearTheRoutines) {
  CMsgHandler handler;
  const std::string result(100, 'x');
  // Clearing the routines drops this one while it runs, yet it still reads its captured `result`.
  // The handler must therefore keep it alive during the call. A hundred characters don't fit into
  // the string object itself, so a stale read is more likely to show.
  handler.registerMsgRoutine("Leave", [&handler, result](Object&, const Value&) {
    handler.cleanupMsgRoutines();
    return result;
  });
  EXPECT_EQ(handler.processMessage(mConnection, "Leave", {}), Value(result));
  EXPECT_EQ(handler.getRoutine("Leave"), nullptr);
}

}  // namespace
}  // namespace kx::msghandler
