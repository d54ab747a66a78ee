#include "host/commands/serve.hpp"

#include "host/server/server.hpp"

#include <fmt/core.h>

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

}  // namespace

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
    if (!command.empty()) threads.run(command);
    std::fflush(stdout);
  }
}

}  // namespace kx::host
