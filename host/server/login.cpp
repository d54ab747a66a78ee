/*
 * Takes a client from its login into the game and out again. `login` or `reConnect` sets
 * `client.login`, without which `requestPlayer` and `createPlayer` refuse. Those two get a
 * character from the store, by loading or by creating it, and pass it to `enter`, which hands it
 * to the session and sends the client its state. Each refusal is answered under the name of the
 * response that the client waits for.
 */
#include "common_fun/player_text.hpp"
#include "host/player/results.hpp"
#include "host/server/routines.hpp"

/// Login, reconnection, and creating a character.
namespace kx::host {

namespace {

/// For `Login`, and for `CS_ReConnect` with the password of an earlier login. The second half describes the device.
struct LoginRequest {
  std::string userName{};
  std::string password{};
  int channel = 0;  // an `egame::ChannelType`, or one that it lacks
  int serverId = 0;
  int platform = 0;
  std::string udid{}, manu{}, model{}, sys{}, ver{};
};
BOOST_DESCRIBE_STRUCT(LoginRequest, (), (userName, password, channel, serverId, platform, udid, manu, model, sys, ver))

struct CreatePlayer {
  std::string playerName{};
  int class_ = 0;
  egame::Sex sex{};
  int channel = 0;
  int serverId = 0;
  int platform = 0;
  std::string udid{};
};
BOOST_DESCRIBE_STRUCT(CreatePlayer, (), (playerName, class_, sex, channel, serverId, platform, udid))

}  // namespace

/// The password is the token that the distribution channel issued to the client. Even a rejected login ends the earlier
/// one: it can be that of another player.
static void login(Session& client, const LoginRequest& request) {
  client.leave();
  if (!client.channel.isLoggedIn(request.userName, request.password))
    return client.answer("LoginRet", results::LoginFail);
  client.login = client.store.logIn(request.userName, client.onReplaced());
  // The password sent back belongs to this login and isn't the channel's token. The client needs
  // it for `CS_ReConnect`, which doesn't ask the channel again.
  client.send("LoginRet", record({{"result", eopr::Ok.toValue()},
                                  {"accountId", client.login->accountId},
                                  {"userName", request.userName},
                                  {"password", client.login->password}}));
}

static void reConnect(Session& client, const LoginRequest& request) {
  // Unlike `login`, this checks the password before `client.leave()`, so a failed attempt doesn't
  // make the session leave its current game.
  auto login = client.store.logInAgain(request.userName, request.password, client.onReplaced());
  if (!login) return client.answer("SC_ReConnectRet", results::LoginFail);
  client.leave();
  client.login = std::move(login);
  client.answer("SC_ReConnectRet", eopr::Ok);
}

// Expects a character that isn't null; both callers test for that first.
static void enter(Session& client, std::shared_ptr<Character> character) {
  client.take(std::move(character));
  client.play([&](Player& player) {
    // This comes before anything is sent, so the client gets the updated state. `LoginPlayerRet`
    // follows the state, so that by then the client has what it needs to start.
    player.update();  // rows may have changed since he was saved
    player.noteLogin();
    client.send("SC_SyncPlayerInfo", player.playerInfo());
    client.send("SC_SyncItemInfo", player.itemInfo());
    client.sendMeridians(player);
    client.sendStock(player);
    client.answer("LoginPlayerRet", eopr::Ok);
  });
  client.passTime();
}

// `leaveGame` keeps `client.login` set, so testing the pointer alone wouldn't be enough.
static bool mayEnter(const Session& client) { return client.login && !client.login->hasLeft; }

static void requestPlayer(Session& client, const Value&) {
  if (!mayEnter(client)) return client.answer("LoginPlayerRet", results::LoginFail);
  auto character = client.store.character(client.login->accountId);
  // The account exists but has no character yet. The client can go on with `CreatePlayer`, which
  // uses the same login.
  if (character == nullptr) return client.answer("LoginPlayerRet", results::PlayerNone);
  enter(client, std::move(character));
}

// Turns the detail of a name check into the list that `answer` takes: one value, or an empty list
// if there is no detail.
static std::vector<Value> infoOf(const common_fun::TextCheck& check) {
  return check.value.isAbsent() ? std::vector<Value>{} : std::vector{check.value};
}

// Needs no login and doesn't ask the store, so a name that passes here can still be refused in
// `createPlayer`.
static void checkName(Session& client, const std::string& name) {
  const common_fun::TextCheck check = common_fun::checkName(name, true);
  client.answer("CheckNameRet", check.result, infoOf(check));
}

static void createPlayer(Session& client, const CreatePlayer& request) {
  if (!mayEnter(client)) return client.answer("LoginPlayerRet", results::LoginFail);
  const std::int64_t id = client.login->accountId;
  // The account id is also the key of the character, so an account has one at most.
  if (client.store.character(id) != nullptr) return client.answer("LoginPlayerRet", results::PlayerHas);
  const common_fun::TextCheck check = common_fun::checkName(request.playerName, true);
  if (check.result != eopr::Ok) return client.answer("LoginPlayerRet", check.result, infoOf(check));
  // Returns nothing if the character can't be made from this request, which the client sees as a
  // refusal by the sect. Nothing has been stored at that point.
  std::optional<Player> player = Player::create(id, request.playerName, request.class_, request.sex);
  if (!player) return client.answer("LoginPlayerRet", results::MenPaiRefuse);
  // `player` is moved from here and mustn't be used afterwards. The store has the last word on the
  // name and returns null if it doesn't accept the character.
  auto character = client.store.addCharacter(std::move(*player));
  if (character == nullptr) return client.answer("LoginPlayerRet", eopr::LoginPlayerReName);
  enter(client, std::move(character));
}

static void leaveGame(Session& client, const Value&) {
  client.leave();
  // A client that never logged in has nothing to log out from, but is still answered with `Ok`.
  if (client.login) client.store.logOut(*client.login);
  client.answer("LeaveGameRet", eopr::Ok);
}

// Works without a login, so a client can ask for the time at any point.
static void getServerTime(Session& client, const Value&) {
  client.send("SC_RecvServerTime", now());
}

void addLoginRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("Login", routine(&login));
  handler.registerMsgRoutine("CS_ReConnect", routine(&reConnect));
  handler.registerMsgRoutine("CS_RequestPlayer", routine(&requestPlayer));
  handler.registerMsgRoutine("CheckName", routine(&checkName));
  handler.registerMsgRoutine("CreatePlayer", routine(&createPlayer));
  handler.registerMsgRoutine("LeaveGame", routine(&leaveGame));
  handler.registerMsgRoutine("CS_GetServerTime", routine(&getServerTime));
}

}  // namespace kx::host
