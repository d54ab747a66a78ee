/*
 * Checks that a thread inside a session's play can lock no character besides, that play gives its
 * lock back, and that floods of invalid messages leave few log lines.
 */
#include "host/server/session.hpp"

#include "host/server/routines.hpp"
#include "network/messagedef.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

TEST(Session, LocksOneCharacterAtATime) {
  const test::TestLayer layer;
  Store store;
  const ChannelService channel;
  for (const auto& [id, name] : {std::pair(1, "段青"), {2, "李青"}})
    store.addCharacter(Player::create(id, name, 1, egame::Male).value());
  const auto client = std::make_shared<Session>(nullptr, store, channel);
  client->login = store.logIn("li");
  client->take(store.character(1));

  const auto look = [&](int id) { const std::lock_guard lock(store.character(id)->mutex); };
  int played = 0;
  client->play([&](Player&) {
    // Id 1 is the character that play has locked already, id 2 is a second one; the thread may
    // lock neither and gets an Error instead of waiting.
    for (const int id : {1, 2}) EXPECT_THROW(look(id), Error) << id;
    ++played;
  });
  client->play([&](Player&) { ++played; });
  EXPECT_EQ(played, 2);
  for (const int id : {1, 2}) EXPECT_NO_THROW(look(id)) << id;
}

/// Otherwise a stranger could fill the disk by sending them all.
TEST(Session, InvalidMessagesOfAllNamesShareTheLimitOfTheLog) {
  test::TestLayer layer;
  Store store;
  const ChannelService channel;
  Session client(nullptr, store, channel);
  const Value invalid = record({{"no such field", 1}});
  for (int time = 0; time < 200; ++time) {
    read<int>(client, invalid);
    read<std::string>(client, invalid);
  }
  for (const auto& [name, definition] : msgdefine::templates())
    messagedef::checkMsg(record({{"id", name}, {"msg", invalid}}));
  // The loop alone makes 400 invalid reads, 200 for each of two types, so separate limits per type
  // could pass 250 lines where a shared one does not.
  EXPECT_LT(layer.count("a client sent an invalid message"), 250);
  EXPECT_LT(layer.count("Check msg["), 250);
}

}  // namespace
}  // namespace kx::host
