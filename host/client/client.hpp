#pragma once

#include "common_fun/price.hpp"
#include "fight/report.hpp"
#include "host/network/connection.hpp"
#include "host/network/main_loop.hpp"
#include "host/services.hpp"
#include "host/services/channel.hpp"
#include "network/msghandler.hpp"
#include "platform/network.hpp"

#include <deque>

namespace kx::host {

/// The server's response to a battle.
struct PlayedLevel {
  bool isWin;
  common_fun::PriceBlock price;
  fight::FightReport report;
};

/// A player's client. It has its own layer, in the thread that constructs it. Calls block until the server has
/// responded, and throw if it doesn't. Who logs out at the channel leaves the game at the next call. What the server
/// sends of the player is kept in `data_mgr`: the store "shop_infor", for example, has the last message of each shop, by
/// `ShopType`.
///
///   Client client(server.port(), channel, logger, write);
///   client.logIn("li");
///   if (const auto played = client.play(1)) ...
class Client : public Class<Client>, private platform::GameServer, private platform::LoginScreen {
 public:
  /// `write` receives the screen's output.
  Client(std::uint16_t port, std::shared_ptr<ChannelService> channel, platform::Logger& logger, Write write,
         std::optional<std::uint64_t> seed = {});
  ~Client() override;

  /// Logs in through the distribution channel. A new player gets a character.
  void logIn(const std::string& openuid);
  /// Fights a story level. Nothing if the server refuses, in which case the screen shows the reason.
  std::optional<PlayedLevel> play(int levelId);
  /// Fights a copy, of an activity or in a trial hall.
  std::optional<PlayedLevel> playCopy(int copyId, int activity = 0);
  std::optional<PlayedLevel> playChamber(int chamberId);
  /// Sends any other request and returns the payload of the response; null if the server refuses. A payload that is a
  /// single value, such as the server's time, becomes a list of one.
  RecordRef ask(std::string_view name, const Value& msg, std::string_view answer);

 private:
  /// A request to which the server hasn't responded yet.
  struct Request {
    std::string answer;  // the name of the response; `OpResult` may arrive instead
    bool isAwaited;
    RecordRef response{};
  };

  Services services(platform::Logger& logger);
  void connect();
  void receive(std::string_view frame);
  bool respond(const Value& name, const Value& msg);
  void transmit(std::string_view name, const Value& msg);
  void send(std::string_view name, const Value& msg) override;
  RecordRef request(std::string_view name, const Value& msg, std::string_view answer);
  bool isGranted(const Record& answer);
  void onLoginOk() override;
  void createCharacter();
  std::optional<PlayedLevel> fight(const RecordRef& what);

  const std::uint16_t mPort;
  HostServices mHost;
  Screen mScreen;
  Channel mChannel;
  OneLayout mLayouts;
  Layer mLayer;
  MainLoop mLoop;
  std::shared_ptr<Connection> mConnection;
  msghandler::CMsgHandler mHandler;
  std::deque<std::shared_ptr<Request>> mRequests;  // the server responds to them in this order
};

}  // namespace kx::host
