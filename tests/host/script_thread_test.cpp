/*
 * Starts groups of script threads and checks how commands reach them, how they stop and how
 * failures come out. Options passed to the constructor change the services and run setUp, where
 * the tests register commands or send requests. A semaphore or a captured string carries results
 * back to the test's own thread. The other tests cover a broken pipe and a web service that never
 * answers.
 */
#include "host/script_thread.hpp"

#include "base/patch.hpp"
#include "network/httpclient.hpp"

#include <boost/asio/ip/tcp.hpp>

#include <gtest/gtest.h>
#include <unistd.h>

#include <csignal>
#include <semaphore>

namespace kx::host {
namespace {

void silence(Services& services) { services.logger = nullptr; }

TEST(ScriptThreads, RunACommandInAllThreads) {
  std::counting_semaphore<> ran(0);
  const auto addCommand = [&] { patch::setCommand("count", [&](const std::string&) { ran.release(); }); };
  ScriptThreads threads(3, {.changeServices = &silence, .setUp = addCommand});
  threads[1].post([] { patch::allThreadDo("count()"); });
  for (int thread = 0; thread < 3; ++thread) EXPECT_TRUE(ran.try_acquire_for(std::chrono::seconds(60)));
  threads.stop();
  // Nothing may be left after the three runs and the stop, so no thread ran the command twice.
  EXPECT_FALSE(ran.try_acquire());
}

TEST(ScriptThreads, CanBeStoppedByACommand) {
  std::string problem;
  ScriptThreads threads(2, {.changeServices = &silence, .setUp = [&] {
                              patch::setCommand("stop", [&](const std::string&) {
                                // A run from inside a script thread would wait for that very
                                // thread, so it must throw instead of hanging.
                                try {
                                  threads.run("list()");
                                } catch (const Error& error) {
                                  problem = error.what();
                                }
                                threads.stop();
                              });
                            }});
  // The first run stops the threads from within one of them. The second finds them stopped and
  // must still return, as must the stop after it.
  for (int time = 1; time <= 2; ++time) threads.run("stop()");
  threads.stop();
  EXPECT_EQ(problem, "a script thread can't wait for itself: call allThreadDo");
}

TEST(ScriptThreads, ThrowIfTheStartFails) {
  // Thrown once from setUp and once from changeServices: both must reach whoever calls the
  // constructor.
  const auto fail = [] { throw Error("no bread"); };
  EXPECT_THROW(ScriptThreads(1, {.changeServices = &silence, .setUp = fail}), Error);
  EXPECT_THROW(ScriptThreads(1, {.changeServices = [&](Services&) { fail(); }}), Error);
}

TEST(ScriptThreads, OutliveTheReaderOfTheirOutput) {
  // By default this signal ends the process. It is reset here so that the constructor below has to
  // deal with it, whatever ran earlier.
  std::signal(SIGPIPE, SIG_DFL);
  const ScriptThreads threads(1, {.changeServices = &silence});
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  close(ends[0]);
  // With no reader left the write must fail with -1 and let the process live.
  EXPECT_EQ(write(ends[1], "\n", 1), -1);
  close(ends[1]);
}

/// The threads wait in parallel.
TEST(ScriptThreads, StopSoonDespiteASilentWebService) {
  boost::asio::io_context io;
  // Listens on a port that the system picks but never accepts or answers, so each of the eight
  // requests stays open.
  const boost::asio::ip::tcp::acceptor silent(io, {boost::asio::ip::address_v4::loopback(), 0});
  const int port = silent.local_endpoint().port();
  ScriptThreads threads(8, {.changeServices = &silence, .setUp = [port] {
                              httpclient::sendHttpRequest("127.0.0.1", port, "/pay", false, "a=1", false);
                            }});
  const auto start = std::chrono::steady_clock::now();
  threads.stop();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
}

}  // namespace
}  // namespace kx::host
