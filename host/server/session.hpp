#pragma once

#include "base/loop.hpp"
#include "consts/eopr.hpp"
#include "host/server/store.hpp"
#include "host/services/channel.hpp"

namespace kx::host {

class Connection;

/// A client of the server: his connection, the login that was made on it, and the character that he plays.
class Session : public Class<Session> {
 public:
  Session(const std::shared_ptr<Connection>& connection, Store& players, const ChannelService& channelService)
      : store(players), channel(channelService), mConnection(connection) {}

  /// Does what a message asks for. All that it sends leaves together at the end. Where it fails, nothing of that does:
  /// the client learns of the failure alone, and waits no longer.
  void handle(const std::function<bool()>& work);

  void send(std::string_view name, const Value& msg = {});
  /// An answer that tells a result, with the values that fill its text.
  void answer(std::string_view name, const eopr::Result& result, const std::vector<Value>& info = {});
  void close();

  /// From now on this client plays the character, and no earlier login of the account.
  void take(std::shared_ptr<Character> character);
  /// Works with the character: an error leaves him as he was. A client that plays none is told so; one whose character
  /// is played by a later login has to leave.
  void play(const std::function<void(Player&)>& work);
  /// The same for an operation that can be refused, which changes nothing either. The client is told what has changed,
  /// and then what came of it.
  void operate(const std::function<Outcome(Player&)>& work, const std::function<void(const Outcome&)>& tellOutcome);
  /// Tells the client what time has brought its player, and what it has taken. False when he plays none any more.
  bool passTime();
  /// Tells the client what has changed of its player.
  void sync(Player& player);
  void leave() { mCharacter.reset(); }

  /// Closes the connection if it still has that login.
  Store::Farewell farewell();

  Store& store;
  const ChannelService& channel;
  std::optional<Store::Login> login;
  int frames = 0;  // received before the login

 private:
  void withPlayer(const std::function<void(Player&)>& work);

  std::weak_ptr<Connection> mConnection;  // which owns this
  std::shared_ptr<Character> mCharacter;
  std::optional<std::vector<std::string>> mAnswers;  // frames, while a message is handled
};

}  // namespace kx::host
