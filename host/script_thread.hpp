#pragma once

#include "host/network/main_loop.hpp"
#include "host/services.hpp"

#include <boost/asio/thread_pool.hpp>

#include <atomic>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace kx::host {

/// Start and end of a script thread's layer. All members are optional.
struct LayerStart {
  std::function<void(Services&)> changeServices{};  // adds or replaces services
  std::function<void()> setUp{};                    // runs first, inside the layer
  std::optional<std::uint64_t> seed{};              // for the random numbers; default: a random seed
  /// Called when the thread is stopping, and again after each iteration of the main loop until it returns false.
  std::function<bool()> tearDown{};
};

/// A thread with its own `Layer`, and a main loop for network events and timers.
class ScriptThread {
 public:
  /// `runner` runs commands in all threads. If the layer's start throws, so does the constructor.
  ScriptThread(platform::CommandRunner& runner, LayerStart start);
  ~ScriptThread() {
    end();
    join();
  }

  boost::asio::io_context& io() { return mLoop.io(); }
  /// Runs a function in the thread, inside the layer.
  void post(std::function<void()> work);
  /// Stops the main loop after the current handler.
  void end() { io().stop(); }
  void join();

 private:
  void run(platform::CommandRunner& runner, const LayerStart& start);

  MainLoop mLoop;
  std::promise<void> mStarted;
  std::thread mThread;
};

/// The script threads of a server. As their command runner, it can run a command in all of them.
class ScriptThreads : public platform::CommandRunner {
 public:
  ScriptThreads(std::size_t count, const LayerStart& start);
  ~ScriptThreads() override { stop(); }

  std::size_t size() const { return mThreads.size(); }
  ScriptThread& operator[](std::size_t at) { return *mThreads[at]; }

  /// Runs a command such as `rl()`, and waits until all threads have finished it, or until `stop` begins. Throws in a
  /// script thread, which can't wait for itself.
  void run(const std::string& command);
  void allThreadDo(std::string_view text) override;
  /// Stops all threads. None is destroyed before all have ended, because they post to each other. Waits for their end,
  /// unless a script thread calls it.
  void stop();

 private:
  bool isInScriptThread() const;
  void await(const std::function<void(std::function<void()>)>& post) const;

  boost::asio::thread_pool mCommander{1};  // one thread, so that all script threads get the commands in the same order
  std::vector<std::unique_ptr<ScriptThread>> mThreads;
  std::atomic<bool> mIsStopping = false;
  std::mutex mJoining;
};

}  // namespace kx::host
