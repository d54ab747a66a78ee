#pragma once

#include "host/services.hpp"

#include <boost/asio/io_context.hpp>

#include <functional>
#include <latch>
#include <memory>
#include <thread>
#include <vector>

namespace kx::host {

/// A thread that runs the layer: its own `Layer`, and a main loop that hands it what arrives and drives its timers.
class ScriptThread {
 public:
  /// `runner` is how the thread's layer reaches all others; `setUp` runs first, inside the layer.
  ScriptThread(platform::CommandRunner& runner, std::function<void()> setUp);
  /// Ends the loop, and waits for it.
  ~ScriptThread();

  boost::asio::io_context& io() { return mIo; }
  /// Runs a function in the thread, inside the layer.
  void post(std::function<void()> work);

 private:
  void run(platform::CommandRunner& runner, const std::function<void()>& setUp);

  boost::asio::io_context mIo{1};
  std::latch mReady{1};
  std::thread mThread;
};

/// The script threads of a server, and the command runner that reaches all of them.
class ScriptThreads : public platform::CommandRunner {
 public:
  ScriptThreads(std::size_t count, const std::function<void()>& setUp);
  ~ScriptThreads() override;

  std::size_t size() const { return mThreads.size(); }
  ScriptThread& operator[](std::size_t at) { return *mThreads[at]; }

  void allThreadDo(std::string_view text) override;

 private:
  std::vector<std::unique_ptr<ScriptThread>> mThreads;
};

}  // namespace kx::host
