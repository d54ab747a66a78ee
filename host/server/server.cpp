#include "host/server/server.hpp"

#include "base/algo.hpp"
#include "base/log.hpp"
#include "base/tick_mgr.hpp"
#include "host/network/connection.hpp"
#include "host/network/messages.hpp"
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

/// The maximum size of a decompressed message. It is small because each byte can become a record.
constexpr std::size_t kMaxMessageSize = 8 << 10;

/// Limits for a stranger: a client that hasn't logged in. Ours need less.
namespace stranger {
constexpr int kMaxFrames = 10;
constexpr std::size_t kMaxMessageSize = 4 << 10;
constexpr auto kLoginTimeout = 10s;
constexpr std::size_t kMaxCount = 256;  // on the whole server
}  // namespace stranger

struct Stranger {
  std::weak_ptr<Session> client;
  steady_clock::time_point arrival;
};

/// The clients of a script thread.
struct Service {
  msghandler::CMsgHandler handler{{}, true};
  std::deque<Stranger> strangers;  // in the order of their arrival
  std::size_t maxStrangers = 0;
  std::vector<std::weak_ptr<Connection>> connections;
  std::set<std::string> unsupported;            // messages without a routine that have been logged
  std::optional<steady_clock::time_point> end;  // the deadline, once the thread is stopping
};

/// Disconnects strangers after the login timeout, and the oldest ones if there are too many. So they can't take the
/// connections that players need.
static void dropStrangers() {
  auto& service = state<Service>();
  auto& strangers = service.strangers;
  std::erase_if(strangers, [](const Stranger& it) {
    const auto client = it.client.lock();
    return client == nullptr || client->login;
  });
  const auto latest = steady_clock::now() - stranger::kLoginTimeout;
  while (strangers.size() > service.maxStrangers || (!strangers.empty() && strangers.front().arrival < latest)) {
    if (const auto client = strangers.front().client.lock()) client->close();
    strangers.pop_front();
  }
}

static void removeClosedConnections() {
  std::erase_if(state<Service>().connections, [](const auto& connection) { return connection.expired(); });
}

static bool tidy() {
  dropStrangers();
  removeClosedConnections();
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

/// Checks that `OpResult` and the code have the same results. Otherwise a misspelt name would fail only when a player
/// gets that result.
static void checkResults() {
  std::set<std::string_view> names;
  for (const eopr::Result& result : eopr::kAll) names.insert(result.name);
  for (const eopr::Result& result : results::kAll) names.insert(result.name);
  for (const settings::OpResultRow& row : settings::OpResult)
    if (names.erase(row.id) == 0)
      throw Error(fmt::format("OpResult {}: neither eopr::kAll nor results::kAll lists \"{}\"", row.code, row.id));
  if (!names.empty()) throw Error(fmt::format("OpResult has no row \"{}\"", *names.begin()));
}

static void setUp(std::size_t maxStrangers) {
  checkResults();
  auto& service = state<Service>();
  service.maxStrangers = maxStrangers;
  addRoutines(service.handler);
  tick_mgr::register_({}, 1000, &tidy);
}

/// Allows clients a second to read the responses to completed requests. Further requests are dropped.
static bool tearDown() {
  auto& service = state<Service>();
  if (!service.end) {
    service.end = steady_clock::now() + 1s;
    tick_mgr::unregisterAll();
    for (const auto& connection : service.connections)
      if (const auto open = connection.lock()) open->finish();
  }
  removeClosedConnections();
  return !service.connections.empty() && steady_clock::now() < *service.end;
}

/// Strangers can use at most a quarter of the process's file descriptors.
static std::size_t strangersPerThread(std::size_t threads) {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  return std::max<std::size_t>(std::min<rlim_t>(stranger::kMaxCount, files.rlim_cur / 4) / threads, 1);
}

Server::Server(const ChannelService& channel, platform::Logger& logger, const Settings& settings)
    : mChannel(channel),
      mThreads(settings.threads, {.changeServices = [&](Services& services) {
                                    services.logger = &logger;
                                    services.names = &mStore;
                                    if (settings.clock != nullptr) services.clock = settings.clock;
                                  },
                                  .setUp = [limit = strangersPerThread(settings.threads)] { setUp(limit); },
                                  .seed = settings.seed,
                                  .tearDown = &tearDown}),
      mAcceptor(mThreads[0].io(), tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)),
      mPause(mThreads[0].io()) {
  mAcceptor.non_blocking(true);
  mThreads[0].post([this] { accept(); });
}

Server::~Server() { mThreads.stop(); }

static bool isValid(const Value& envelope) {
  return messagedef::checkMsg(envelope) && msgdefine::templates().contains(*envelope.record()->get("id").text());
}

/// Requests without a routine get a response too, because the client waits for one. They are common, so each is logged
/// only once.
static bool handle(Session& client, const Value& name, const Value& msg) {
  auto& service = state<Service>();
  if (service.handler.getRoutine(name) == nullptr) {
    if (!name.text()->starts_with("SC_")) client.answer("OpResult", results::NotServed);
    if (!service.unsupported.insert(*name.text()).second) return true;
  }
  return handleMessage(service.handler, client, name, msg);
}

/// Handles a frame. The connection is closed if it is invalid.
static void receive(const std::shared_ptr<Session>& client, std::string_view frame) {
  const bool isStranger = !client->login;
  if (isStranger && ++client->frames > stranger::kMaxFrames) return client->close();
  state<algo::Messages>().maxSize = isStranger ? stranger::kMaxMessageSize : kMaxMessageSize;
  const Value handled = algo::unpackMessage(client, frame, [&](const Value& envelope) -> Value {
    if (!isValid(envelope)) return {};
    const Record& message = *envelope.record();
    client->handle([&] { return handle(*client, message.get("id"), message.get("msg")); });
    return true;
  });
  if (handled.isAbsent()) client->close();
}

/// Accepts one pending connection.
error_code Server::acceptOne() {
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
    dropStrangers();
  });
  return {};
}

void Server::accept() {
  if (state<Service>().end) return;
  mAcceptor.async_wait(tcp::acceptor::wait_read, [this](error_code) {
    // New strangers displace the oldest ones, who need enough time to log in. So under load, at most an eighth of them
    // are replaced at once, and one per millisecond. The threads accept in turn, so this thread's count represents all.
    const std::size_t limit = state<Service>().maxStrangers;
    const std::size_t max = std::max<std::size_t>(limit * mThreads.size() / 8, 1);
    std::size_t count = 0;
    error_code fault;
    while (count < max && !(fault = acceptOne())) ++count;
    const bool isFull = fault && fault != boost::asio::error::would_block;
    const bool isCrowded = state<Service>().strangers.size() >= limit;
    if (isFull) log::warn("no client can connect: %s", fault.message());  // usually too many open connections
    if (!isFull && !isCrowded) return accept();
    mPause.expires_after(std::chrono::milliseconds(isFull ? 100 : count));
    mPause.async_wait([this](error_code) { accept(); });
  });
}

}  // namespace kx::host
