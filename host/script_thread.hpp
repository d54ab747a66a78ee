#pragma once

#include "host/network/main_loop.hpp"
#include "host/services.hpp"

#include <boost/asio/thread_pool.hpp>

#include <functional>
#include <future>
#include <memory>
#include <thread>
#include <vector>

namespace kx::host {

/// How the layer of a script thread begins.
struct LayerStart {
  std::function<void(Services&)> bring{};  // adds or replaces services
  std::function<void()> setUp{};           // runs first, inside the layer
  std::optional<std::uint64_t> seed{};     // of its random numbers; else they are others each time
  /// Runs when the thread is to end, and again after each pass of the main loop until it returns false.
  std::function<bool()> tearDown{};
};

/// A thread that runs the layer: its own `Layer`, and a main loop that hands it what arrives and drives its timers.
class ScriptThread {
 public:
  /// `runner` is how the thread's layer reaches all others. An error of the start is raised here.
  ScriptThread(platform::CommandRunner& runner, LayerStart start);
  ~ScriptThread() {
    end();
    join();
  }

  boost::asio::io_context& io() { return mLoop.io(); }
  /// Runs a function in the thread, inside the layer.
  void post(std::function<void()> work);
  /// Ends the main loop behind what it is doing.
  void end() { io().stop(); }
  void join();

 private:
  void run(platform::CommandRunner& runner, const LayerStart& start);

  MainLoop mLoop;
  std::promise<void> mStarted;
  std::thread mThread;
};

/// The script threads of a server, and the command runner that reaches all of them.
class ScriptThreads : public platform::CommandRunner {
 public:
  ScriptThreads(std::size_t count, const LayerStart& start);
  ~ScriptThreads() override { stop(); }

  std::size_t size() const { return mThreads.size(); }
  ScriptThread& operator[](std::size_t at) { return *mThreads[at]; }

  /// Runs a command text such as `rl()`, and waits until every thread has done its part.
  void run(const std::string& command);
  void allThreadDo(std::string_view text) override;
  /// Ends all of them. None is gone before the last has ended, as they post to each other.
  void stop();

 private:
  boost::asio::thread_pool mCommander{1};  // beside the script threads, which all get the commands in one order
  std::vector<std::unique_ptr<ScriptThread>> mThreads;
};

}  // namespace kx::host
