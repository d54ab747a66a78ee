#pragma once

#include "base/loop.hpp"
#include "consts/eopr.hpp"
#include "host/server/store.hpp"
#include "host/services/channel.hpp"

namespace kx::host {

class Connection;

/// A client of the server: its connection, login and character.
class Session : public Class<Session> {
 public:
  Session(const std::shared_ptr<Connection>& connection, Store& players, const ChannelService& channelService)
      : store(players), channel(channelService), mConnection(connection) {}

  /// Handles a message. What `work` sends is buffered until it returns. If it returns false, the buffer is discarded
  /// and the client receives only the result `Failed`.
  void handle(const std::function<bool()>& work);

  void send(std::string_view name, const Value& msg = {});
  /// Sends a response that consists of a result, with the values for the placeholders in its text.
  void answer(std::string_view name, const eopr::Result& result, const std::vector<Value>& info = {});
  void close();

  /// Takes over the character from earlier logins of the account.
  void take(std::shared_ptr<Character> character);
  /// Runs `work` as a transaction on the character. Without a character, the client receives `LoginFail`; if a later
  /// login has taken over the character, the connection is closed.
  void play(const std::function<void(Player&)>& work);
  /// Runs an operation as a transaction on the character; a refusal changes nothing either. Sends the changes to the
  /// client, then calls `sendOutcome`.
  void operate(const std::function<Outcome(Player&)>& work, const std::function<void(const Outcome&)>& sendOutcome);
  /// Brings the character up to date and sends the changes. False if the client no longer plays a character.
  bool passTime();
  /// Sends the player's changes to the client.
  void sync(Player& player);
  /// Sends the open acupoints, and the one that is being opened.
  void sendMeridians(const Player& player);
  /// Sends what is left in the shops today.
  void sendStock(const Player& player);
  /// Leaves the game. The client keeps its login, so that a later one of the account still closes the connection.
  void leave() {
    mCharacter.reset();
    if (login) login->hasLeft = true;
  }

  /// A callback for `Store`, which closes the connection if it still has the replaced login.
  Store::OnReplaced onReplaced();

  Store& store;
  const ChannelService& channel;
  std::optional<Store::Login> login;
  int frames = 0;  // received before the login

 private:
  void withPlayer(const std::function<void(Player&)>& work);

  std::weak_ptr<Connection> mConnection;  // it owns the session
  std::shared_ptr<Character> mCharacter;
  std::optional<std::vector<std::string>> mAnswers;  // the buffered frames, while a message is handled
};

}  // namespace kx::host
