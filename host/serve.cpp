#include "host/serve.hpp"

#include "base/patch.hpp"
#include "host/server/server.hpp"

#include <fmt/core.h>

#include <atomic>
#include <istream>

namespace kx::host {

namespace {

/// Shows what the log gets, too, once the server is up.
class Console : public platform::Logger {
 public:
  std::atomic<bool> isShown = false;

  void log(Level level, std::string_view channel, std::string_view text) override {
    mFile->log(level, channel, text);
    if (isShown && level != Level::Info) fmt::print("{}\n", text);
  }
  std::string callStack() override { return mFile->callStack(); }

 private:
  std::unique_ptr<platform::Logger> mFile = makeLogger("log/server.log");
};

}  // namespace

/// Waits until every thread has done what it had to do.
static void await(ScriptThreads& threads) {
  for (std::size_t at = 0; at < threads.size(); ++at) {
    std::promise<void> reached;
    threads[at].post([&] { reached.set_value(); });
    reached.get_future().get();
  }
}

void serve(std::istream& commands) {
  Console console;
  const ChannelService channel;
  Server server(channel, console, {});
  ScriptThreads& threads = server.threads();
  fmt::print("A server with {} threads is running at port {}. It takes commands: reload(\"fight.fight\"), rl(), list()\n",
             threads.size(), server.port());
  std::fflush(stdout);
  console.isShown = true;
  for (std::string command; std::getline(commands, command);) {
    if (command.empty()) continue;
    threads[0].post([&] { patch::runCommand(command); });
    await(threads);
    await(threads);  // what the command has given the others to do
    std::fflush(stdout);
  }
}

}  // namespace kx::host
