#include "host/script_thread.hpp"

#include "base/patch.hpp"

#include <gtest/gtest.h>

#include <semaphore>

namespace kx::host {
namespace {

void silence(Services& services) { services.logger = nullptr; }

TEST(ScriptThreads, AllRunACommandOfOne) {
  std::counting_semaphore<> ran(0);
  const auto addCommand = [&] { patch::setCommand("count", [&](const std::string&) { ran.release(); }); };
  ScriptThreads threads(3, {.bring = &silence, .setUp = addCommand});
  threads[1].post([] { patch::allThreadDo("count()"); });
  for (int thread = 0; thread < 3; ++thread) EXPECT_TRUE(ran.try_acquire_for(std::chrono::seconds(60)));
  threads.stop();
  EXPECT_FALSE(ran.try_acquire());
}

TEST(ScriptThreads, RaiseTheErrorOfTheirStart) {
  const auto fail = [] { throw Error("no bread"); };
  EXPECT_THROW(ScriptThreads(1, {.bring = &silence, .setUp = fail}), Error);
}

}  // namespace
}  // namespace kx::host
