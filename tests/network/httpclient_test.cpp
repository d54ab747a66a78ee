/*
 * Tests the HTTP client over real connections to a small web server that runs on a thread of its
 * own in the same process. The fixture creates the server first, then a layer whose web address
 * points at it, and then calls `init()`. Tests send requests whose callbacks write to local
 * variables, and call `process()` through `runUntil` until these have changed. What the server has
 * received is shared between the two threads under a mutex, and `alive` shows whether request
 * objects are left over.
 */
#include "network/httpclient.hpp"

#include "base/json.hpp"
#include "base/log.hpp"
#include "http_fun.hpp"
#include "support/test_layer.hpp"

#include <boost/asio.hpp>

#include <gtest/gtest.h>

#include <mutex>
#include <semaphore>
#include <thread>

namespace kx::httpclient {
namespace {

namespace asio = boost::asio;
using namespace std::chrono_literals;

/// A web server on the loopback interface. The path determines the response: "/404" gives this status, "/late" waits
/// for `answerLate`, "/never" doesn't respond, "/cut" closes the connection. All others keep it open.
class WebServer {
 public:
  ~WebServer() {
    // The thread may be waiting for the semaphore in `answer` or for a connection in `serve`. Both
    // waits must be ended before the join, which would otherwise block forever.
    answerLate();
    ::shutdown(mAcceptor.native_handle(), SHUT_RDWR);
    mThread.join();
  }

  // The semaphore holds at most one permit. A second call, such as the destructor's, thus requires
  // that a "/late" request has used up the first.
  void answerLate() { mMayAnswer.release(); }
  int port() const { return mAcceptor.local_endpoint().port(); }
  std::vector<std::string> requests() {
    const std::lock_guard lock(mMutex);
    return mRequests;
  }

 private:
  void serve() {
    boost::system::error_code stopped;
    for (;;) {
      asio::ip::tcp::socket socket(mIo);
      // Shutting down the acceptor makes this return an error, which ends the thread.
      if (mAcceptor.accept(socket, stopped)) return;
      answer(std::move(socket));
    }
  }

  void answer(asio::ip::tcp::socket socket) {
    std::string text;
    boost::system::error_code closed;
    const std::size_t head = asio::read_until(socket, asio::dynamic_buffer(text), "\r\n\r\n", closed);
    if (closed) return;
    if (const std::size_t at = text.find("Content-Length: "); at != std::string::npos) {
      // `text` may already hold a part of the body, because `read_until` can read past the blank
      // line. With a head of 100 bytes, a length of 3 and 101 bytes read, 2 are left. The 16 is
      // the length of "Content-Length: ".
      const std::size_t left = head + std::stoul(text.substr(at + 16)) - text.size();
      asio::read(socket, asio::dynamic_buffer(text), asio::transfer_exactly(left));
    }
    {
      // The lock ends with this block: a thread that waits below for `answerLate` must not keep a
      // test from calling `requests()`.
      const std::lock_guard lock(mMutex);
      mRequests.push_back(text);
    }
    // For "GET /path?a=1 HTTP/1.1" the slash is at 4 and " HTTP" at 13, which gives the 8
    // characters "path?a=1".
    const std::string path = text.substr(text.find('/') + 1, text.find(" HTTP") - text.find('/') - 1);
    if (path == "cut") return;
    // Keeping the socket leaves the connection open without an answer, while `serve` goes on to
    // accept others.
    if (path == "never") return mSilent.push_back(std::move(socket));
    if (path == "late") mMayAnswer.acquire();
    const std::string status = path == "404" ? "404 Not Found" : "200 OK";
    asio::write(socket, asio::buffer("HTTP/1.1 " + status + "\r\nContent-Length: 2\r\n\r\nok"));
    // Waits for the next request on the same connection; the recursion ends when the client closes
    // it. Until then no other connection is accepted.
    answer(std::move(socket));
  }

  asio::io_context mIo;
  // With port 0 the system chooses a free one, which `port()` then reports.
  asio::ip::tcp::acceptor mAcceptor{mIo, {asio::ip::address_v4::loopback(), 0}};
  std::vector<asio::ip::tcp::socket> mSilent;
  std::binary_semaphore mMayAnswer{0};
  std::mutex mMutex;
  std::vector<std::string> mRequests;
  // Must stay the last member: the thread starts at once and uses all the others.
  std::thread mThread{[this] { serve(); }};
};

class HttpClient : public testing::Test {
 protected:
  HttpClient() { init(); }

  /// Runs the main loop until the condition holds.
  void runUntil(const std::function<bool()>& reached) {
    const auto end = std::chrono::steady_clock::now() + 60s;
    // The comma runs `process()` before each check, so that even a condition that already holds
    // gets one pass.
    while (process(), !reached()) {
      if (std::chrono::steady_clock::now() > end) throw Error("timeout");
      std::this_thread::sleep_for(1ms);
    }
  }

  // Waits for the answer because the callback refers to the local `status`. -1 means that there is
  // none yet; a request that fails gives 0.
  int statusOf(const std::string& url, int port) {
    int status = -1;
    sendHttpRequest("127.0.0.1", port, url, true, "", true, [&](const auto& resp) { status = resp.statusCode; });
    runUntil([&] { return status != -1; });
    return status;
  }

  static std::int64_t alive() {
    // The list may be too short to have an entry for the class, which then counts as no objects.
    const auto& counts = state<loop::Classes>().counts;
    return HttpRequest::sClass.number < counts.size() ? counts[HttpRequest::sClass.number].alive : 0;
  }

  // Must come before the layer, whose setup asks the server for its port.
  WebServer mServer;
  test::TestLayer mLayer{1, nullptr, [this](Services& services) {
                           services.webAddress = platform::WebAddress{"127.0.0.1", mServer.port()};
                         }};
};

TEST_F(HttpClient, SendsGetAndPostRequests) {
  int answers = 0;
  const auto count = [&](const auto&) { ++answers; };
  sendHttpRequest("127.0.0.1", mServer.port(), "/path?a=1", true, "not sent", true, count);
  sendHttpCookieRequest("127.0.0.1", mServer.port(), "a=1;", "/post", false, "b=2", true, count);
  runUntil([&] { return answers == 2; });
  const auto requests = mServer.requests();
  // The two requests may be recorded in either order, so they are told apart by their method.
  const std::string get = requests.at(requests[0].starts_with("GET") ? 0 : 1);
  const std::string post = requests.at(requests[0].starts_with("GET") ? 1 : 0);
  EXPECT_TRUE(get.starts_with("GET /path?a=1 HTTP/1.1\r\n"));
  EXPECT_NE(get.find("Host: 127.0.0.1:" + std::to_string(mServer.port()) + "\r\n"), std::string::npos);
  EXPECT_TRUE(get.ends_with("\r\n\r\n"));
  EXPECT_TRUE(post.starts_with("POST /post HTTP/1.1\r\n"));
  EXPECT_NE(post.find("Cookie: a=1;\r\n"), std::string::npos);
  EXPECT_NE(post.find("Content-Length: 3\r\n"), std::string::npos);
  EXPECT_TRUE(post.ends_with("\r\n\r\nb=2"));
  EXPECT_EQ(alive(), 0);
}

TEST_F(HttpClient, GivesEveryRequestAResponse) {
  EXPECT_EQ(statusOf("/", mServer.port()), 200);
  EXPECT_EQ(statusOf("/404", mServer.port()), 404);
  EXPECT_EQ(statusOf("/cut", mServer.port()), 0);
  EXPECT_EQ(statusOf("/", 1), 0);
  // Set only for the last request, so that the short timeout can't fail the ones before it.
  state<Settings>().responseTimeout = 20ms;
  EXPECT_EQ(statusOf("/never", mServer.port()), 0);
}

/// A retry could make a payment twice.
TEST_F(HttpClient, SendsARequestOnce) {
  EXPECT_EQ(statusOf("/", mServer.port()), 200);
  // The first request may leave a connection open for this one. If it then closes without an
  // answer, it looks like one that has merely gone stale, which would invite a second attempt. Two
  // recorded requests rule that out.
  EXPECT_EQ(statusOf("/cut", mServer.port()), 0);
  EXPECT_EQ(mServer.requests().size(), 2u);
}

/// Otherwise the last payments wouldn't be reported.
TEST_F(HttpClient, SendsQueuedRequestsOnQuit) {
  constexpr int kPayments = 40;  // more than are sent at a time
  int answered = 0;
  for (int at = 0; at < kPayments; ++at)
    sendHttpRequest("127.0.0.1", mServer.port(), "/pay", false, "a=1", true, [&](const auto&) { ++answered; });
  quit();
  // All requests must have arrived by the time `quit()` returns. Their callbacks are checked only
  // after one more `process()`.
  EXPECT_EQ(mServer.requests().size(), kPayments);
  process();
  EXPECT_EQ(answered, kPayments);
}

TEST_F(HttpClient, ASilentServiceDoesNotBlockOthers) {
  // No request can time out during the test, so a failure means that it was turned away.
  state<Settings>().responseTimeout = 1h;
  int failed = 0;
  const auto sendMany = [&](int count) {
    for (int at = 0; at < count; ++at)
      sendHttpRequest("127.0.0.1", mServer.port(), "/never", true, "", true,
                      [&](const auto&) { ++failed; });
  };
  sendMany(1000);
  EXPECT_EQ(statusOf("/", mServer.port()), 200);
  EXPECT_EQ(failed, 0);
  sendMany(10'000);  // more than are queued for it
  runUntil([&] { return failed > 0; });
  // `runUntil` stops after the first pass with a failure, so this limits the callbacks of one
  // pass, not the number of requests turned away.
  EXPECT_LE(failed, 1000);
}

TEST_F(HttpClient, NeverBlocks) {
  int status = -1;
  sendHttpRequest("127.0.0.1", mServer.port(), "/late", true, "", true,
                  [&](const auto& resp) { status = resp.statusCode; });
  // From here on the server has the request and holds back its answer, so the passes below must
  // return without one.
  runUntil([&] { return !mServer.requests().empty(); });
  for (int pass = 0; pass < 5; ++pass) process();
  EXPECT_EQ(status, -1);
  mServer.answerLate();
  runUntil([&] { return status != -1; });
  EXPECT_EQ(status, 200);
}

TEST_F(HttpClient, ContinuesAfterACallbackThrows) {
  std::string order;
  const auto send = [&](Callback callback) {
    sendHttpRequest("127.0.0.1", mServer.port(), "/", true, "", true, std::move(callback));
  };
  // Three callbacks in a row: one throws, one restarts the client from within, and the one whose
  // request this aborts must still be called.
  send([](const auto&) { throw Error("broken"); });
  send([&](const auto&) {
    order += "a";
    quit();  // aborts the next one
    init();
  });
  send([&](const auto&) { order += "b"; });
  runUntil([&] { return order.size() == 2; });
  EXPECT_TRUE(mLayer.logged("有http request没有delete掉, errmsg: broken"));
  EXPECT_EQ(alive(), 0);
}

TEST_F(HttpClient, RejectsInvalidRequests) {
  const auto send = [&](const char* url, bool isNeed) { sendHttpRequest("127.0.0.1", 1, url, true, "", isNeed); };
  send("", false);
  EXPECT_TRUE(mLayer.logged("数据上报没有对应的URL信息!"));
  send("/", true);
  EXPECT_TRUE(mLayer.logged("数据上报还没有设置回调函数!"));
  // A line break would end the request line or the header early and let the rest pass as a second
  // request.
  send("/a HTTP/1.1\r\n\r\nGET /b", false);
  sendHttpCookieRequest("127.0.0.1", mServer.port(), "session=1\r\n\r\nGET /b", "/a", true, "", false);
  EXPECT_EQ(mLayer.count("数据上报的URL或报头里有换行!"), 2);
  quit();
  send("/", false);
  EXPECT_TRUE(mLayer.logged("HttpClient还没有启动"));
  EXPECT_EQ(alive(), 0);
}

TEST_F(HttpClient, ReportsSuspiciousActions) {
  log::send(12, {}, "moved %d steps & more", 900);
  log::send({}, "nobody", "not reported");
  EXPECT_EQ(mLayer.count("moved 900 steps & more\n(call stack)"), 1);
  runUntil([&] { return !mServer.requests().empty() && alive() == 0; });
  ASSERT_EQ(mServer.requests().size(), 1u);
  const std::string post = mServer.requests()[0];
  EXPECT_TRUE(post.starts_with("POST /addWGInfo "));
  // The 4 skips the blank line before the body. The "&" in the text must survive the encoding,
  // although it also separates fields.
  EXPECT_EQ(json::write(http_fun::decodeHttpRequest(post.substr(post.find("\r\n\r\n") + 4))),
            R"-({"plrId":"12","wg_msg":"moved 900 steps & more\n(call stack)"})-");

  const std::size_t before = mLayer.lines.size();
  const std::string formatted = "moved\nbackwards";
  for (int times = 0; times < 10'000; ++times) {
    log::send({}, {}, "moved %d steps & more", times);
    log::send({}, {}, formatted);
  }
  EXPECT_LT(mLayer.lines.size() - before, 1000u);
  EXPECT_TRUE(mLayer.logged("moved?backwards"));
}

TEST_F(HttpClient, ReportsAPlayerWhateverAnotherDoes) {
  mLayer.lines.clear();
  for (int times = 0; times < 10'000; ++times) log::send(12, {}, "moved %d steps", times);
  // Each line written about the player is also posted, so the server must end up with this number
  // of requests and ten more.
  const auto crowd = static_cast<std::size_t>(mLayer.count("moved"));
  EXPECT_LT(crowd, 1000u);
  EXPECT_EQ(mLayer.count("only one line per second is written: reports about player (12)"), 1);
  for (int player = 100; player < 110; ++player) log::send(player, {}, "moved %d steps", player);
  EXPECT_LE(mLayer.count("(call stack)"), 2) << "one a second";
  runUntil([&] { return alive() == 0; });
  EXPECT_EQ(mServer.requests().size(), crowd + 10);
  for (int player = 100; player < 110; ++player)
    EXPECT_EQ(std::ranges::count_if(mServer.requests(), [&](const std::string& post) {
      return post.find("plrId=" + std::to_string(player)) != std::string::npos;
    }), 1);
}

}  // namespace
}  // namespace kx::httpclient
