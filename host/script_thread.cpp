#include "host/script_thread.hpp"

#include "base/import.hpp"
#include "base/log.hpp"
#include "base/patch.hpp"
#include "base/tick_mgr.hpp"

#include <boost/asio/post.hpp>

#include <chrono>

namespace kx::host {

ScriptThread::ScriptThread(platform::CommandRunner& runner, std::function<void()> setUp)
    : mThread([this, &runner, setUp = std::move(setUp)] { run(runner, setUp); }) {
  mReady.wait();
}

ScriptThread::~ScriptThread() {
  mIo.stop();
  mThread.join();
}

void ScriptThread::post(std::function<void()> work) { boost::asio::post(mIo, std::move(work)); }

void ScriptThread::run(platform::CommandRunner& runner, const std::function<void()>& setUp) {
  HostServices host;
  Services services = host.services();
  services.commandRunner = &runner;
  Layer layer(services);
  importAll();
  setUp();
  mReady.count_down();

  const auto keepRunning = boost::asio::make_work_guard(mIo);
  double last = *host.clock->nowTick();
  while (!mIo.stopped()) {
    try {
      mIo.run_for(std::chrono::milliseconds(10));
      const double now = *host.clock->nowTick();
      tick_mgr::process(now - last, now);
      last = now;
    } catch (const std::exception& error) {
      log::error(std::string(error.what()));
    }
  }
}

ScriptThreads::ScriptThreads(std::size_t count, const std::function<void()>& setUp) {
  while (mThreads.size() < count) mThreads.push_back(std::make_unique<ScriptThread>(*this, setUp));
}

ScriptThreads::~ScriptThreads() = default;

void ScriptThreads::allThreadDo(std::string_view text) {
  for (const auto& thread : mThreads) thread->post([command = std::string(text)] { patch::runCommand(command); });
}

}  // namespace kx::host
