#include "host/client/client.hpp"
#include "host/server/server.hpp"
#include "network/httpclient.hpp"
#include "ratio.hpp"
#include "tests/support/stranger.hpp"

#include <boost/asio/write.hpp>

#include <fcntl.h>
#include <sys/socket.h>

#include <array>
#include <atomic>
#include <deque>

/// The server's response times under load: slow web services, many logins, and clients that don't log in.
namespace kx::bench {

namespace {

using namespace std::chrono_literals;
using boost::asio::ip::tcp;
using test::frame, test::message;
using Clock = std::chrono::steady_clock;

std::string login(const std::string& name, const std::string& password) {
  return message("CS_ReConnect", record({{"userName", name}, {"password", password}}));
}

/// A decompression bomb: a small frame that unpacks to as many records as possible.
std::string bomb() {
  const std::string records = "\x01\xf5\xeb" + std::string("\xf8\xff", 2) + std::string(65'000, '\xa0');
  return frame(record({{"@split@", host::makeCompressor()->compress(records)}, {"finish", true}, {"isend", true}}));
}

/// Clients that misbehave instead of logging in, and reconnect as soon as they are disconnected.
class Strangers {
 public:
  Strangers(std::uint16_t port, int size) : mPort(port) {
    constexpr int kThreads = 4;
    for (int thread = 0; thread < kThreads; ++thread)
      mThreads.emplace_back([this, size](const std::stop_token& isOver) { run(isOver, size / kThreads); });
  }
  std::int64_t arrivals() const { return mArrivals; }

 private:
  void run(const std::stop_token& isOver, int size) {
    const std::array<std::string, 6> habits = {
        "",  // says nothing
        message("Nonsense"),
        message("CS_GetServerTime"),  // never reads
        login("0", "0123456789abcdef0123456789abcdef"),
        message("CheckName", std::string(900, 'x')),
        bomb(),
    };
    std::vector<int> strangers(static_cast<std::size_t>(size), -1);
    while (!isOver.stop_requested())
      for (std::size_t at = 0; at < strangers.size(); ++at) {
        int& stranger = strangers[at];
        if (stranger == -1 && !connect(stranger)) continue;
        if (!speak(stranger, habits[at % habits.size()])) ::close(std::exchange(stranger, -1));
      }
    for (const int stranger : strangers) ::close(stranger);
  }

  /// Returns false if the server has closed the connection.
  static bool speak(int stranger, const std::string& words) {
    char answer = 0;
    const auto done = words.empty() ? recv(stranger, &answer, 1, MSG_DONTWAIT)
                                    : ::send(stranger, words.data(), words.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    return done > 0 || (done == -1 && errno == EAGAIN);
  }

  bool connect(int& stranger) {
    stranger = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    const tcp::endpoint server(boost::asio::ip::address_v4::loopback(), mPort);
    const bool isThere = ::connect(stranger, server.data(), static_cast<socklen_t>(server.size())) == 0;
    if (isThere || errno == EINPROGRESS) return ++mArrivals;
    ::close(std::exchange(stranger, -1));
    return false;
  }

  const std::uint16_t mPort;
  std::atomic<std::int64_t> mArrivals = 0;
  std::vector<std::jthread> mThreads;
};

class Silence : public platform::Logger {
 public:
  void log(Level, std::string_view, std::string_view text) override { mBytes += text.size(); }
  std::string callStack() override { return {}; }
  double bytes() const { return static_cast<double>(mBytes); }

 private:
  std::atomic<std::size_t> mBytes = 0;
};

struct Waits {
  std::atomic<double> longest = 0;
  std::atomic<int> count = 0;

  void time(const std::function<void()>& work) {
    const auto start = Clock::now();
    work();
    const double waited = std::chrono::duration<double, std::milli>(Clock::now() - start).count();
    ++count;
    for (double known = longest; known < waited && !longest.compare_exchange_weak(known, waited);) {
    }
  }
};

void hear(test::Stranger& client) {
  if (client.next().empty()) throw Error("the server has closed the connection");
}

void request(test::Stranger& client, const std::string& question) {
  client.send(question);
  hear(client);
}

/// A server with one thread, and a client that asks it for the time.
class Asked {
 public:
  Asked() { request(mClient, login("li", mServer.store().logIn("li").password)); }

  void ask() {
    for (int times = 0; times < 100; ++times) request(mClient, mQuestion);
  }
  /// Sends web requests to a service that doesn't respond.
  void sendToSilentService(int requests, int port) {
    std::promise<void> sent;
    mServer.threads()[0].post([&] {
      state<httpclient::Settings>().responseTimeout = 1h;
      for (int at = 0; at < requests; ++at)
        httpclient::sendHttpRequest("127.0.0.1", port, "/", true, {}, true, [](const platform::HttpResponse&) {});
      sent.set_value();
    });
    sent.get_future().get();
  }

 private:
  Silence mLog;
  host::ChannelService mChannel;
  host::Server mServer{mChannel, mLog, {.threads = 1}};
  test::Stranger mClient{mServer.port()};
  const std::string mQuestion = message("CS_GetServerTime");
};

void runWebRequests() {
  const OnOneCore here;
  boost::asio::io_context io;
  const tcp::acceptor silent(io, {boost::asio::ip::address_v4::loopback(), 0});
  Asked busy, free;
  busy.sendToSilentService(1000, silent.local_endpoint().port());
  measure({"responses of a thread with 1,000 pending web requests", "one without", 1.1, [&] { busy.ask(); },
           [&] { free.ask(); }});
}

/// A player who starts the next battle as soon as he gets a response.
class Fighter {
 public:
  Fighter(boost::asio::io_context& io, host::Server& server, const std::string& name) : mSocket(io) {
    mSocket.connect({boost::asio::ip::address_v4::loopback(), server.port()});
    say(login(name, server.store().logIn(name).password) + message("CS_RequestPlayer", record()) + mFight);
    hear();
  }

 private:
  void say(const std::string& words) { boost::asio::write(mSocket, boost::asio::buffer(words)); }
  void hear() {
    mSocket.async_read_some(boost::asio::buffer(mHeard), [this](boost::system::error_code fault, std::size_t size) {
      if (fault) return;
      if (std::string_view(mHeard.data(), size).find("SC_RecvServerTime") != std::string_view::npos) say(mFight);
      hear();
    });
  }

  const std::string mFight =  // the response with the time marks the end
      message("CS_StartChapter", record({{"id", 1}, {"type", 1}})) + message("CS_GetServerTime");
  tcp::socket mSocket;
  std::array<char, 16 << 10> mHeard;
};

void runLogins() {
  constexpr int kFighters = 1000, kNewcomers = 200, kThreads = 4;
  Silence log;
  const host::ChannelService channel;
  host::Server server(channel, log, {});
  const auto nameOf = [](int number) { return "player" + std::to_string(number); };
  std::promise<void> created;
  server.threads()[0].post([&] {
    for (int at = 0; at < kFighters; ++at) {
      const std::int64_t id = server.store().logIn(nameOf(at)).accountId;
      const auto made = server.store().addCharacter(host::Player::create(id, nameOf(at), 1, egame::Male).value());
      made->player.addEnergy(1e9, elog::LogValue::UseItem);
    }
    created.set_value();
  });
  created.get_future().get();
  std::vector<std::jthread> threads;
  for (int thread = 0; thread < kThreads; ++thread)
    threads.emplace_back([&, thread](const std::stop_token& isOver) {
      boost::asio::io_context io;
      std::deque<Fighter> fighters;
      for (int at = thread; at < kFighters; at += kThreads) fighters.emplace_back(io, server, nameOf(at));
      while (!isOver.stop_requested()) io.run_for(10ms);
    });
  std::this_thread::sleep_for(3s);

  std::vector<std::string> logins;
  for (int at = 0; at < kNewcomers; ++at) {
    const std::string name = "newcomer" + std::to_string(at);
    logins.push_back(login(name, server.store().logIn(name).password));
  }
  test::Stranger player(server.port());
  request(player, login("li", server.store().logIn("li").password));
  const std::string question = message("CS_GetServerTime");
  measure({"200 logins at once while 1,000 players fight at full speed", "a single response meanwhile", 15,
           [&] {
             std::deque<test::Stranger> newcomers;
             for (const std::string& words : logins) newcomers.emplace_back(server.port()).send(words);
             for (test::Stranger& newcomer : newcomers) hear(newcomer);
           },
           [&] { request(player, question); }, &wallSeconds});
}

void runStrangers() {
  constexpr int kPlayers = 16, kStrangers = 500;
  Silence log;
  const auto channel = std::make_shared<host::ChannelService>();
  host::Server server(*channel, log, {});
  Waits answers, logins;
  std::atomic<int> lost = 0;
  std::vector<std::jthread> players;
  for (int at = 0; at < kPlayers; ++at)
    players.emplace_back([&, at](const std::stop_token& isOver) {
      host::Client client(server.port(), channel, log, [](const std::string&) {});
      client.logIn(std::to_string(at));
      while (!isOver.stop_requested()) {
        answers.time([&] { client.play(999); });
        std::this_thread::sleep_for(5ms);
      }
    });
  players.emplace_back([&](const std::stop_token& isOver) {
    const std::string password = server.store().logIn("new").password;
    while (!isOver.stop_requested()) {
      try {
        logins.time([&] {
          test::Stranger newcomer(server.port());
          request(newcomer, login("new", password));
        });
      } catch (const std::exception&) {
        ++lost;
      }
      std::this_thread::sleep_for(5ms);
    }
  });
  const auto tell = [&](const std::string& when) {
    answers.longest = logins.longest = 0;
    answers.count = logins.count = lost = 0;
    std::this_thread::sleep_for(5s);
    show("the longest response time " + when, answers.longest, "ms");
    show("the longest login " + when, logins.longest, "ms");
    show(when, answers.count, "responses");
    show(when, logins.count, "logins");
    show(when, lost, "failed logins");
    show("in the log", log.bytes(), "bytes");
  };
  std::this_thread::sleep_for(5s);
  tell("without load");
  const Strangers strangers(server.port(), kStrangers);
  tell("with 500 strangers");
  show("of strangers", static_cast<double>(strangers.arrivals()), "connections");
}

const Register webRequests{"web_requests", &runWebRequests};
const Register logins{"logins", &runLogins, Register::OnlyNamed};
const Register strangers{"strangers", &runStrangers, Register::OnlyNamed};

}  // namespace

}  // namespace kx::bench
