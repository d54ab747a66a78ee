/*
 * Connects a client with the character he plays. Requests reach the character through `play` or
 * `operate`, and a timer calls `passTime` every second; both paths lock the character and compare
 * login numbers first, so a session that a later login has displaced can't touch him. Changes to
 * the player collect as news, which `sync` turns into messages. Frames go out through `send`,
 * which buffers them while `handle` runs.
 */
#include "host/server/session.hpp"

#include "base/algo.hpp"
#include "base/tick_mgr.hpp"
#include "host/network/connection.hpp"
#include "host/player/results.hpp"
#include "host/server/idle.hpp"
#include "host/server/trade.hpp"

#include <boost/asio/post.hpp>

namespace kx::host {

void Session::handle(const std::function<bool()>& work) {
  mAnswers.emplace();
  const bool isDone = work();
  // Taking the buffer also ends the buffering. This must happen before `Failed` is answered, or
  // that answer would land in the buffer and not be sent.
  const std::vector<std::string> answers = *std::exchange(mAnswers, {});
  if (!isDone) return answer("OpResult", results::Failed);
  if (const auto connection = mConnection.lock()) connection->send(answers);
}

void Session::send(std::string_view name, const Value& msg) {
  const auto connection = mConnection.lock();
  if (connection == nullptr) return;
  std::vector<std::string> packed;
  // While a message is handled, the frames go to `mAnswers`, `packed` stays empty and the call at
  // the end passes on no frames.
  algo::packMessage(record({{"id", name}, {"msg", msg}}), [&](std::string_view frame) {
    (mAnswers ? *mAnswers : packed).emplace_back(frame);
    return Value();
  });
  connection->send(packed);
}

void Session::close() {
  if (const auto connection = mConnection.lock()) connection->close();
}

Store::OnReplaced Session::onReplaced() {
  const auto connection = mConnection.lock();
  if (connection == nullptr) return {};
  const std::weak_ptr client = std::static_pointer_cast<Session>(shared_from_this());
  // The store calls this on the thread of the later login, with its own mutex locked. So it only
  // posts the work to the connection's thread, and holds the session weakly in order not to keep
  // it alive.
  return [thread = connection->executor(), client](std::uint64_t number) {
    boost::asio::post(thread, [client, number] {
      const auto found = client.lock();
      // If this client has meanwhile got a new login, say 7 instead of 5, the call for 5 must not
      // close it.
      if (found != nullptr && found->login && found->login->number == number) found->close();
    });
  };
}

void Session::answer(std::string_view name, const eopr::Result& result, const std::vector<Value>& info) {
  const RecordRef msg = record({{"result", result.toValue()}});
  if (!info.empty()) msg->set("info", toValue(info));
  send(name, msg);
}

static bool passTimeOf(const std::shared_ptr<Session>& client) { return client->passTime(); }

// Needs `login` to be set, and the thread must not hold a character yet, because locking a second
// one throws.
void Session::take(std::shared_ptr<Character> character) {
  const std::lock_guard lock(character->mutex);
  // Logins can arrive here out of order. If 9 has already taken the character, 7 leaves the number
  // at 9, and its next request closes its connection.
  character->login = std::max(character->login, login->number);
  mCharacter = std::move(character);
  tick_mgr::register_({}, 1000, std::static_pointer_cast<Session>(shared_from_this()), &passTimeOf);
}

bool Session::passTime() {
  if (mCharacter == nullptr || mConnection.expired()) return false;
  const std::lock_guard lock(mCharacter->mutex);
  if (mCharacter->login != login->number) return false;
  mCharacter->player.passTime();
  MetEvents events = meetEvents(mCharacter->player);
  // Follows both steps above, so that any news from them goes out together, before the message
  // about the events.
  sync(mCharacter->player);
  if (events.count == 1) {
    events.last.price = events;
    send("SC_SceneEventInfo", toValue(events.last));
  } else if (events.count > 1) {
    send("SC_SceneEventInfoLeave", toValue<SceneEvents>(events));
  }
  return true;
}

void Session::withPlayer(const std::function<void(Player&)>& work) {
  if (mCharacter == nullptr) return answer("OpResult", results::LoginFail);
  const std::lock_guard lock(mCharacter->mutex);
  if (mCharacter->login != login->number) return close();
  // Time passes outside the transaction that `work` may start, so this progress remains even if an
  // operation is refused.
  mCharacter->player.passTime();
  work(mCharacter->player);
}

void Session::play(const std::function<void(Player&)>& work) {
  withPlayer([&](Player& player) { player.change(work); });
}

void Session::operate(const std::function<Outcome(Player&)>& work,
                      const std::function<void(const Outcome&)>& sendOutcome) {
  const auto respond = [&](Player& player, const Outcome& outcome) {
    sync(player);
    sendOutcome(outcome);
  };
  withPlayer([&](Player& player) {
    // A success is sent from inside the transaction, with the changed player. A refusal is sent
    // after `attempt` has returned, so the client gets the news of the time that passed but
    // nothing of the refused changes.
    const Outcome outcome = player.attempt([&](Player& changed) {
      const Outcome done = work(changed);
      if (done.isOk()) respond(changed, done);
      return done;
    });
    if (!outcome.isOk()) respond(player, outcome);
  });
}

void Session::sync(Player& player) {
  const News news = player.takeNews();
  if (!news.info.empty()) send("SC_SyncPlayerInfo", toValue(news.info));
  if (!news.items.empty()) send("SC_SyncItemInfo", player.itemInfo(news.items));
  // The new state is sent before the sign that an acupoint has opened.
  if (news.isMeridianNew) sendMeridians(player);
  if (news.isAcupointOpen) send("SC_AcuEndSign");
  if (news.isStockNew) sendStock(player);
  for (const auto& [titleId, titleLv] : news.titles)
    send("SC_TitleGetTipsRet", record({{"result", eopr::Ok.toValue()}, {"titleId", titleId}, {"titleLv", titleLv}}));
}

void Session::sendMeridians(const Player& player) {
  send("SC_UpdateAcupointInfo", player.acupointInfo());
  send("SC_SyncMeridian", toValue(player.data().meridianInfo));
}

void Session::sendStock(const Player& player) {
  for (const auto& [shop, items] : stockFor(player)) send(stockMessageOf(shop), record({{"items", items}}));
}

}  // namespace kx::host
