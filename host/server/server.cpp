#include "host/server/server.hpp"

#include "base/algo.hpp"
#include "base/log.hpp"
#include "host/connection.hpp"
#include "host/server/routines.hpp"
#include "host/server/session.hpp"
#include "network/messagedef.hpp"

namespace kx::host {

using boost::asio::ip::tcp;
using boost::system::error_code;

/// The routines of a script thread's clients.
struct Service {
  msghandler::CMsgHandler handler{{}, true};
};

static void setUp() {
  state<algo::Messages>().maxSize = 64 << 10;  // clients have little to say
  addLoginRoutines(state<Service>().handler);
  addStoryRoutines(state<Service>().handler);
  addItemRoutines(state<Service>().handler);
  addKongfuRoutines(state<Service>().handler);
  addMeridianRoutines(state<Service>().handler);
  addStudyTourRoutines(state<Service>().handler);
  addEquipmentRoutines(state<Service>().handler);
  addTradeRoutines(state<Service>().handler);
}

Server::Server(const ChannelService& channel, platform::Logger& logger, const Settings& settings)
    : mChannel(channel),
      mThreads(settings.threads, {.bring = [&](Services& services) {
                                    services.logger = &logger;
                                    services.names = &mStore;
                                  },
                                  .setUp = &setUp,
                                  .seed = settings.seed}),
      mAcceptor(mThreads[0].io(), tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)),
      mPause(mThreads[0].io()) {
  mThreads[0].post([this] { accept(); });
}

Server::~Server() { mThreads.stop(); }

/// A frame of a client. What no client of ours would send ends the connection.
static void receive(const std::shared_ptr<Session>& client, std::string_view frame) {
  const Value handled = algo::unpackMessage(client, frame, [&](const Value& envelope) -> Value {
    if (!messagedef::checkMsg(envelope)) return {};
    const Record& message = *envelope.record();
    state<Service>().handler.processMessage(*client, message.get("id"), message.get("msg"));
    return true;
  });
  if (handled.isAbsent()) client->close();
}

void Server::accept() {
  ScriptThread& thread = mThreads[mNext++ % mThreads.size()];
  mAcceptor.async_accept(thread.io(), [this, &thread](error_code fault, tcp::socket socket) {
    if (fault) {  // too many connections, as a rule
      log::warn("no client can connect: %s", fault.message());
      mPause.expires_after(std::chrono::milliseconds(100));
      return mPause.async_wait([this](error_code) { accept(); });
    }
    thread.post([this, connection = std::make_shared<Connection>(std::move(socket))] {
      const auto client = std::make_shared<Session>(connection, mStore, mChannel);
      connection->onFrame = [client](std::string_view frame) { receive(client, frame); };
      connection->start();
    });
    accept();
  });
}

}  // namespace kx::host
