/*
 * Plays against a running server over its port, from two sides. Clients from `newClient` go
 * through the game's own layer: they fill the records of `data_mgr` and add the texts shown to the
 * player to `screen`. A `Stranger` sends raw frames and reads each answer as a name and a code, or
 * "closed". Many tests prepare a character in the server's store by copying its data, changing it
 * and assigning a new `Player`; `problems` collects what is logged, and `take` empties it.
 */
#include "base/algo.hpp"
#include "global/BagCount.hpp"
#include "host/client/replay.hpp"
#include "host/player/results.hpp"
#include "host/server/gifts.hpp"
#include "host/server/routines.hpp"
#include "sdk/sdk_mgr.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Story/Chapter.hpp"
#include "support/played_server.hpp"
#include "support/stranger.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

using ServerTest = PlayedServer;
using test::frame, test::message, test::Stranger;

/// Fights the first level until the player wins: a newcomer can lose.
PlayedLevel winFirstLevel(Client& client) {
  // `play` returns nothing if the level is refused and a report without `isWin` if the battle is
  // lost; both lead to another try, up to 20.
  for (int battle = 0; battle < 20; ++battle)
    if (auto played = client.play(1); played && played->isWin) return std::move(*played);
  throw Error("a newcomer can't win");
}

TEST_F(ServerTest, FightsAndPaysAStoryBattle) {
  const auto client = newClient();
  client->logIn("li");
  EXPECT_TRUE(client->ask("CS_GetServerTime", {}, "SC_RecvServerTime")->get(1).number());
  const double money = *ownPlayer("money").number();

  // Level 2 isn't open before level 1 is won, and level 999 doesn't exist. The two refusals must
  // be shown in this order.
  EXPECT_FALSE(client->play(2));
  EXPECT_FALSE(client->play(999));
  EXPECT_EQ(screen, (Lines{textOf(results::ChapterNotOpen), textOf(results::ChapterNone)}));

  const PlayedLevel played = winFirstLevel(*client);
  // Playing the rounds of the report again must lead to the same end: the attacker stands and the
  // defender has no health left.
  Replay replay(played.report);
  for (const fight::RoundReport& round : played.report.fightInfo) replay.play(round);
  EXPECT_GT(replay.side(egame::ObjType::Attker).hp, 0);
  EXPECT_LE(replay.side(egame::ObjType::Defer).hp, 0);

  // The client adds the reward to its own copy, so the sum is compared with both the report and
  // the server's store.
  EXPECT_EQ(ownPlayer("money"), Value(money + played.price.money.value()));
  const auto kept = server.store().character(1);
  EXPECT_EQ(ownPlayer("money"), Value(kept->player.info().money));
  const Record& bag = *data_mgr::get("bag_infor")->get(code(egame::BagType::Item)).record();
  // `getItem` is keyed by the slot of the bag, so client and server must have put the same item
  // into the same slot.
  for (const auto& [slot, count] : played.price.getItem)
    EXPECT_EQ(bag.get(slot).record()->get("typeId"), Value(kept->player.getItem(egame::BagType::Item, slot)->typeId));
  // Only asks that the level can be fought now that the first is won, not that this battle is won.
  EXPECT_TRUE(client->play(2));
  EXPECT_EQ(problems.take(), Lines{});
}

/// The layer sends some requests itself, and the responses arrive during a later one.
TEST_F(ServerTest, AClientHandlesResponsesThatNobodyAwaits) {
  const auto client = newClient();
  // Awaiting an unrelated answer makes the client handle what has arrived before it.
  const auto wait = [&] { EXPECT_TRUE(client->ask("CheckName", "段青", "CheckNameRet")); };
  for (int login = 0; login < 2; ++login) {
    client->logIn("li");
    screen.clear();
    // Slot 99 is empty, so using it gives a refusal that must reach the screen though no caller
    // waits for it.
    const RecordRef emptySlot = record({{"bagType", code(egame::BagType::Item)}, {"index", 99}});
    hostService(&Services::gameServer).send("CS_UseItem", emptySlot);
    wait();
    // Empties the screen as well, so that a repeated message would be noticed.
    EXPECT_EQ(std::exchange(screen, {}), Lines{textOf(eopr::UseItemLess)});
    G_onLogout();
    wait();
    EXPECT_EQ(data_mgr::get("player_infor")->count(), 0u) << "he has left";
  }
  EXPECT_EQ(problems.take(), Lines{});
}

// Sends in the way the layer does by itself, without waiting for a response.
void send(const char* name, const Value& msg = {}) { hostService(&Services::gameServer).send(name, msg); }

TEST_F(ServerTest, AClientMatchesResponsesToItsRequests) {
  const auto client = newClient();
  client->logIn("li");
  winFirstLevel(*client);
  const Value emptySlot = record({{"bagType", code(egame::BagType::Item)}, {"index", 99}});
  // Each request is left unanswered for the moment and followed by a battle. The client must
  // assign the responses in order, whether a request gets one message, two or none.
  const struct {
    const char* request;
    Value msg;
    Lines shown;
  } cases[] = {{"CS_BuyEnergy", {}, {textOf(results::NotServed)}},
               {"CS_UseItem", emptySlot, {textOf(eopr::UseItemLess)}},
               {"CS_GetServerTime", {}, {}},
               {"CS_SyncMeridian", {}, {}},  // gets two messages
               {"SC_ReLoadPlayer", {}, {}},  // gets none
               {"CS_StartChapter", record({{"id", 2}}), {}}};
  for (const auto& [request, msg, shown] : cases) {
    screen.clear();
    send(request, msg);
    // The enemy shows which battle was reported: after the unawaited request for level 2,
    // `play(1)` must still return the report of level 1.
    EXPECT_EQ(client->play(1).value().report.defInfo.id, settings::Chapter[1].npc.front()) << request;
    EXPECT_EQ(screen, shown) << request;
    send(request, msg);
    screen.clear();
    EXPECT_FALSE(client->play(999)) << request;
    // The late response to the first request is shown before the refusal of level 999, never in
    // its place.
    Lines all = shown;
    all.push_back(textOf(results::ChapterNone));
    EXPECT_EQ(screen, all) << request;
  }
  screen.clear();
  // A refusal of the awaited request itself gives no record, and its text is shown just once.
  EXPECT_FALSE(client->ask("CS_UseItem", emptySlot, "SC_UseItemRet"));
  EXPECT_EQ(screen, Lines{textOf(eopr::UseItemLess)});
}

/// The server also sends some responses unasked, such as the stock of the shops on a new day.
TEST_F(ServerTest, AClientTakesNoEarlierMessageForAResponse) {
  const auto client = newClient();
  client->logIn("li");
  {
    // The block releases the lock before the test sleeps, because the server needs the character
    // to send its news.
    const auto kept = server.store().character(1);
    const std::lock_guard lock(kept->mutex);
    kept->player.noteBought(settings::Shop.begin()->id, 0);
  }
  std::this_thread::sleep_for(std::chrono::milliseconds(1500));  // the server sends news every second
  screen.clear();
  // The request isn't served, so a record here would be the stock that was sent unasked. The
  // refusal must be taken as the response instead.
  EXPECT_FALSE(client->ask("CS_UpdateMysteriousShopItem", {}, "SC_GetMysteriousShopItemRet"));
  EXPECT_EQ(screen, Lines{textOf(results::NotServed)});
  EXPECT_TRUE(client->play(1));
}

TEST_F(ServerTest, AClientForgetsTheRequestsOfALostConnection) {
  const auto client = newClient();
  client->logIn("li");
  // This request is still open when the connection is lost.
  send("CS_BuyEnergy");
  // The other client runs in a thread of its own, since this thread already has a client with its
  // own data. Its login to the same account ends this connection.
  std::thread([&] { newClient()->logIn("li"); }).join();
  EXPECT_THROW(client->play(1), Error);
  screen.clear();
  send("CS_BuyEnergy");
  EXPECT_EQ(screen, Lines{textOf(results::LoginFail)});
  // If the client still expected the response to the lost request, it would assign the next ones
  // wrongly and this battle would fail.
  client->logIn("li");
  EXPECT_TRUE(client->play(1));

  std::thread([&] { newClient()->logIn("li"); }).join();
  screen.clear();
  // Sending can succeed for a while after the takeover, so the test repeats it for up to 5
  // seconds, 500 times 10 ms, until the client reports the loss.
  for (int tries = 0; tries < 500 && screen.empty(); ++tries) {  // until the server closes the connection
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    send("CS_BuyEnergy");
  }
  EXPECT_EQ(screen, Lines{textOf(results::LoginFail)}) << "the client does nothing else before";
}

TEST_F(ServerTest, WhoLogsOutAtTheChannelLeavesTheGame) {
  const auto client = newClient();
  const auto logOut = [] { sdk_mgr::logout(egame::LogoutType::GameLogout); };
  // Changes the account and comes back to the first one, so that anything left over from an
  // earlier player would show.
  for (const char* userName : {"li", "wang", "li"}) {
    client->logIn(userName);
    EXPECT_TRUE(client->play(1));
    logOut();
    EXPECT_FALSE(client->play(1));
    EXPECT_EQ(data_mgr::get("player_infor")->count(), 0u);
    G_onLogout();  // again, at the login screen
    G_onLeaved();  // the channel logs him in again
  }
  // Works without `logIn` because the last `G_onLeaved` has logged li in again.
  EXPECT_TRUE(client->play(1));
  logOut();
  // Follows the logout at once. The logout that is still on its way must not end the new login.
  client->logIn("wang");
  EXPECT_TRUE(client->play(1)) << "another player logs in before the server knows";
  EXPECT_EQ(problems.take(), Lines{});
}

TEST_F(ServerTest, ARejectedLoginEndsTheEarlierOne) {
  const auto client = newClient();
  client->logIn("li");
  // The wrong password makes the login fail, but li's session must be over too: his data is gone
  // and the connection no longer plays for him.
  EXPECT_THROW(G_onLogin("wang", "expired"), Error);
  EXPECT_EQ(data_mgr::get("player_infor")->count(), 0u);
  EXPECT_FALSE(client->play(1)) << "as li";
  EXPECT_FALSE(client->ask("CS_RequestPlayer", record(), "LoginPlayerRet"));
  client->logIn("wang");
  EXPECT_TRUE(client->play(1));
}

TEST_F(ServerTest, AClientNamesAMisspeltRequest) {
  const auto client = newClient();
  // Returns the text of the error, or an empty text if the request went through.
  const auto problemOf = [&](const char* request, const char* field, const char* answer) -> std::string {
    try {
      client->ask(request, record({{field, 1}}), answer);
      return "";
    } catch (const Error& error) {
      return error.what();
    }
  };
  EXPECT_EQ(problemOf("CS_Drama", "idx", "SC_DramaRet"), "there is no connection: log in first");
  client->logIn("li");
  const struct {
    const char *request, *field, *answer, *problem;
  } cases[] = {
      {"CS_Dramma", "idx", "SC_DramaRet", "no message has the name CS_Dramma"},
      {"CS_Drama", "idx", "SC_Drama", "no message has the name SC_Drama"},
      {"CS_Drama", "id", "SC_DramaRet", "the payload of CS_Drama doesn't match its definition in network/msgdefine"},
  };
  for (const auto& [request, field, answer, problem] : cases) EXPECT_EQ(problemOf(request, field, answer), problem);
  // Only the payload that doesn't match is logged as well; wrong message names are reported by the
  // exception alone.
  EXPECT_EQ(problems.take(), Lines{"Check msg[CS_Drama]: Have no key[id] in []"});
  EXPECT_EQ(problemOf("CS_Drama", "idx", "SC_DramaRet"), "");
}

// The name of the response is checked when the operation is made, not first when a request
// arrives.
TEST(Routines, NeedAResponseThatIsDefined) { EXPECT_THROW(operation("SC_SingRet", &signIn), Error); }

TEST_F(ServerTest, ALevelCanHaveADailyLimit) {
  const auto client = newClient();
  client->logIn("li");
  settings::ChapterRow level = settings::Chapter[1];
  level.times = 2;
  // Puts the changed copy of the row in place of the original, so it has to stay in scope during
  // the battles.
  const settings::TestRows<settings::ChapterRow> rows(settings::Chapter, {level});
  EXPECT_TRUE(client->play(1));
  EXPECT_TRUE(client->play(1));
  EXPECT_FALSE(client->play(1));
  EXPECT_EQ(screen, Lines{textOf(results::ChapterTimesLess)});
}

TEST_F(ServerTest, ALevelCanPayByPseudoRandomDistribution) {
  const auto client = newClient();
  client->logIn("li");
  settings::ChapterRow level = settings::Chapter[1];
  level.price = 102003;
  const settings::TestRows<settings::ChapterRow> rows(settings::Chapter, {level});
  const PlayedLevel played = winFirstLevel(*client);
  EXPECT_FALSE(played.price.item.empty());
  // How far the distribution has got is kept with the character, under the id of the price.
  EXPECT_TRUE(server.store().character(1)->player.data().waits.contains(102003));
}

TEST_F(ServerTest, AClientIsToldThatAHeroHasLeft) {
  const auto client = newClient();
  client->logIn("li");
  const auto heroes = [&] {
    // The refused request costs nothing, but waiting for its answer makes the client handle news
    // that has arrived, so the count is current.
    client->play(999);
    return ownPlayer("heroInfo").record()->count();
  };
  {
    const auto kept = server.store().character(1);
    const std::lock_guard lock(kept->mutex);
    // The small number lets the first hero leave within the 5 seconds that `until` waits, while
    // the second stays. The count therefore goes from 2 to 1.
    kept->player.addHero(12000, 2);
    kept->player.addHero(12001, 3600);
  }
  const auto until = [&](std::size_t count) {
    for (int tries = 0; tries < 100 && heroes() != count; ++tries)
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
    return heroes() == count;
  };
  EXPECT_TRUE(until(2));
  EXPECT_TRUE(until(1));
}

TEST_F(ServerTest, ARunNeedsSpaceForItsRewards) {
  const auto client = newClient();
  client->logIn("li");
  // A price that certainly pays one piece of one item, so that the number of slots needed is
  // known.
  const auto package = [](int id, int item) {
    return settings::PriceRow{
        .id = id, .itemRate = 1000, .numRate = {1, {{1, 1}}}, .itemInfo = {1, {{item, 1, 1}}}};
  };
  const settings::TestRows<settings::PriceRow> packages(settings::Price, {package(1, 9541539), package(2, 9541538)});
  settings::ChapterRow level = settings::Chapter[1];
  // The first victory pays both prices and needs two slots; a later one pays only `price` and
  // needs one.
  level.firstPrice = 1;
  level.price = 2;
  const settings::TestRows<settings::ChapterRow> levels(settings::Chapter, {level});
  Player& player = server.store().character(1)->player;
  // Occupies the first `slots` slots, one item in each, and sets whether the level was won before.
  // Assigning to `player` keeps the reference valid.
  const auto fill = [&](int slots, bool isPass) {
    PlayerData data = player.data();
    data.items.clear();
    for (int slot = 1; slot <= slots; ++slot) data.items[slot] = {.typeId = 9541540, .count = 1};
    data.info.chapter[1].isPass = isPass;
    player = Player(data);
  };
  const double energy = player.info().energy;
  // One free slot isn't enough for the two items of a first victory, hence the 2 in the first
  // message. The full bag below lacks 1.
  fill(global::BagCount::InitBagCount - 1, false);
  EXPECT_FALSE(client->play(1));
  fill(global::BagCount::InitBagCount, true);
  EXPECT_FALSE(client->play(1));
  EXPECT_EQ(screen, (Lines{textOf(eopr::UseItemNoSpace, {2}), textOf(eopr::UseItemNoSpace, {1})}));
  // The space is checked before anything is paid: neither refusal has cost energy.
  EXPECT_EQ(player.info().energy, energy);
  // Now two slots are free, enough for a first victory. Afterwards a single free slot does for a
  // level that was already won.
  fill(198, false);
  EXPECT_TRUE(client->play(1));
  fill(global::BagCount::InitBagCount - 1, true);
  EXPECT_TRUE(client->play(1));
}

// A frame with one part of a split message. `finish` marks the last part, after which the server
// puts the parts together and unpacks them.
std::string piece(std::string_view bytes, bool finish) {
  return frame(record({{"@split@", bytes}, {"finish", finish}, {"isend", false}}));
}

TEST_F(ServerTest, InvalidClientsDontAffectOthers) {
  const auto client = newClient();
  client->logIn("li");
  // The client fights once for every case, so the usual energy might not last.
  server.store().character(1)->player.addEnergy(1000, elog::LogValue::UseItem);
  const auto result = [](const char* name, const eopr::Result& code) {
    return std::string(name) + " " + std::to_string(code.code());
  };
  struct Case {
    const char* who;
    std::string bytes;
    std::string answer;  // empty if the server is still waiting
    // A part of the one line that is logged; empty if nothing may be logged.
    const char* problem = "";
  };
  // Some cases send two messages. The second shows that the connection goes on after an ignored
  // one, or that a repeated request is logged only once.
  const Case cases[] = {
      {"stops within a frame", message("CS_GetServerTime").substr(0, 9), ""},
      {"never finishes a message", piece("abc", false), ""},
      {"sends no frames", "GET / HTTP/1.1\r\n\r\n", "closed"},
      {"sends no values", std::string("\0\0\0\3abc", 7), "closed"},
      {"sends no messages", frame(7), "closed"},
      {"sends unknown messages", message("Nonsense"), "closed"},
      {"sends chunks that aren't compressed", piece("abc", true), "closed", "lz4 decode msg error!"},
      {"sends a number instead of a text", message("Login", record({{"userName", 5}})), "closed", "Check msg[Login]"},
      {"sends an unknown code", message("CreatePlayer", record({{"sex", 7}})), "closed", "sex"},
      {"sends the server's messages", message("SC_RecvServerTime", 5) + message("LeaveGame"),
       result("LeaveGameRet", eopr::Ok), "SC_RecvServerTime"},
      {"plays without a login", message("CS_StartChapter", record({{"id", 1}})),
       result("OpResult", results::LoginFail)},
      {"sends an unsupported request twice", message("CS_ExpandBag") + message("CS_ExpandBag"),
       result("OpResult", results::NotServed), "CS_ExpandBag"},
      {"asks for a character without a login", message("CS_RequestPlayer", record()),
       result("LoginPlayerRet", results::LoginFail)},
      {"creates a character without a login", message("CreatePlayer", record({{"class", 1}, {"channel", 41}})),
       result("LoginPlayerRet", results::LoginFail)},
      {"logs in through a new channel", message("Login", record({{"userName", "li"}, {"channel", 41}})),
       result("LoginRet", results::LoginFail)},
      {"logs in with another's name", message("Login", record({{"userName", "li"}, {"password", "guessed"}})),
       result("LoginRet", results::LoginFail)},
      {"reconnects as another", message("CS_ReConnect", record({{"userName", "li"}, {"password", ""}})),
       result("SC_ReConnectRet", results::LoginFail)},
  };
  // Keeps the connections open, so that those waiting in the middle of a frame or message are
  // still there while the client plays.
  std::vector<std::unique_ptr<Stranger>> strangers;
  for (const Case& it : cases) {
    strangers.push_back(std::make_unique<Stranger>(server.port()));
    strangers.back()->send(it.bytes);
    // A server that waits for more bytes sends nothing, so there is no answer to read.
    if (!it.answer.empty()) {
      EXPECT_EQ(strangers.back()->answer(), it.answer) << it.who;
    }
    EXPECT_TRUE(client->play(1)) << it.who;
    const Lines lines = problems.take();
    EXPECT_EQ(lines.size(), *it.problem == '\0' ? 0u : 1u) << it.who;
    for (const std::string& line : lines) EXPECT_NE(line.find(it.problem), std::string::npos) << it.who << ": " << line;
  }
  // Disconnects them together, including those with unfinished frames, which must neither disturb
  // the client nor be logged.
  strangers.clear();
  EXPECT_TRUE(client->play(1));
  EXPECT_EQ(problems.take(), Lines{});
}

TEST_F(ServerTest, AFrameCanArriveInPieces) {
  Stranger client(server.port());
  const std::string question = message("LeaveGame");
  // One whole frame and the next without its last byte. The server must answer the first and keep
  // the rest until the byte arrives.
  client.send(question + question.substr(0, question.size() - 1));
  EXPECT_EQ(client.answer(), "LeaveGameRet 0");
  client.send(question.substr(question.size() - 1));
  EXPECT_EQ(client.answer(), "LeaveGameRet 0");
}

// Logs in over a raw connection. The password is the one that the store returns from `logIn`, so
// tests get it there directly.
std::string reconnect(const char* name, const std::string& password) {
  return message("CS_ReConnect", record({{"userName", name}, {"password", password}}));
}

TEST_F(ServerTest, ACharacterNeedsAnOpenSectAndAUniqueName) {
  const auto other = newClient();
  other->logIn("li");
  Stranger client(server.port());
  client.send(reconnect("wang", server.store().logIn("wang").password));
  EXPECT_EQ(client.answer(), "SC_ReConnectRet 0");
  const auto li = server.store().character(1);
  // One case each for a sect that isn't open, a name of a single character, which is too short,
  // and a name that li already has.
  const std::tuple<std::string, int, eopr::Result> cases[] = {{"段青", 3, results::MenPaiRefuse},
                                                              {"段", 1, eopr::CheckNameTooLess},
                                                              {li->player.info().name, 1, eopr::LoginPlayerReName}};
  for (const auto& [name, sect, result] : cases) {
    client.send(message("CreatePlayer", record({{"playerName", name}, {"class", sect}, {"sex", code(egame::Male)}})));
    EXPECT_EQ(client.answer(), "LoginPlayerRet " + std::to_string(result.code())) << name;
  }
  // li has character 1, so a creation that went through in spite of its answer would appear as 2.
  EXPECT_EQ(server.store().character(2), nullptr);
}

TEST_F(ServerTest, AnAccountHasOneConnection) {
  const auto layer = newClient();
  const std::string password = server.store().logIn("li").password;
  Stranger first(server.port()), second(server.port());
  first.send(reconnect("li", password));
  EXPECT_EQ(first.answer(), "SC_ReConnectRet 0");
  // The same password is valid again while the session lasts, but the new connection replaces the
  // first.
  second.send(reconnect("li", password));
  EXPECT_EQ(second.answer(), "SC_ReConnectRet 0");
  EXPECT_EQ(first.answer(), "closed");
  second.send(message("LeaveGame"));
  EXPECT_EQ(second.answer(), "LeaveGameRet 0");
  // Leaving the game ends the login but not the connection, so requests are still answered, with a
  // refusal.
  for (const char* request : {"CS_RequestPlayer", "CreatePlayer"}) {
    second.send(message(request, record()));
    EXPECT_EQ(second.answer(), "LoginPlayerRet " + std::to_string(results::LoginFail.code())) << "he has left";
  }
  Stranger third(server.port());
  third.send(reconnect("li", password));
  EXPECT_NE(third.answer(), "SC_ReConnectRet 0") << "the password is invalid after logging out";
  third.send(reconnect("li", server.store().logIn("li").password));
  EXPECT_EQ(third.answer(), "SC_ReConnectRet 0");
  // The second connection was still open after logging out, and the new login closes it.
  EXPECT_EQ(second.answer(), "closed");
}

TEST_F(ServerTest, ManyStrangersDontBlockPlayers) {
  const auto client = newClient();
  client->logIn("li");
  std::vector<std::unique_ptr<Stranger>> silent;
  while (silent.size() < 300) silent.push_back(std::make_unique<Stranger>(server.port()));
  // The oldest silent connection had to go. Who is logged in keeps playing, and a newcomer still
  // gets in.
  EXPECT_EQ(silent.front()->answer(), "closed");
  EXPECT_TRUE(client->play(1));
  Stranger newcomer(server.port());
  newcomer.send(reconnect("wang", server.store().logIn("wang").password));
  EXPECT_EQ(newcomer.answer(), "SC_ReConnectRet 0");
}

TEST_F(ServerTest, LoginAttemptsAreLimited) {
  Stranger stranger(server.port());
  std::string answer;
  int tries = 0;
  // Counts the guesses that got an answer. The bound of 100 ends the loop if the server never
  // closes the connection.
  do {
    stranger.send(reconnect("li", "guessed"));
    answer = stranger.answer();
  } while (answer != "closed" && ++tries < 100);
  EXPECT_LT(tries, 20);
}

/// A small message could otherwise contain thousands of sales.
TEST_F(ServerTest, TheSizeOfMessagesIsLimited) {
  const auto layer = newClient();
  Stranger client(server.port());
  // Packs a sale of that many empty entries, which compresses to very little.
  const auto sell = [](std::size_t items) {
    const RecordRef sales = record();
    while (sales->count() < items) sales->append(record());
    std::string frames;
    algo::packMessage(record({{"id", "CS_SellItems"}, {"msg", sales}}), [&](std::string_view bytes) {
      // Each frame starts with its length in four bytes, highest first: 300 bytes give 0, 0, 1,
      // 44. The first two stay zero because the parts are shorter than 65536 bytes.
      frames += std::string{0, 0, static_cast<char>(bytes.size() / 256), static_cast<char>(bytes.size() % 256)};
      frames += bytes;
      return Value();
    });
    return frames;
  };
  // The sale of 1000 entries is read and refused, as no character has been requested yet. The one
  // of 10'000 is too large and closes the connection.
  client.send(reconnect("li", server.store().logIn("li").password) + sell(1000) + sell(10'000));
  EXPECT_EQ(client.answer(), "SC_ReConnectRet 0");
  EXPECT_EQ(client.answer(), "OpResult " + std::to_string(results::LoginFail.code()));
  EXPECT_EQ(client.answer(), "closed");
}

TEST_F(ServerTest, ClientsThatDontReadAreDisconnected) {
  // Creates the character, so that the requests below have a player to send.
  newClient()->logIn("li");
  Stranger client(server.port());
  client.send(reconnect("li", server.store().logIn("li").password));
  // Asks for the whole player each time and never reads the answers, so they pile up until the
  // server gives up on the connection and `send` fails.
  const std::string question = message("CS_RequestPlayer", record());
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
  bool isConnected = true;
  while (isConnected && std::chrono::steady_clock::now() < end) isConnected = client.send(question);
  EXPECT_FALSE(isConnected);
}

/// The battle has already been paid when sending its report fails, because it contains infinity.
TEST_F(ServerTest, AnErrorRollsBackTheWholeRequest) {
  const auto client = newClient();
  client->logIn("li");
  const Value energy = ownPlayer("energy");
  Player& player = server.store().character(1)->player;
  PlayerData data = player.data();
  // A message can't contain infinity, so the report of the battle can't be written.
  data.info.attrs[egame::PlayerAttr::Hp] = std::numeric_limits<double>::infinity();
  player = Player(data);

  EXPECT_FALSE(client->play(1));
  EXPECT_EQ(screen, Lines{textOf(results::Failed)});
  // Neither the victory nor the spent energy may remain, on the server or in the client's copy.
  EXPECT_FALSE(player.getChapter(1).isPass);
  EXPECT_EQ(Value(player.info().energy), energy);
  EXPECT_EQ(ownPlayer("energy"), energy);
  const Lines lines = problems.take();
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_NE(lines[0].find("CS_StartChapter"), std::string::npos) << lines[0];
}

TEST_F(ServerTest, AnErrorRollsBackARename) {
  const auto creator = newClient();
  creator->logIn("li");
  Store& store = server.store();
  Stranger client(server.port());
  client.send(reconnect("li", store.logIn("li").password) + message("CS_RequestPlayer", record()));
  // Skips other messages until one starts with `name`. It also stops at "closed", so a lost
  // connection can't keep it waiting.
  const auto until = [&](std::string_view name) {
    std::string answer;
    do answer = client.answer();
    while (!answer.starts_with(name) && answer != "closed");
    return answer;
  };
  EXPECT_EQ(until("LoginPlayerRet"), "LoginPlayerRet 0");

  const auto li = store.character(1);
  Player& player = li->player;
  const std::string before = player.info().name;
  // Puts the item for a rename into slot 1 and uses it. The value of `attr` decides whether the
  // response can be sent: with infinity it fails after the name has been changed.
  const auto changeName = [&](double attr) {
    {
      // The server's threads use the same character, so it is changed under its lock, which is
      // released before the request is sent.
      const std::lock_guard lock(li->mutex);
      PlayerData data = player.data();
      data.items[1] = {.typeId = 9541546, .count = 2, .attrs = {{egame::PlayerAttr::Hp, attr}}};
      player = Player(data);
    }
    client.send(message("CS_UseItem", record({{"index", 1}, {"args", list({"李青"})}})));
  };
  changeName(std::numeric_limits<double>::infinity());
  EXPECT_EQ(until("OpResult"), "OpResult " + std::to_string(results::Failed.code()));
  EXPECT_EQ(player.info().name, before);
  // True means that the name is taken. After the failure the old name must still be reserved and
  // the new one free again.
  EXPECT_TRUE(store.checkPlayerName(before));
  EXPECT_FALSE(store.checkPlayerName("李青"));

  changeName(1);
  EXPECT_EQ(until("SC_UseItemRet"), "SC_UseItemRet 0");
  // After a successful rename the old name stays reserved too.
  for (const std::string& name : {before, std::string("李青")}) EXPECT_TRUE(store.checkPlayerName(name));
}

/// The client has sent more requests than the server can handle before it stops.
TEST_F(ServerTest, StoppingStillSendsTheResponsesToCompletedRequests) {
  constexpr int kRequests = 5000;
  // A server of its own, in an optional so that the test can destroy it while requests are still
  // waiting.
  std::optional<Server> ending(std::in_place, *channel, problems, Server::Settings{.threads = 2, .seed = 1});
  Stranger client(ending->port());
  std::promise<std::shared_ptr<Character>> made;
  // The character is made on a thread of the server, and the promise hands it back. It has exactly
  // one item for each request, so no sale can fail for lack of items.
  ending->threads()[0].post([&] {
    PlayerData data = Player::create(1, "段青", 1, egame::Male)->data();
    data.items[1] = {.typeId = 9541540, .count = kRequests};
    made.set_value(ending->store().addCharacter(Player(std::move(data))));
  });
  const auto character = made.get_future().get();
  std::string words = reconnect("li", ending->store().logIn("li").password) + message("CS_RequestPlayer", record());
  for (int times = 0; times < kRequests; ++times)
    words += message("CS_SellItems", list({record({{"idx", 1}, {"count", 1}})}));
  client.send(words);

  const auto isSold = [&] { return client.answer().starts_with("SC_SellItemsRet"); };
  while (!isSold()) continue;
  // Stops the server in another thread, so that this one can go on reading what is still being
  // sent.
  const std::jthread end([&] { ending.reset(); });
  // Starts with the sale whose response was read above.
  int sold = 1;
  for (std::string answer = client.answer(); answer != "closed"; answer = client.answer())
    sold += answer.starts_with("SC_SellItemsRet");
  // Each item that is gone must have been answered: with 1200 responses, 3800 of the 5000 items
  // are left. A sale without a response would make the numbers differ.
  EXPECT_EQ(character->player.getItem(egame::BagType::Item, 1)->count, kRequests - sold);
  // Makes sure that the server was really stopped in the middle of the work.
  EXPECT_LT(sold, kRequests);
}

TEST_F(ServerTest, EachClientGetsItsOwnResponses) {
  std::vector<std::jthread> players;
  for (int at = 0; at < 16; ++at)
    players.emplace_back([this, at] {
      const auto client = newClient();
      client->logIn("player" + std::to_string(at));
      // All threads play at once; the attacker in each report must be the player of that thread's
      // own client.
      for (int battle = 0; battle < 10; ++battle)
        EXPECT_EQ(toValue(client->play(1).value().report.attkInfo.id), ownPlayer("id"));
    });
  // Destroying the threads joins them, so the problems are complete when they are checked.
  players.clear();
  EXPECT_EQ(problems.take(), Lines{});
}

TEST_F(ServerTest, ALoginSendsAllOfThePlayer) {
  // Only creates the character; the client that is checked logs in after the data has been
  // changed.
  newClient()->logIn("li");
  Player& player = server.store().character(1)->player;
  PlayerData data = player.data();
  // From here on, sets parts of the player that the login has to send along with his basic data.
  data.meridianInfo[1][101] = {.typeId = 5, .value = {}};
  const double now = std::floor(data.eventTime);
  data.opening = {102, now + 60};
  data.hallRuns[3] = {static_cast<std::int64_t>(now), 6, 1};
  player = Player(data);
  const auto client = newClient();
  client->logIn("li");
  const Record& acupoints = *data_mgr::get("meridian_infor")->get(1).record();
  EXPECT_EQ(acupoints.get(101).record()->get("typeId"), Value(5));
  const Record& opening = *data_mgr::get("acupoint_infor")->get(1).record();
  EXPECT_EQ(opening.get("acuId"), Value(102));
  // The client gets a start and a duration instead of the time of the end, so their sum must give
  // `now + 60` again.
  EXPECT_EQ(*opening.get("time").number() + *opening.get("allTime").number(), now + 60);
  const Record& hall = *ownPlayer("studyTour").record()->get("yueli").record()->get(3).record();
  const RecordRef runs = toValue(data.hallRuns[3]).record();
  for (const auto& [field, value] : *runs) EXPECT_EQ(hall.get(field), value);
  EXPECT_EQ(ownPlayer("name"), Value(player.info().name));
  EXPECT_EQ(problems.take(), Lines{});
}

TEST_F(ServerTest, ALoginReplacesTheClientsData) {
  const auto client = newClient();
  client->logIn("li");
  Player& player = server.store().character(1)->player;
  // Replaces the bag by one item in the given slot and logs the same client in again.
  const auto carry = [&](int slot) {
    PlayerData data = player.data();
    data.items.clear();
    data.items[slot] = {.typeId = 9541540, .count = 1};
    player = Player(data);
    client->logIn("li");
  };
  const auto isKnown = [](int slot) {
    return !data_mgr::get("bag_infor")->get(code(egame::BagType::Item)).record()->get(slot).isAbsent();
  };
  carry(1);
  EXPECT_TRUE(isKnown(1));
  carry(2);
  // The item of the earlier login must be gone: the new data replaces the old instead of being
  // merged into it.
  EXPECT_FALSE(isKnown(1));
  EXPECT_TRUE(isKnown(2));
  const RecordRef sold = client->ask("CS_SellItems", list({record({{"idx", 2}, {"count", 1}})}), "SC_SellItemsRet");
  ASSERT_NE(sold, nullptr);
  EXPECT_GT(*sold->get("money").number(), 0);
  // The sale took the last piece, so the client has to clear the slot in its own copy as well.
  EXPECT_FALSE(isKnown(2));
}

TEST_F(ServerTest, TheLatestLoginTakesOverTheCharacter) {
  const auto client = newClient();
  client->logIn("li");
  std::thread([&] {
    const auto later = newClient();
    later->logIn("li");
    // The later login gets the same character, not a new one.
    EXPECT_EQ(ownPlayer("id"), Value(1));
    EXPECT_TRUE(later->play(1));
  }).join();
  // The first client finds its connection closed by the server.
  EXPECT_THROW(client->play(1), Error);
}

}  // namespace
}  // namespace kx::host
