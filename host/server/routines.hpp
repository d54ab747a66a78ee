#pragma once

#include "base/log.hpp"
#include "host/server/session.hpp"
#include "network/msgdefine.hpp"
#include "network/msghandler.hpp"

#include <ranges>

/// The server's message routines.
namespace kx::host {

/// Adds all routines below.
void addRoutines(msghandler::CMsgHandler& handler);

void addLoginRoutines(msghandler::CMsgHandler& handler);
void addStoryRoutines(msghandler::CMsgHandler& handler);
void addSweepRoutines(msghandler::CMsgHandler& handler);
void addCopyRoutines(msghandler::CMsgHandler& handler);
void addTowerRoutines(msghandler::CMsgHandler& handler);
void addItemRoutines(msghandler::CMsgHandler& handler);
void addKongfuRoutines(msghandler::CMsgHandler& handler);
void addMeridianRoutines(msghandler::CMsgHandler& handler);
void addStudyTourRoutines(msghandler::CMsgHandler& handler);
void addEquipmentRoutines(msghandler::CMsgHandler& handler);
void addTradeRoutines(msghandler::CMsgHandler& handler);
void addIdleRoutines(msghandler::CMsgHandler& handler);
void addGiftRoutines(msghandler::CMsgHandler& handler);
void addSummonRoutines(msghandler::CMsgHandler& handler);

/// Converts a payload. If it is invalid, the connection is closed. The entries of a list may have any numbers, which
/// only determine their order.
template <class Payload>
std::optional<Payload> read(Session& client, const Value& msg) try {
  if constexpr (convert::IsList<Payload>) {
    const auto entries = fromValue<std::map<double, typename Payload::value_type>>(msg);
    const auto inOrder = std::views::values(entries);
    return Payload(inOrder.begin(), inOrder.end());
  } else {
    return fromValue<Payload>(msg);
  }
} catch (const Error& error) {
  log::warn("a client sent an invalid message: %s", error.what());
  client.close();
  return {};
}

template <class Payload>
msghandler::Routine routine(void (*run)(Session& client, const Payload& msg)) {
  return [run](Object& object, const Value& msg) -> Value {
    auto& client = static_cast<Session&>(object);
    if (const auto payload = read<Payload>(client, msg)) run(client, *payload);
    return true;
  };
}

/// A routine that runs an operation of the client's player and sends the outcome as `answer`. Some responses have a
/// single field, `onlyField`, and can't hold a refusal: it is sent as `OpResult`.
template <class Payload>
msghandler::Routine operation(std::string_view answer, Outcome (*run)(Player& player, const Payload& msg),
                              std::string_view onlyField = {}) {
  msgdefine::requireMessage(answer);
  return [=](Object& object, const Value& msg) -> Value {
    auto& client = static_cast<Session&>(object);
    const auto payload = read<Payload>(client, msg);
    if (!payload) return true;
    client.operate([&](Player& player) { return run(player, *payload); },
                   [&](const Outcome& outcome) {
                     const RecordRef response = outcome.toRecord();
                     if (onlyField.empty()) return client.send(answer, response);
                     if (!outcome.isOk()) return client.send("OpResult", response);
                     client.send(answer, record({{onlyField, response->get(onlyField)}}));
                   });
    return true;
  };
}

}  // namespace kx::host
