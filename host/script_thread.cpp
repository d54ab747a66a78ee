/*
 * Runs threads that each own a `Layer` and pass through a main loop until they are stopped. Work
 * enters a thread through `post`, and a command for all threads first goes through the single
 * thread of `mCommander`, which hands it on to each. The start is reported back through the
 * promise `mStarted`, and the end has two steps: `end` stops the loop, then `join` waits for the
 * thread.
 */
#include "host/script_thread.hpp"

#include "base/patch.hpp"
#include "network/httpclient.hpp"

#include <boost/asio/post.hpp>

#include <csignal>

namespace kx::host {

// The new thread uses `mLoop` and `mStarted` at once, so `mThread` must stay the last member,
// which is initialized after them.
ScriptThread::ScriptThread(platform::CommandRunner& runner, LayerStart start)
    : mThread([this, &runner, start = std::move(start)] { run(runner, start); }) {
  try {
    mStarted.get_future().get();
  } catch (...) {
    // The destructor doesn't run when a constructor throws, and destroying a `std::thread` that is
    // still joinable ends the program.
    join();
    throw;
  }
}

void ScriptThread::post(std::function<void()> work) { boost::asio::post(io(), std::move(work)); }

void ScriptThread::join() {
  if (mThread.joinable()) mThread.join();
}

void ScriptThread::run(platform::CommandRunner& runner, const LayerStart& start) {
  const HostServices host;
  Services services = host.services();
  services.commandRunner = &runner;
  // Declared outside the `try` block, so that the layer lives through the main loop and
  // `tearDown`, and is destroyed in its own thread.
  std::optional<Layer> layer;
  try {
    if (start.changeServices) start.changeServices(services);
    layer.emplace(services, start.seed);
    startLayer(true);
    if (start.setUp) start.setUp();
  } catch (...) {
    return mStarted.set_exception(std::current_exception());
  }
  mStarted.set_value();
  while (!io().stopped()) mLoop.pass();
  // A stopped io context runs no handlers until it is restarted, and `tearDown` may need some to
  // run between its calls.
  io().restart();
  while (start.tearDown && start.tearDown()) mLoop.pass();
  httpclient::quit();
}

ScriptThreads::ScriptThreads(std::size_t count, const LayerStart& start) {
  std::signal(SIGPIPE, SIG_IGN);  // players stay when the reader of the output leaves
  while (mThreads.size() < count) mThreads.push_back(std::make_unique<ScriptThread>(*this, start));
}

void ScriptThreads::allThreadDo(std::string_view text) {
  boost::asio::post(mCommander, [this, command = std::string(text)] {
    patch::prepare(command);
    for (const auto& thread : mThreads) thread->post([command] { patch::runCommand(command); });
  });
}

bool ScriptThreads::isInScriptThread() const {
  const Layer* const layer = Layer::find();
  return layer != nullptr && layer->services().commandRunner == this;
}

/// Waits until an executor has run everything that was posted to it before, which it doesn't once the threads stop.
void ScriptThreads::await(const std::function<void(std::function<void()>)>& post) const {
  // Shared with the posted function, because this method may return when a stop begins, while that
  // function is still queued.
  const auto reached = std::make_shared<std::promise<void>>();
  post([reached] { reached->set_value(); });
  const auto isReached = reached->get_future();
  while (!mIsStopping && isReached.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready) continue;
}

void ScriptThreads::run(const std::string& command) {
  if (isInScriptThread()) throw Error("a script thread can't wait for itself: call allThreadDo");
  mThreads.front()->post([command] { patch::runCommand(command); });
  // The order of the waits matters: once the first thread has run the command, any `allThreadDo`
  // in it has reached the commander, and once the commander is done, the work is queued in each
  // thread.
  await([&](auto done) { mThreads.front()->post(done); });
  await([&](auto done) { boost::asio::post(mCommander, done); });  // the command may have called `allThreadDo`
  for (const auto& thread : mThreads) await([&](auto done) { thread->post(done); });
}

void ScriptThreads::stop() {
  if (!mIsStopping.exchange(true))
    for (const auto& thread : mThreads) thread->end();
  // A script thread would wait for its own end here.
  if (isInScriptThread()) return;
  // Several threads may call `stop`, but a thread may be joined by only one of them; the later
  // ones find it no longer joinable.
  const std::lock_guard lock(mJoining);
  mCommander.join();
  for (const auto& thread : mThreads) thread->join();
}

}  // namespace kx::host
