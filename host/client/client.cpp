#include "host/client/client.hpp"

#include "base/algo.hpp"
#include "base/data_mgr.hpp"
#include "common_fun/player_text.hpp"
#include "host/client/events.hpp"
#include "host/client/sync.hpp"
#include "host/network/messages.hpp"
#include "host/player/results.hpp"
#include "host/server/story.hpp"
#include "host/server/trade.hpp"
#include "network/httpclient.hpp"
#include "network/messagedef.hpp"
#include "network/msgdefine.hpp"
#include "sdk/sdk_mgr.hpp"
#include "settings/Player/MenPai.hpp"

namespace kx::host {

using boost::asio::ip::tcp;

/// The stores of the player's data, by the names that the screens use.
constexpr const char* kPlayer = "player_infor";
constexpr const char* kBags = "bag_infor";
constexpr const char* kMeridians = "meridian_infor";
constexpr const char* kAcupoints = "acupoint_infor";  // those that are being opened
constexpr const char* kShops = "shop_infor";          // by `ShopType`, what it has left today

/// A routine that updates a store from a message.
static msghandler::Routine syncRoutine(const char* store, void (*sync)(Record&, const Value&)) {
  return [=](Object&, const Value& msg) -> Value {
    sync(*data_mgr::get(store), msg);
    return true;
  };
}

/// A routine that prints a message.
template <class Payload>
static msghandler::Routine printRoutine(const Write& write, std::string (*tell)(const Payload&)) {
  return [=](Object&, const Value& msg) -> Value {
    write(tell(fromValue<Payload>(msg)));
    return true;
  };
}

static void forgetPlayer() {
  for (const char* store : {kPlayer, kBags, kMeridians, kAcupoints, kShops}) data_mgr::get(store)->clear();
}

Client::Client(std::uint16_t port, std::shared_ptr<ChannelService> channel, platform::Logger& logger, Write write,
               std::optional<std::uint64_t> seed)
    : mPort(port),
      mScreen(write),
      mChannel([](const std::string&) {}, std::move(channel)),
      mLayer(services(logger), seed) {
  startLayer(false);
  mHandler.registerMsgRoutine("SC_SyncPlayerInfo", syncRoutine(kPlayer, &syncPlayer));
  mHandler.registerMsgRoutine("SC_SyncItemInfo", syncRoutine(kBags, &syncItems));
  mHandler.registerMsgRoutine("SC_SyncMeridian", syncRoutine(kMeridians, &syncMeridian));
  mHandler.registerMsgRoutine("SC_UpdateAcupointInfo", syncRoutine(kAcupoints, &syncMeridian));
  for (const Code& shop : codesOf<egame::ShopType>())
    mHandler.registerMsgRoutine(stockMessageOf(egame::ShopType(shop.code)), [=](Object&, const Value& msg) -> Value {
      data_mgr::get(kShops)->set(shop.code, msg);
      return true;
    });
  mHandler.registerMsgRoutine("SC_SceneEventInfo", printRoutine(write, &tellEvent));
  mHandler.registerMsgRoutine("SC_SceneEventInfoLeave", printRoutine(write, &tellEvents));
  mHandler.registerMsgRoutine("SC_TitleGetTipsRet", printRoutine(write, &tellTitle));
  mHandler.registerMsgRoutine("SC_AcuEndSign", [write](Object&, const Value&) -> Value {
    write(tr("有处穴位通了。浑身舒坦，只是说不清舒坦在哪儿。"));
    return true;
  });
  mHandler.registerMsgRoutine("LeaveGameRet", [](Object&, const Value&) -> Value {
    forgetPlayer();
    return true;
  });
  mHandler.requireDefinitions(msgdefine::templates());
}

Client::~Client() { httpclient::quit(); }

Services Client::services(platform::Logger& logger) {
  Services made = mHost.services();
  made.logger = &logger;
  made.screen = &mScreen;
  made.channel = &mChannel;
  made.layoutManager = &mLayouts;
  made.gameServer = this;
  made.loginScreen = this;
  return made;
}

// Messages

/// Called just before the login: the server disconnects clients that don't log in soon.
void Client::connect() {
  tcp::socket socket(mLoop.io());
  socket.connect({boost::asio::ip::address_v4::loopback(), mPort});
  mConnection = std::make_shared<Connection>(std::move(socket));
  mConnection->onFrame = [this](std::string_view frame) { receive(frame); };
  mConnection->onClosed = [this] {
    mConnection.reset();
    forgetPlayer();
  };
  mConnection->start();
  mRequests.clear();
}

/// Checks the message first, because the server closes the connection without a word if it is invalid.
void Client::transmit(std::string_view name, const Value& msg) {
  msgdefine::requireMessage(name);
  const RecordRef envelope = record({{"id", name}, {"msg", msg}});
  if (!messagedef::checkMsg(envelope))
    throw Error("the payload of " + std::string(name) + " doesn't match its definition in network/msgdefine");
  std::vector<std::string> frames;
  algo::packMessage(envelope, [&](std::string_view frame) {
    frames.emplace_back(frame);
    return Value();
  });
  if (mConnection != nullptr) mConnection->send(frames);
}

/// The layer's own requests, such as a purchase that the player has confirmed. Nobody awaits their responses, and some
/// have none. So the client asks for the time, too: what arrives before it belongs to the request.
void Client::send(std::string_view name, const Value& msg) {
  mLoop.io().poll();  // the server may have closed the connection
  if (mConnection == nullptr) return mScreen.showOpResult(results::LoginFail.code(), {});
  constexpr std::string_view kAskTime = "CS_GetServerTime";
  transmit(name, msg);
  if (name != kAskTime) transmit(kAskTime, {});
  mRequests.push_back(std::make_shared<Request>(Request{"SC_RecvServerTime", false}));
}

/// Gives a message to the oldest request. Returns false if it isn't a response. Refusals are shown here only if nobody
/// awaits them.
bool Client::respond(const Value& name, const Value& msg) {
  if (mRequests.empty()) return false;
  const std::shared_ptr<Request> request = mRequests.front();
  const bool isAnswer = name == Value(request->answer) || (name == Value("OpResult") && request->isAwaited);
  if (isAnswer) mRequests.pop_front();
  if (!request->isAwaited && msg.record() != nullptr) isGranted(*msg.record());
  if (request->isAwaited && isAnswer)
    request->response = msg.record() != nullptr ? RecordRef(msg.record()) : list({msg});
  return isAnswer || !request->isAwaited;
}

/// Every message also goes to its routine, which only responses can lack.
void Client::receive(std::string_view frame) {
  algo::unpackMessage(mConnection, frame, [&](const Value& envelope) -> Value {
    if (!messagedef::checkMsg(envelope)) throw Error("the server sent an invalid message");
    const Value& name = envelope.record()->get("id");
    const Value& msg = envelope.record()->get("msg");
    const bool isResponse = respond(name, msg);
    return (isResponse && mHandler.getRoutine(name) == nullptr) || handleMessage(mHandler, *this, name, msg);
  });
}

RecordRef Client::request(std::string_view name, const Value& msg, std::string_view answer) {
  msgdefine::requireMessage(answer);
  const auto connection = mConnection;
  if (connection == nullptr) throw Error("there is no connection: log in first");
  constexpr double kTimeout = 30'000;
  const double start = *mHost.clock->nowTick();
  transmit(name, msg);
  const auto request = std::make_shared<Request>(Request{std::string(answer), true});
  mRequests.push_back(request);
  while (request->response == nullptr) {
    if (mConnection != connection) throw Error("the server has closed the connection");
    if (*mHost.clock->nowTick() > start + kTimeout) {
      connection->close();  // otherwise a late response could be mistaken for that of the next request
      throw Error("the server didn't respond to " + std::string(name) + " with " + std::string(answer));
    }
    mLoop.pass();
  }
  return request->response;
}

/// Some responses have no result: they are sent only on success.
static bool isOk(const Record& answer) {
  return answer.get("result").isAbsent() || answer.get("result") == eopr::Ok.toValue();
}

/// Shows the reason if the server refuses.
bool Client::isGranted(const Record& answer) {
  if (isOk(answer)) return true;
  const Value& info = answer.get("info");
  mScreen.showOpResult(fromValue<int>(answer.get("result")),
                       info.isAbsent() ? std::vector<Value>() : fromValue<std::vector<Value>>(info));
  return false;
}

RecordRef Client::ask(std::string_view name, const Value& msg, std::string_view answerName) {
  mLoop.io().poll();  // what the server has sent since the last call, such as the stock of a shop, isn't the response
  mChannel.process();
  const RecordRef answer = request(name, msg, answerName);
  return isGranted(*answer) ? answer : nullptr;
}

// Logging in

void Client::logIn(const std::string& openuid) {
  sdk_mgr::showLogin();
  mChannel.signIn(openuid);
  mChannel.process();
}

void Client::onLoginOk() {
  mLoop.io().poll();  // the server may have closed the connection, such as after a login elsewhere
  if (mConnection == nullptr) connect();
  const RecordRef login = request("Login",
                                  record({{"userName", *sdk_mgr::getOpenuid()},
                                          {"password", sdk_mgr::getToken()},
                                          {"channel", code(sdk_mgr::getChannel())}}),
                                  "LoginRet");
  forgetPlayer();
  if (!isOk(*login)) throw Error("the server rejected the login");
  const RecordRef player = request("CS_RequestPlayer", record(), "LoginPlayerRet");
  if (player->get("result") == results::PlayerNone.toValue())
    createCharacter();
  else if (!isOk(*player))
    throw Error("the server rejected the login");
  if (sdk_mgr::getSdkInfo().isLogout) sdk_mgr::logout(egame::LogoutType::SDKLogout);  // meanwhile, at the channel
}

/// Joins a random open sect, with a random name. Draws another name while it is taken.
void Client::createCharacter() {
  std::vector<const settings::MenPaiRow*> open;
  for (const settings::MenPaiRow& sect : settings::MenPai)
    if (sect.isOpen == egame::MenPaiIsOpen::Open) open.push_back(&sect);
  if (open.empty()) throw Error("no sect in MenPai is open to new players");
  const settings::MenPaiRow* const sect = open[mLayer.random().between(0, open.size() - 1)];
  const egame::Sex sex = sect->sex == egame::Sex::None ? egame::Male : sect->sex;
  for (;;) {
    const std::string name = common_fun::randomName(true, sex).value();
    const RecordRef answer = request(
        "CreatePlayer", record({{"playerName", name}, {"class", sect->id}, {"sex", code(sex)}}), "LoginPlayerRet");
    if (isOk(*answer)) return;
    if (answer->get("result") != eopr::LoginPlayerReName.toValue()) throw Error("the server rejected the character");
  }
}

// The story

std::optional<PlayedLevel> Client::play(int levelId) {
  return fight(record({{"id", levelId}, {"type", code(egame::MapType::Normal)}}));
}

std::optional<PlayedLevel> Client::playCopy(int copyId, int activity) {
  return fight(record({{"id", copyId}, {"type", code(egame::MapType::Copy)}, {"despairId", activity}}));
}

std::optional<PlayedLevel> Client::playChamber(int chamberId) {
  return fight(record({{"id", chamberId}, {"type", StartChapter::kTower}}));
}

std::optional<PlayedLevel> Client::fight(const RecordRef& what) {
  const RecordRef answer = ask("CS_StartChapter", what, "SC_StartChapterRet");
  if (answer == nullptr) return {};
  auto reports = fromValue<std::vector<fight::FightReport>>(answer->get("fightInfo"));
  return PlayedLevel{fromValue<bool>(answer->get("isWin")), fromValue<common_fun::PriceBlock>(answer->get("price")),
                     std::move(reports.at(0))};
}

}  // namespace kx::host
