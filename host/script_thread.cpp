#include "host/script_thread.hpp"

#include "base/patch.hpp"
#include "network/httpclient.hpp"

#include <boost/asio/post.hpp>

#include <chrono>
#include <latch>

namespace kx::host {

ScriptThread::ScriptThread(platform::CommandRunner& runner, LayerStart start)
    : mThread([this, &runner, start = std::move(start)] { run(runner, start); }) {
  mStarted.get_future().get();
}

void ScriptThread::post(std::function<void()> work) { boost::asio::post(io(), std::move(work)); }

void ScriptThread::join() {
  if (mThread.joinable()) mThread.join();
}

void ScriptThread::run(platform::CommandRunner& runner, const LayerStart& start) {
  const HostServices host;
  Services services = host.services();
  services.commandRunner = &runner;
  if (start.bring) start.bring(services);
  const Layer layer(services, start.seed);
  try {
    startLayer(true);
    if (start.setUp) start.setUp();
  } catch (...) {
    return mStarted.set_exception(std::current_exception());
  }
  mStarted.set_value();
  while (!io().stopped()) mLoop.pass();
  io().restart();
  while (start.tearDown && start.tearDown()) mLoop.pass();
  httpclient::quit();
}

ScriptThreads::ScriptThreads(std::size_t count, const LayerStart& start) {
  while (mThreads.size() < count) mThreads.push_back(std::make_unique<ScriptThread>(*this, start));
}

void ScriptThreads::allThreadDo(std::string_view text) {
  const auto arrivals = std::make_shared<std::latch>(static_cast<std::ptrdiff_t>(mThreads.size()));
  const std::lock_guard lock(mCommanding);  // several commands reach all threads in the same order
  for (const auto& thread : mThreads)
    thread->post([arrivals, command = std::string(text)] {
      arrivals->count_down();
      const auto patience = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
      while (!arrivals->try_wait() && std::chrono::steady_clock::now() < patience)
        std::this_thread::sleep_for(std::chrono::microseconds(20));
      patch::runCommand(command);
    });
}

/// Waits until every thread has done what it had to do.
static void await(ScriptThreads& threads) {
  for (std::size_t at = 0; at < threads.size(); ++at) {
    std::promise<void> reached;
    threads[at].post([&] { reached.set_value(); });
    reached.get_future().get();
  }
}

void ScriptThreads::run(const std::string& command) {
  mThreads.front()->post([&] { patch::runCommand(command); });
  await(*this);
  await(*this);  // what the command has given the others to do
}

void ScriptThreads::stop() {
  for (const auto& thread : mThreads) thread->end();
  for (const auto& thread : mThreads) thread->join();
}

}  // namespace kx::host
