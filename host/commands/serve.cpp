#include "host/commands/serve.hpp"

#include "base/console.hpp"
#include "base/data_mgr.hpp"
#include "base/text.hpp"
#include "host/commands/tale.hpp"

#include <boost/algorithm/string/trim.hpp>

#include <fmt/core.h>

#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <mutex>
#include <optional>
#include <random>
#include <set>
#include <thread>

namespace kx::host {

namespace {

/// Writes to the log file and, once the server is running, to the terminal. There, call stacks are left out, identical
/// lines of several threads are shown once, and lines are lost while nobody reads them.
class Console : public platform::Logger {
 public:
  std::atomic<bool> isShown = false;

  void log(Level level, std::string_view channel, std::string_view text) override {
    mFile->log(level, channel, text);
    if (!isShown || level == Level::Info) return;
    const std::string line(level == Level::Error ? text.substr(0, text.find('\n')) : text);
    const std::lock_guard lock(mMutex);
    if (mShown.size() > 100) mShown.clear();
    if (!mShown.contains(line) && console::print(line + '\n', 0)) mShown.insert(line);
  }
  std::string callStack() override { return mFile->callStack(); }

  void beginCommand() {
    const std::lock_guard lock(mMutex);
    mShown.clear();
  }

 private:
  std::unique_ptr<platform::Logger> mFile = makeLogger("log/server.log");
  std::mutex mMutex;
  std::set<std::string> mShown;  // since the last command
};

pthread_t gReader;  // the thread that reads commands
volatile sig_atomic_t gIsOver = 0;

/// Any thread can receive the signal, while the reader may be blocked by its input or its output. So both are replaced
/// with an empty file, and the signal is passed on to the reader to interrupt it.
void end(int signal) {
  gIsOver = 1;
  const int empty = open("/dev/null", O_RDWR);
  for (const int stream : {STDIN_FILENO, STDOUT_FILENO}) dup2(empty, stream);
  close(empty);
  if (!pthread_equal(pthread_self(), gReader)) pthread_kill(gReader, signal);
}

void handleSignals() {
  gReader = pthread_self();
  struct sigaction action {};
  action.sa_handler = &end;
  for (const int signal : {SIGTERM, SIGINT}) sigaction(signal, &action, nullptr);
  struct sigaction atHangup {};
  sigaction(SIGHUP, nullptr, &atHangup);
  if (atHangup.sa_handler != SIG_IGN) sigaction(SIGHUP, &action, nullptr);  // `nohup` ignores it
  // Otherwise a terminal stops the server when it reads or writes in the background.
  signal(SIGTTIN, SIG_IGN);
  signal(SIGTTOU, SIG_IGN);
}

/// Whether the input is without an operator, rather than ended by him. In the background, reading fails until `fg`.
/// Nothing comes from /dev/null, which service managers pass, or from a terminal that has been closed.
bool isDetached(std::FILE* commands) {
  struct stat input {};
  return std::ferror(commands) != 0 ||
         (fstat(fileno(commands), &input) == 0 && S_ISCHR(input.st_mode) && isatty(fileno(commands)) == 0);
}

/// Waits for the next command. Returns false at the end of the input, or after a signal.
bool readCommand(std::FILE* commands, std::string& command) {
  command.clear();
  while (gIsOver == 0) {
    const int next = std::fgetc(commands);
    if (next == '\n') return true;
    if (next != EOF) {
      command += static_cast<char>(next);
    } else if (!isDetached(commands)) {
      return !command.empty();
    } else {
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      std::clearerr(commands);
    }
  }
  return false;
}

}  // namespace

/// The level in "play(3)". Nothing for other commands, 0 if the level isn't a number.
static std::optional<int> levelOf(std::string_view command) {
  constexpr std::string_view kPlay = "play(";
  if (!command.starts_with(kPlay) || !command.ends_with(")")) return {};
  return readWholeNumber<int>(command.substr(kPlay.size(), command.size() - kPlay.size() - 1)).value_or(0);
}

/// Unlike fmt::print, it doesn't throw if the output is closed.
static void say(const std::string& line) {
  std::puts(line.c_str());
  std::fflush(stdout);
}

void serve(std::FILE* commands) {
  handleSignals();
  Console console;
  const auto channel = std::make_shared<ChannelService>();
  Server server(*channel, console, {});
  std::optional<Tale> tale;
  const auto play = [&](int levelId) {
    const settings::ChapterRow* const level = settings::Chapter.find(levelId);
    if (level == nullptr) return say("Levels are 1 to 180 and, harder, 1001 to 1180.");
    console.isShown = false;  // while the story is told
    try {
      if (!tale) tale.emplace(server, channel, console, std::random_device()());
      tale->tell(*level);
      say(fmt::format("{} has {} silver.", tale->hero(), textOf(data_mgr::get("player_infor")->get("money"))));
    } catch (const std::exception& error) {
      say(error.what());
      tale.reset();  // so that the next command logs in again
    }
    console.isShown = true;
  };
  say(fmt::format("A server with {} threads is running on port {}. Commands: play(3), rl(), list(), dump(). "
                  "Ctrl-D stops it.",
                  server.threads().size(), server.port()));
  console.isShown = true;
  for (std::string command; readCommand(commands, command);) {
    console.beginCommand();
    boost::trim(command);
    if (const auto level = levelOf(command))
      play(*level);
    else if (!command.empty())
      server.threads().run(command);
  }
}

}  // namespace kx::host
