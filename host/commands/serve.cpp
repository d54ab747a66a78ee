#include "host/commands/serve.hpp"

#include "host/server/server.hpp"

#include <fmt/core.h>

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <istream>

namespace kx::host {

namespace {

/// Shows what the log gets, too, once the server is up; the log alone says where in the code an error arose.
class Console : public platform::Logger {
 public:
  std::atomic<bool> isShown = false;

  void log(Level level, std::string_view channel, std::string_view text) override {
    mFile->log(level, channel, text);
    if (isShown && level != Level::Info) fmt::print("{}\n", text.substr(0, text.find('\n')));
  }
  std::string callStack() override { return mFile->callStack(); }

 private:
  std::unique_ptr<platform::Logger> mFile = makeLogger("log/server.log");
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

void serve(std::istream& commands) {
  endOnSignals();
  Console console;
  const ChannelService channel;
  Server server(channel, console, {});
  ScriptThreads& threads = server.threads();
  fmt::print("A server with {} threads is running at port {}. It takes commands: reload(\"fight.fight\"), rl(), list()\n",
             threads.size(), server.port());
  std::fflush(stdout);
  console.isShown = true;
  for (std::string command; std::getline(commands, command) && !gIsOver;) {
    if (!command.empty()) threads.run(command);
    std::fflush(stdout);
  }
}

}  // namespace kx::host
