/*
 * Turns the command line into one of the program's commands and its result into an exit code: 0
 * for success, 1 for a failure and 2 for wrong usage. Before anything else, main makes sure that
 * the three standard streams are open. It then runs the command and checks that the output was
 * really written, because a full disk may show only when the buffer is flushed.
 */
#include "base/text.hpp"
#include "host/commands/dump.hpp"
#include "host/commands/play.hpp"
#include "host/commands/serve.hpp"
#include "host/commands/texts.hpp"

#include <fmt/ranges.h>

#include <fcntl.h>
#include <unistd.h>

#include <optional>
#include <random>
#include <span>
#include <string_view>
#include <vector>

namespace kx::host {

using Arguments = std::span<const std::string_view>;

static int play(Arguments arguments) {
  if (arguments.empty()) {
    playTour();
    return 0;
  }
  const auto level = readWholeNumber<int>(arguments[0]);
  // A seed that isn't given is drawn from 0 to 9999, short enough to type again for the same
  // battle.
  const auto seed = arguments.size() == 1 ? std::random_device()() % 10'000
                                          : readWholeNumber<std::uint64_t>(arguments[1]);
  // Unreadable numbers and a level that playLevel doesn't know both end at the usage text.
  if (level && seed && playLevel(*level, *seed)) return 0;
  fmt::print(stderr,
             "Usage: kx play LEVEL [SEED]. Levels are 1 to 180 and, harder, 1001 to 1180. SEED is a whole number.\n");
  return 2;
}

static int dump(Arguments arguments) {
  if (arguments.empty()) {
    printNames();
    return 0;
  }
  const std::string name(arguments[0]);
  // An unsuccessful dump gives 1, while an ID that can't be read is wrong usage and gives 2.
  if (arguments.size() == 1) return dump(name, {}) ? 0 : 1;
  if (const auto id = readWholeNumber<int>(arguments[1])) return dump(name, id) ? 0 : 1;
  fmt::print(stderr, "Usage: kx dump NAME [ID]. ID is a whole number.\n");
  return 2;
}

constexpr char kCommands[] =
    "kx play               a server, a client and a battle, on this machine\n"
    "kx play LEVEL [SEED]  a story level, 1 to 180; the same seed gives the same hero and battle\n"
    "kx serve              a server that reads commands such as rl(), until Ctrl-D or a signal ends it\n"
    "kx dump               the names of all design tables and settings records\n"
    "kx dump NAME [ID]     a table, a settings record, or a row of a table\n"
    "kx texts              all displayed texts, as a gettext template for the catalogue\n";

static int run(Arguments words) {
  // No words at all count as a request for help. The check also matters below, as subspan(1) of an
  // empty span is undefined.
  const std::string_view command = words.empty() ? "-h" : words[0];
  const Arguments arguments = words.empty() ? words : words.subspan(1);
  // A known command with a wrong number of arguments matches no branch and is reported like an
  // unknown one.
  if (command == "play" && arguments.size() <= 2) return play(arguments);
  if (command == "dump" && arguments.size() <= 2) return dump(arguments);
  if (command == "serve" && arguments.empty()) {
    serve(stdin);
    // Without this, main would find the old error and report incomplete output.
    std::clearerr(stdout);  // a server can outlive its terminal
  } else if (command == "texts" && arguments.empty()) {
    printTexts();
  } else if (command == "-h" || command == "--help") {
    fmt::print("{}", kCommands);
  } else {
    fmt::print(stderr, "Unknown command \"{}\". The commands are:\n{}", fmt::join(words, " "), kCommands);
    return 2;
  }
  return 0;
}

/// Where one of the standard streams is closed, the next file that is opened would stand in its place.
static void openStandardStreams() {
  // open returns the lowest free descriptor. If 0 is closed, the first call fills it and the next
  // gives 3 or more, which ends the loop and is closed as surplus.
  int file = open("/dev/null", O_RDWR);
  while (file >= 0 && file <= STDERR_FILENO) file = open("/dev/null", O_RDWR);
  close(file);
}

}  // namespace kx::host

int main(int argc, char** argv) {
  kx::host::openStandardStreams();
  const std::vector<std::string_view> words(argv + 1, argv + argc);
  try {
    const int result = kx::host::run(words);
    // Printed text can still be in the buffer, so a success counts only after flushing. ferror
    // also catches an earlier write that failed.
    if (std::fflush(stdout) == 0 && std::ferror(stdout) == 0) return result;
    fmt::print(stderr, "The output is incomplete: is the disk full?\n");
    return 1;
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
  }
}
