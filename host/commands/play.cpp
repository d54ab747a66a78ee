#include "host/commands/play.hpp"

#include "host/commands/tale.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/core.h>

#include <unistd.h>

#include <csignal>

namespace kx::host {

namespace {

/// A server and a hero. The server's clock stands still, so that the result doesn't depend on how fast this machine is.
struct Game {
  explicit Game(std::uint64_t given)
      : seed(given), server(*channel, *logger, {.seed = seed, .clock = &clock}), tale(server, channel, *logger, seed) {
    std::signal(SIGPIPE, SIG_DFL);  // nobody else plays here, so `kx play | head` ends with its reader
  }

  /// The random numbers differ by level; the hero doesn't.
  void tell(const settings::ChapterRow& level) {
    server.threads()[0].post([dice = Random(seed + level.id)] { Layer::current().random() = dice; });
    tale.tell(level);
  }

  const std::uint64_t seed;
  RestingClock clock{2'000'000'000};  // later than any time that the hero reaches
  std::unique_ptr<platform::Logger> logger = makeLastRunLogger("log/play.log");
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
  Server server;
  Tale tale;
};

}  // namespace

/// Prints the commands to continue with the same hero, or to repeat the battle. The last story level is followed by the
/// first elite level. Prints nothing if only stdout is redirected to a file.
static void invite(int levelId, std::uint64_t seed) {
  if (isatty(STDERR_FILENO) != 0 && isatty(STDOUT_FILENO) == 0) return;
  std::fflush(stdout);
  const int nextId = levelId == settings::kLevels ? settings::eliteOf(1) : levelId + 1;
  if (const settings::ChapterRow* next = settings::Chapter.find(nextId))
    fmt::print(stderr, "The story goes on:     build/kx play {} {}   {}\n", next->id, seed, next->name.shown);
  fmt::print(stderr, "The same battle again: build/kx play {} {}\n", levelId, seed);
}

void playTour() {
  constexpr std::uint64_t kSeed = 754;  // a close battle
  Game game(kSeed);
  game.tell(settings::Chapter[1]);
  fmt::print(
      "\nThat was a server with {} threads and a client, on this machine. build/kx serve runs a server that stays up,\n"
      "and can load new code while you play on it.\n\n",
      game.server.threads().size());
  invite(1, kSeed);
}

bool playLevel(int levelId, std::uint64_t seed) {
  Game game(seed);
  const settings::ChapterRow* level = settings::Chapter.find(levelId);
  if (level == nullptr) return false;
  game.tell(*level);
  fmt::print("\n");
  invite(levelId, seed);
  return true;
}

}  // namespace kx::host
