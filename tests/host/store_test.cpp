/*
 * Exercises the store's accounts, passwords, character names and restoring, and the mutex that
 * guards a character. A login gives a user name its account id, and that id then carries at most
 * one character. Saved characters have to be restored into a new store before newcomers log in,
 * since later ones are refused.
 */
#include "host/server/store.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <future>

namespace kx::host {
namespace {

TEST(Store, AcceptsOnlyTheLatestPassword) {
  Store store;
  const Store::Login first = store.logIn("li"), other = store.logIn("wang");
  EXPECT_NE(first.accountId, other.accountId);
  const auto again = store.logInAgain("li", first.password);
  ASSERT_TRUE(again);
  EXPECT_EQ(again->accountId, first.accountId);
  EXPECT_GT(again->number, first.number);

  const Store::Login latest = store.logIn("li");
  EXPECT_EQ(latest.accountId, first.accountId);
  EXPECT_TRUE(store.logInAgain("li", latest.password));
  for (const std::string& password : {first.password, other.password, std::string()})
    EXPECT_FALSE(store.logInAgain("li", password)) << password;
  EXPECT_FALSE(store.logInAgain("nobody", ""));

  store.logOut(first);  // has no effect: a later login has replaced it
  // `latest` has been followed by another login with its password, so the newest login is fetched
  // here; logging out with that one ends the password.
  const auto last = store.logInAgain("li", latest.password);
  ASSERT_TRUE(last);
  store.logOut(*last);
  EXPECT_FALSE(store.logInAgain("li", latest.password));
}

TEST(Store, HasOneCharacterPerAccountAndName) {
  const test::TestLayer layer;
  Store store;
  const auto add = [&](std::int64_t id, const char* name) {
    return store.addCharacter(Player::create(id, name, 1, egame::Male).value());
  };
  const auto character = add(1, "段青");
  ASSERT_NE(character, nullptr);
  // Account 1 has a character, so this is refused though the name is free, and the refused name
  // must stay free for account 2 below.
  EXPECT_EQ(add(1, "李青"), nullptr);
  EXPECT_FALSE(store.checkPlayerName("李青"));
  EXPECT_EQ(add(2, "段青"), nullptr);
  EXPECT_EQ(store.character(2), nullptr);
  EXPECT_EQ(store.character(1), character);

  EXPECT_NE(add(2, "李青"), nullptr);
  EXPECT_THROW(store.rename("李青", "段青"), Error);
  store.rename("李青", "王青");
  for (const char* name : {"王青", "李青"}) EXPECT_EQ(add(3, name), nullptr) << "he may have been saved with either";

  EXPECT_NE(add(3, "剑客⚔\ufe0f"), nullptr);
  for (const char* name : {"剑客⚔", "剑客⚔\ufe0f"}) EXPECT_TRUE(store.checkPlayerName(name)) << "they look the same";
  EXPECT_EQ(add(4, "剑客⚔"), nullptr);
  EXPECT_THROW(store.rename("王青", "剑客⚔"), Error);
  store.rename("王青", "刀客⚔\ufe0f");
  EXPECT_TRUE(store.checkPlayerName("刀客⚔"));
}

TEST(Store, RestoresEachCharacterToHisUser) {
  const test::TestLayer layer;
  Store saved;
  const auto newPlayer = [](std::int64_t id, const char* name) {
    return Player::create(id, name, 1, egame::Male).value();
  };
  for (const char* userName : {"zhao", "li", "wang"}) {
    const std::int64_t id = saved.logIn(userName).accountId;
    if (userName != std::string("zhao")) saved.addCharacter(newPlayer(id, userName));  // he has none
  }

  Store store;  // after a restart
  for (const auto& [userName, character] : saved.characters()) store.restore(userName, character->player);
  // Each of these three calls has a single conflict: id 7, the user sun and the name 段青 are free,
  // so the Error comes from the part named in the message.
  EXPECT_THROW(store.restore("li", newPlayer(7, "段青")), Error) << "he has a character";
  EXPECT_THROW(store.restore("sun", newPlayer(2, "段青")), Error) << "this is li's id";
  EXPECT_THROW(store.restore("sun", newPlayer(7, "li")), Error) << "this is li's name";
  const auto characterOf = [&](const char* userName) {
    const auto character = store.character(store.logIn(userName).accountId);
    return character == nullptr ? "none" : character->player.info().name;
  };
  // zhao had no character, so the new store does not know him. If ids began at 1 again, sun would
  // get 1 and zhao 2, which is li's, and with it li's character.
  for (const char* newcomer : {"sun", "zhao"}) EXPECT_EQ(characterOf(newcomer), "none");
  for (const char* userName : {"wang", "li"}) EXPECT_EQ(characterOf(userName), userName);
  EXPECT_THROW(store.restore("qian", newPlayer(7, "段青")), Error) << "a newcomer could have got his id";
}

TEST(Store, LocksACharacterForOneThread) {
  CharacterMutex mutex;
  std::unique_lock lock(mutex);
  const auto other = std::async(std::launch::async, [&] { const std::lock_guard own(mutex); });
  EXPECT_EQ(other.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
  // Needed before the wait: the other thread blocks on the mutex, and the future of std::async
  // also waits for it in its destructor, so the test would hang.
  lock.unlock();
  other.wait();
}

}  // namespace
}  // namespace kx::host
