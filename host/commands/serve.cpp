#include "host/commands/serve.hpp"

#include "base/data_mgr.hpp"
#include "base/text.hpp"
#include "host/commands/tale.hpp"

#include <fmt/core.h>

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <istream>
#include <mutex>
#include <optional>
#include <random>
#include <set>

namespace kx::host {

namespace {

/// Shows what the log gets, too, once the server is up. The log alone says where in the code an error arose, and has
/// each thread's word on a command.
class Console : public platform::Logger {
 public:
  std::atomic<bool> isShown = false;

  void log(Level level, std::string_view channel, std::string_view text) override {
    mFile->log(level, channel, text);
    if (!isShown || level == Level::Info) return;
    const std::string line(text.substr(0, text.find('\n')));
    const std::lock_guard lock(mMutex);
    if (mShown.size() > 100) mShown.clear();
    if (mShown.insert(line).second) fmt::print("{}\n", line);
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

pthread_t gReader;  // of the commands
volatile sig_atomic_t gIsOver = 0;

/// The reader may be waiting for a line, so the input ends. Any thread may be the one that hears the signal.
void end(int signal) {
  gIsOver = 1;
  const int nothing = open("/dev/null", O_RDONLY);
  dup2(nothing, STDIN_FILENO);
  close(nothing);
  if (!pthread_equal(pthread_self(), gReader)) pthread_kill(gReader, signal);
}

void endOnSignals() {
  gReader = pthread_self();
  struct sigaction action {};
  action.sa_handler = &end;
  for (const int signal : {SIGTERM, SIGINT}) sigaction(signal, &action, nullptr);
}

}  // namespace

/// The level of "play(3)"; nothing for any other command, and 0 for a level that is no number.
static std::optional<int> levelOf(std::string_view command) {
  constexpr std::string_view kPlay = "play(";
  if (!command.starts_with(kPlay) || !command.ends_with(")")) return {};
  return readWholeNumber<int>(command.substr(kPlay.size(), command.size() - kPlay.size() - 1)).value_or(0);
}

void serve(std::istream& commands) {
  endOnSignals();
  Console console;
  const auto channel = std::make_shared<ChannelService>();
  Server server(*channel, console, {});
  std::optional<Tale> tale;
  const auto play = [&](int levelId) {
    const settings::ChapterRow* const level = settings::Chapter.find(levelId);
    if (level == nullptr) return fmt::print("The levels are 1 to 180 and, harder, 1001 to 1180.\n");
    console.isShown = false;  // the story tells enough
    try {
      if (!tale) tale.emplace(server, channel, console, std::random_device()());
      tale->tell(*level);
      fmt::print("{} has {} silver.\n", tale->hero(), textOf(data_mgr::get("player_infor")->get("money")));
    } catch (const std::exception& error) {
      fmt::print("{}\n", error.what());
      tale.reset();  // he logs in again
    }
    console.isShown = true;
  };
  fmt::print("A server with {} threads is running at port {}. It takes commands: play(3), rl(), list(). Ctrl-D ends "
             "it.\n",
             server.threads().size(), server.port());
  std::fflush(stdout);
  console.isShown = true;
  for (std::string command; std::getline(commands, command) && !gIsOver;) {
    console.beginCommand();
    if (const auto level = levelOf(command))
      play(*level);
    else if (!command.empty())
      server.threads().run(command);
    std::fflush(stdout);
  }
}

}  // namespace kx::host
