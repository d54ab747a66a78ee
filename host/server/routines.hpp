#pragma once

#include "base/log.hpp"
#include "host/server/session.hpp"
#include "network/msghandler.hpp"

/// What the server does on each message.
namespace kx::host {

void addLoginRoutines(msghandler::CMsgHandler& handler);
void addStoryRoutines(msghandler::CMsgHandler& handler);
void addItemRoutines(msghandler::CMsgHandler& handler);

/// The payload as what a message of this name holds. A client that sends something else has to leave.
template <class Payload>
std::optional<Payload> read(Session& client, const Value& msg) try {
  return fromValue<Payload>(msg);
} catch (const Error& error) {
  log::warn("a client sent a wrong message: %s", error.what());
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

}  // namespace kx::host
