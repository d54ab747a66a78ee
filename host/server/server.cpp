#include "host/server/server.hpp"

#include "base/algo.hpp"
#include "base/log.hpp"
#include "base/tick_mgr.hpp"
#include "host/network/connection.hpp"
#include "host/server/routines.hpp"
#include "host/server/session.hpp"
#include "network/messagedef.hpp"
#include "network/msgdefine.hpp"

#include <sys/resource.h>

#include <deque>

namespace kx::host {

using boost::asio::ip::tcp;
using boost::system::error_code;
using std::chrono::steady_clock;
using namespace std::chrono_literals;

/// What a client may do until it has logged in. Ours need less.
namespace stranger {
constexpr int kFrames = 10;
constexpr std::size_t kMessageSize = 4 << 10;  // also of one that comes in pieces
constexpr auto kTime = 10s;
constexpr std::size_t kPlaces = 256;  // on the whole server
}  // namespace stranger

struct Stranger {
  std::weak_ptr<Session> client;
  steady_clock::time_point arrival;
};

/// A script thread's clients.
struct Service {
  msghandler::CMsgHandler handler{{}, true};  // their routines
  std::deque<Stranger> strangers;             // those who haven't logged in, in the order of their arrival
  std::size_t places = 0;                     // for strangers
};

/// A crowd of strangers leaves the players their places: the first who came makes room for the next.
static void letStrangersGo() {
  auto& [handler, strangers, places] = state<Service>();
  std::erase_if(strangers, [](const Stranger& it) {
    const auto client = it.client.lock();
    return client == nullptr || client->login;
  });
  const auto longAgo = steady_clock::now() - stranger::kTime;
  while (strangers.size() > places || (!strangers.empty() && strangers.front().arrival < longAgo)) {
    if (const auto client = strangers.front().client.lock()) client->close();
    strangers.pop_front();
  }
}

static bool letStrangersGoEachSecond() {
  letStrangersGo();
  return true;
}

void addRoutines(msghandler::CMsgHandler& handler) {
  addLoginRoutines(handler);
  addStoryRoutines(handler);
  addSweepRoutines(handler);
  addCopyRoutines(handler);
  addTowerRoutines(handler);
  addItemRoutines(handler);
  addKongfuRoutines(handler);
  addMeridianRoutines(handler);
  addStudyTourRoutines(handler);
  addEquipmentRoutines(handler);
  addTradeRoutines(handler);
  addIdleRoutines(handler);
  addGiftRoutines(handler);
  addSummonRoutines(handler);
}

static void setUp(std::size_t places) {
  auto& service = state<Service>();
  service.places = places;
  addRoutines(service.handler);
  tick_mgr::register_({}, 1000, &letStrangersGoEachSecond);
}

/// On each thread. They have a quarter of the files that the process may open.
static std::size_t placesForStrangers(std::size_t threads) {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  return std::max<std::size_t>(std::min<rlim_t>(stranger::kPlaces, files.rlim_cur / 4) / threads, 1);
}

Server::Server(const ChannelService& channel, platform::Logger& logger, const Settings& settings)
    : mChannel(channel),
      mThreads(settings.threads, {.bring = [&](Services& services) {
                                    services.logger = &logger;
                                    services.names = &mStore;
                                  },
                                  .setUp = [places = placesForStrangers(settings.threads)] { setUp(places); },
                                  .seed = settings.seed}),
      mAcceptor(mThreads[0].io(), tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)),
      mPause(mThreads[0].io()) {
  mThreads[0].post([this] { accept(); });
}

Server::~Server() { mThreads.stop(); }

static bool isOurs(const Value& envelope) {
  return messagedef::checkMsg(envelope) && msgdefine::templates().contains(*envelope.record()->get("id").text());
}

/// A frame of a client. What no client of ours would send ends the connection.
static void receive(const std::shared_ptr<Session>& client, std::string_view frame) {
  const bool isStranger = !client->login;
  if (isStranger && ++client->frames > stranger::kFrames) return client->close();
  state<algo::Messages>().maxSize = isStranger ? stranger::kMessageSize : 64 << 10;
  const Value handled = algo::unpackMessage(client, frame, [&](const Value& envelope) -> Value {
    if (!isOurs(envelope)) return {};
    const Record& message = *envelope.record();
    client->handle([&] {
      return state<Service>().handler.processMessage(*client, message.get("id"), message.get("msg")).isTrue();
    });
    return true;
  });
  if (handled.isAbsent()) client->close();
}

void Server::accept() {
  ScriptThread& thread = mThreads[mNext++ % mThreads.size()];
  mAcceptor.async_accept(thread.io(), [this, &thread](error_code fault, tcp::socket socket) {
    if (fault) {  // too many connections, as a rule
      log::warn("no client can connect: %s", fault.message());
    } else {
      thread.post([this, connection = std::make_shared<Connection>(std::move(socket))] {
        const auto client = std::make_shared<Session>(connection, mStore, mChannel);
        connection->onFrame = [client](std::string_view frame) { receive(client, frame); };
        connection->start();
        state<Service>().strangers.push_back({client, steady_clock::now()});
        letStrangersGo();
      });
    }
    // In a crowd, each stranger keeps his place long enough to log in. The threads take turns, so this one tells of
    // all.
    const bool isCrowded = state<Service>().strangers.size() >= state<Service>().places;
    mPause.expires_after(fault ? 100ms : isCrowded ? 1ms : 0ms);
    mPause.async_wait([this](error_code) { accept(); });
  });
}

}  // namespace kx::host
