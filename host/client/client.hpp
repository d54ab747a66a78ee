#pragma once

#include "common_fun/price.hpp"
#include "fight/report.hpp"
#include "host/network/connection.hpp"
#include "host/network/main_loop.hpp"
#include "host/services.hpp"
#include "host/services/channel.hpp"
#include "network/msghandler.hpp"
#include "platform/network.hpp"

namespace kx::host {

/// A battle of the story, as the server answered it.
struct PlayedLevel {
  bool isWin;
  common_fun::PriceBlock price;
  fight::FightReport report;
};

/// A player at his client. It runs the layer in the thread that makes it, and each call lasts until the server has
/// answered; an error where it doesn't.
///
///   Client client(server.port(), channel, logger, write);
///   client.logIn("li");
///   if (const auto played = client.play(1)) ...
class Client : public Class<Client>, private platform::GameServer, private platform::LoginScreen {
 public:
  /// `write` gets what the screen shows.
  Client(std::uint16_t port, std::shared_ptr<ChannelService> channel, platform::Logger& logger, Write write,
         std::optional<std::uint64_t> seed = {});
  ~Client() override;

  /// Logs in through the distribution channel. A new player gets a character.
  void logIn(const std::string& openuid);
  /// Fights a story level. Nothing where the server refuses; the screen then shows why.
  std::optional<PlayedLevel> play(int levelId);
  /// The same for a copy, entered through an activity or in a trial hall.
  std::optional<PlayedLevel> playCopy(int copyId, int activity = 0);
  std::optional<PlayedLevel> playChamber(int chamberId);
  /// Asks for anything else. Gives the payload of the answer, or nothing where the server refuses.
  RecordRef ask(std::string_view name, const Value& msg, std::string_view answer);

 private:
  Services services(platform::Logger& logger);
  void connect();
  void receive(std::string_view frame);
  void send(std::string_view name, const Value& msg) override;
  RecordRef request(std::string_view name, const Value& msg, std::string_view answer);
  void onLoginOk() override;
  void createCharacter();
  std::optional<PlayedLevel> fight(const RecordRef& what);

  const std::uint16_t mPort;
  HostServices mHost;
  Screen mScreen;
  Channel mChannel;
  Layer mLayer;
  MainLoop mLoop;
  std::shared_ptr<Connection> mConnection;
  msghandler::CMsgHandler mHandler;
  std::string mAwaited;  // the name of the answer that a request waits for; `OpResult` may come in its place
  RecordRef mAnswer;
};

}  // namespace kx::host
