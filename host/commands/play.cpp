#include "host/commands/play.hpp"

#include "host/commands/tale.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/core.h>

#include <unistd.h>

namespace kx::host {

namespace {

/// A server whose clock stands still, so that nothing hangs on how long a battle takes here, and a hero in its game.
struct Game {
  explicit Game(std::uint64_t given)
      : seed(given), server(*channel, *logger, {.seed = seed, .clock = &clock}), tale(server, channel, *logger, seed) {}

  /// The hero is the same at each level, his luck isn't.
  void tell(const settings::ChapterRow& level) {
    server.threads()[0].post([dice = Random(seed + level.id)] { Layer::current().random() = dice; });
    tale.tell(level);
  }

  const std::uint64_t seed;
  RestingClock clock{2'000'000'000};  // long after all that he lives through
  std::unique_ptr<platform::Logger> logger = makeLastRunLogger("log/play.log");
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
  Server server;
  Tale tale;
};

}  // namespace

/// The same hero goes on, as the seed makes him; behind the last level the story begins anew, and is harder. Who sits
/// at a terminal and has it written to a file has no use for this.
static void invite(int levelId, std::uint64_t seed) {
  if (isatty(STDERR_FILENO) != 0 && isatty(STDOUT_FILENO) == 0) return;
  std::fflush(stdout);
  const int nextId = levelId == settings::kLevels ? settings::eliteOf(1) : levelId + 1;
  if (const settings::ChapterRow* next = settings::Chapter.find(nextId))
    fmt::print(stderr, "The story goes on:     build/kx play {} {}   {}\n", next->id, seed, next->name.shown);
  fmt::print(stderr, "The same battle again: build/kx play {} {}\n", levelId, seed);
}

void playTour() {
  constexpr std::uint64_t kSeed = 115;  // a close battle
  Game game(kSeed);
  game.tell(settings::Chapter[1]);
  fmt::print(
      "\nThat was a server with {} threads and a client, on this machine. One that stays up, and takes new code\n"
      "while you play on it, is build/kx serve.\n\n",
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
