/*
 * Logs to the standard error and describes the current call stack as text. Each line is formatted
 * completely before the lock is taken, so threads wait for one another only while writing.
 */
#include "host/services.hpp"

#include <boost/stacktrace.hpp>

#include <fmt/chrono.h>

#include <cstdio>
#include <mutex>

namespace kx::host {

namespace {

/// Writes whole lines to the standard error, from any thread.
class ConsoleLogger : public platform::Logger {
 public:
  void log(Level level, std::string_view channel, std::string_view text) override {
    // Indexed by the value of Level, so the order must match that enumeration.
    constexpr const char* names[] = {"info", "warning", "error", "must"};
    const std::string line = fmt::format("{:%H:%M:%S} {} {}: {}\n", fmt::localtime(std::time(nullptr)), channel,
                                         names[static_cast<int>(level)], text);
    const std::lock_guard lock(mMutex);
    std::fwrite(line.data(), 1, line.size(), stderr);
  }

  std::string callStack() override {
    std::string text;
    // Leaves out the two innermost frames and takes at most 24. Frames without a name are dropped,
    // so the text can be empty.
    for (const auto& frame : boost::stacktrace::stacktrace(2, 24)) {
      const std::string name = frame.name();
      if (!name.empty()) text += "    " + name + "\n";
    }
    if (!text.empty()) text.pop_back();
    return text;
  }

 private:
  std::mutex mMutex;
};

}  // namespace

std::unique_ptr<platform::Logger> makeLogger() { return std::make_unique<ConsoleLogger>(); }

}  // namespace kx::host
