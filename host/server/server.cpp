#include "host/server/server.hpp"

#include "base/algo.hpp"
#include "base/log.hpp"
#include "base/tick_mgr.hpp"
#include "host/network/connection.hpp"
#include "host/player/results.hpp"
#include "host/server/routines.hpp"
#include "host/server/session.hpp"
#include "network/messagedef.hpp"
#include "network/msgdefine.hpp"
#include "settings/Host/OpResult.hpp"

#include <fmt/core.h>

#include <sys/resource.h>

#include <deque>
#include <set>

namespace kx::host {

using boost::asio::ip::tcp;
using boost::system::error_code;
using std::chrono::steady_clock;
using namespace std::chrono_literals;

/// Also of a message that comes in pieces. Each byte can be a record.
constexpr std::size_t kMessageSize = 8 << 10;

/// What a client may do until it has logged in. Ours need less.
namespace stranger {
constexpr int kFrames = 10;
constexpr std::size_t kMessageSize = 4 << 10;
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
  std::vector<std::weak_ptr<Connection>> connections;
  std::set<std::string> unserved;  // messages of which the log has told
  std::optional<steady_clock::time_point> end;  // of the thread, once it is told to
};

/// A crowd of strangers leaves the players their places: the first who came makes room for the next.
static void letStrangersGo() {
  auto& service = state<Service>();
  auto& strangers = service.strangers;
  std::erase_if(strangers, [](const Stranger& it) {
    const auto client = it.client.lock();
    return client == nullptr || client->login;
  });
  const auto longAgo = steady_clock::now() - stranger::kTime;
  while (strangers.size() > service.places || (!strangers.empty() && strangers.front().arrival < longAgo)) {
    if (const auto client = strangers.front().client.lock()) client->close();
    strangers.pop_front();
  }
}

static void forgetClosedConnections() {
  std::erase_if(state<Service>().connections, [](const auto& connection) { return connection.expired(); });
}

static bool tidy() {
  letStrangersGo();
  forgetClosedConnections();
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
  handler.requireDefinitions(msgdefine::templates());
}

/// The table and this server know the same results, or a misspelt one would show only when a player gets it.
static void checkResults() {
  std::set<std::string_view> answered;
  for (const eopr::Result& result : eopr::kAll) answered.insert(result.name);
  for (const eopr::Result& result : results::kAll) answered.insert(result.name);
  for (const settings::OpResultRow& row : settings::OpResult)
    if (answered.erase(row.id) == 0) throw Error(fmt::format("OpResult {}: nothing answers \"{}\"", row.code, row.id));
  if (!answered.empty()) throw Error(fmt::format("OpResult has no row \"{}\"", *answered.begin()));
}

static void setUp(std::size_t places) {
  checkResults();
  auto& service = state<Service>();
  service.places = places;
  addRoutines(service.handler);
  tick_mgr::register_({}, 1000, &tidy);
}

/// The clients get the answers to what was carried out, if they take them soon. What else they want is dropped.
static bool tearDown() {
  auto& service = state<Service>();
  if (!service.end) {
    service.end = steady_clock::now() + 1s;
    tick_mgr::unregisterAll();
    for (const auto& connection : service.connections)
      if (const auto open = connection.lock()) open->finish();
  }
  forgetClosedConnections();
  return !service.connections.empty() && steady_clock::now() < *service.end;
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
                                    if (settings.clock != nullptr) services.clock = settings.clock;
                                  },
                                  .setUp = [places = placesForStrangers(settings.threads)] { setUp(places); },
                                  .seed = settings.seed,
                                  .tearDown = &tearDown}),
      mAcceptor(mThreads[0].io(), tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)),
      mPause(mThreads[0].io()) {
  mAcceptor.non_blocking(true);
  mThreads[0].post([this] { accept(); });
}

Server::~Server() { mThreads.stop(); }

static bool isOurs(const Value& envelope) {
  return messagedef::checkMsg(envelope) && msgdefine::templates().contains(*envelope.record()->get("id").text());
}

/// A client waits for the answer to what it has asked. Players ask for what nobody serves every day, so the log tells
/// once of each such message.
static bool handle(Session& client, const Value& name, const Value& msg) {
  auto& service = state<Service>();
  if (service.handler.getRoutine(name) == nullptr) {
    if (!name.text()->starts_with("SC_")) client.answer("OpResult", results::NotServed);
    if (!service.unserved.insert(*name.text()).second) return true;
  }
  return service.handler.processMessage(client, name, msg).isTrue();
}

/// A frame of a client. What no client of ours would send ends the connection.
static void receive(const std::shared_ptr<Session>& client, std::string_view frame) {
  const bool isStranger = !client->login;
  if (isStranger && ++client->frames > stranger::kFrames) return client->close();
  state<algo::Messages>().maxSize = isStranger ? stranger::kMessageSize : kMessageSize;
  const Value handled = algo::unpackMessage(client, frame, [&](const Value& envelope) -> Value {
    if (!isOurs(envelope)) return {};
    const Record& message = *envelope.record();
    client->handle([&] { return handle(*client, message.get("id"), message.get("msg")); });
    return true;
  });
  if (handled.isAbsent()) client->close();
}

/// Takes in the next client who waits.
error_code Server::letIn() {
  ScriptThread& thread = mThreads[mNext % mThreads.size()];
  error_code fault;
  tcp::socket socket = mAcceptor.accept(thread.io(), fault);
  if (fault) return fault;
  ++mNext;
  thread.post([this, connection = std::make_shared<Connection>(std::move(socket))] {
    auto& service = state<Service>();
    if (service.end) return;
    const auto client = std::make_shared<Session>(connection, mStore, mChannel);
    connection->onFrame = [client](std::string_view frame) { receive(client, frame); };
    connection->start();
    service.connections.push_back(connection);
    service.strangers.push_back({client, steady_clock::now()});
    letStrangersGo();
  });
  return {};
}

void Server::accept() {
  if (state<Service>().end) return;
  mAcceptor.async_wait(tcp::acceptor::wait_read, [this](error_code) {
    // In a crowd, each stranger keeps his place long enough to log in: at most an eighth of them make room at once, and
    // one in a millisecond. The threads take turns, so this one tells of all.
    const std::size_t places = state<Service>().places;
    const std::size_t most = std::max<std::size_t>(places * mThreads.size() / 8, 1);
    std::size_t count = 0;
    error_code fault;
    while (count < most && !(fault = letIn())) ++count;
    const bool isFull = fault && fault != boost::asio::error::would_block;
    const bool isCrowded = state<Service>().strangers.size() >= places;
    if (isFull) log::warn("no client can connect: %s", fault.message());  // too many connections, as a rule
    if (!isFull && !isCrowded) return accept();
    mPause.expires_after(std::chrono::milliseconds(isFull ? 100 : count));
    mPause.async_wait([this](error_code) { accept(); });
  });
}

}  // namespace kx::host
