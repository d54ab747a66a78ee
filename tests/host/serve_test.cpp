/*
 * Tests `serve` in two ways: inside the test process, with commands from a memory stream and
 * captured output, and as a separate program whose input and output are pipes or terminals.
 * `Served` starts that program, learns its port from what it prints and kills it at the end if it
 * still runs. `annoy` then provokes log lines through the port, so a server that blocks on its
 * output would fail to answer. How the process ends shows whether it stopped in order.
 */
#include "host/commands/serve.hpp"

#include "support/stranger.hpp"
#include "support/test_folder.hpp"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <pty.h>
#include <signal.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

#include <thread>

namespace kx::host {
namespace {

using test::message, test::Stranger;

// The stream reads directly from `lines`, which is a copy because `fmemopen` needs a writable
// buffer. The end of the text ends `serve`.
std::string outputOf(std::string lines) {
  std::FILE* const commands = fmemopen(lines.data(), lines.size(), "r");
  testing::internal::CaptureStdout();
  serve(commands);
  std::fclose(commands);
  return testing::internal::GetCapturedStdout();
}

TEST(Serve, RunsCommandsAndKeepsThePlayer) {
  // The empty line and the spaces around ` play(2)` must not matter. Three levels are asked for,
  // but only two pay silver: `play(0)` gets the message about the range.
  const std::string output = outputOf("rl()\n\nsing()\nplay(1)\nrl() \n play(2)\nplay(0)\ndump()");
  const auto count = [&](std::string_view text) {
    int found = 0;
    for (std::size_t at = output.find(text); at != std::string::npos; at = output.find(text, at + 1)) ++found;
    return found;
  };
#ifdef KX_RELOADS
  EXPECT_EQ(count("No module file has changed.\n"), 2) << output;
#else
  EXPECT_EQ(count("Nothing is reloaded: "), 2) << output;
#endif
  EXPECT_EQ(count("no such command: sing()\n"), 1) << output;
  EXPECT_EQ(count(" silver.\n"), 2) << output;
  EXPECT_EQ(count("Levels are 1 to 180"), 1) << output;
  EXPECT_EQ(count("network.msghandler.CMsgHandler "), 1) << "the whole report of the instances: " << output;
  EXPECT_EQ(count("HttpClient close!\n"), 1) << "identical lines of all threads are shown once: " << output;
}

TEST(Serve, PlaysOnAfterTheLastLevel) {
  // There is no level after 180, so neither playing it again nor going back to 3 may look for a
  // missing row.
  const std::string output = outputOf("play(180)\nplay(180)\nplay(3)");
  EXPECT_EQ(output.find("no row"), std::string::npos) << output;
}

/// Even while it is blocked reading a command.
TEST(Serve, StopsOnSignals) {
  // The threadsafe style starts the test program anew for the child instead of going on in a fork
  // of a process that may have threads.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  for (const int signal : {SIGTERM, SIGINT})
    EXPECT_EXIT(
        {
          dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
          int ends[2];
          dup2(pipe(ends) == 0 ? ends[0] : -1, STDIN_FILENO);
          const std::jthread operator_([signal] {
            // Leaves `serve` time to block on its input. The write end of the pipe stays open but
            // nothing is written, so only the signal can end it.
            std::this_thread::sleep_for(std::chrono::seconds(1));
            kill(getpid(), signal);
          });
          serve(stdin);
          std::exit(0);
        },
        testing::ExitedWithCode(0), "");
}

/// Both ends of what a server prints.
struct Output {
  // Both are -1 if creating them failed. For a terminal, `read` is the master and `write` the side
  // that a program uses.
  int read, write;

  // The ends are closed on `execl`, so a started program holds just the copies made by `dup2`.
  // Otherwise its own copy of the write end would keep its input from ending.
  static Output pipe() {
    int ends[2];
    return pipe2(ends, O_CLOEXEC) == 0 ? Output{ends[0], ends[1]} : Output{-1, -1};
  }
  static Output terminal() {
    const int master = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
    if (grantpt(master) != 0 || unlockpt(master) != 0) return {-1, -1};
    return {master, open(ptsname(master), O_RDWR | O_NOCTTY | O_CLOEXEC)};
  }
};

/// Reads until the text has appeared, for at most a minute.
std::string readUntil(std::string_view text, int from) {
  // Reading single bytes leaves what follows the text for the next call, which `readPort` relies
  // on. If the text doesn't come, the result is what was read until then.
  std::string all;
  pollfd input{from, POLLIN, 0};
  for (char c = 0; all.find(text) == std::string::npos && poll(&input, 1, 60'000) == 1 && ::read(from, &c, 1) == 1;)
    all += c;
  return all;
}

/// Reads the first line of a server and returns its port.
std::uint16_t readPort(int from) {
  readUntil("on port ", from);
  // From "12345." `std::stoi` takes the digits and ignores the full stop. It throws if no number
  // arrived.
  return static_cast<std::uint16_t>(std::stoi(readUntil(".", from)));
}

/// Sends each thread of a server an invalid message, which is logged.
void annoy(std::uint16_t port) {
  for (int thread = 0; thread < 4; ++thread) {
    Stranger stranger(port);
    // The user name is a number instead of a text. The answer "closed" shows that the server still
    // handles connections.
    stranger.send(message("Login", record({{"userName", thread}})));
    EXPECT_EQ(stranger.answer(), "closed");
  }
}

/// The program `kx serve` as a process of its own.
class Served {
 public:
  // Takes over both ends of `commands`, while `output` stays with the caller. Returns once the
  // server has printed its port.
  Served(const Output& output, const Output& commands, bool ignoresHangup = false) : mCommands(commands.write) {
    mProcess = fork();
    if (mProcess == 0) {
      dup2(commands.read, STDIN_FILENO);
      dup2(output.write, STDOUT_FILENO);
      signal(SIGHUP, ignoresHangup ? SIG_IGN : SIG_DFL);  // the tests may run under `nohup` themselves
      if (chdir(mFolder.path().c_str()) == 0) execl(KX_BINARY_DIR "/kx", "kx", "serve", nullptr);
      // Reached only if the folder or the program can't be used. `_exit` skips the exit handlers
      // and buffers inherited from the tests.
      _exit(1);
    }
    close(commands.read);
    port = readPort(output.read);
  }
  ~Served() {
    endInput();
    if (mProcess > 0) kill(mProcess, SIGKILL);
  }

  // A second call, as by the destructor, closes -1, which does nothing, rather than a descriptor
  // that has been reused.
  void endInput() { close(std::exchange(mCommands, -1)); }
  /// How it ends after a signal; 0 sends none.
  std::string end(int signal, int seconds = 30) {
    if (mProcess <= 0) return "earlier";  // `kill` would end the tests
    kill(mProcess, signal);
    int status = 0;
    // Looks every 100 ms, so 30 seconds are 300 rounds. After "it runs on" the process is kept,
    // and `end` can be called again with another signal.
    for (int wait = 0; waitpid(mProcess, &status, WNOHANG) == 0; ++wait) {
      if (wait == 10 * seconds) return "it runs on";
      usleep(100'000);
    }
    // The process has been reaped, so the destructor must not signal its id any more.
    mProcess = 0;
    return WIFEXITED(status) && WEXITSTATUS(status) == 0 ? "in order" : "in disorder";
  }

  std::uint16_t port;

 private:
  const test::TestFolder mFolder;
  pid_t mProcess;
  int mCommands;
};

TEST(Serve, DoesNotWaitForAnybodyToReadItsOutput) {
  const std::string page(4096, '.');
  // `poll` reports room in a pipe only if a page of 4096 bytes fits, so filling it doesn't block
  // the test itself.
  const auto fill = [&](const Output& output) {
    pollfd room{output.write, POLLOUT, 0};
    while (poll(&room, 1, 0) == 1) EXPECT_GT(write(output.write, page.data(), page.size()), 0);
  };
  const auto stop = [](const Output& output) { EXPECT_EQ(tcflow(output.write, TCOOFF), 0); };
  const auto leave = [](const Output& output) {
    close(output.write);
    close(output.read);
  };
  const struct {
    const char* what;
    Output output;
    std::function<void(const Output&)> leave;
    int signal;
  } cases[] = {
      {"a full pipe", Output::pipe(), fill, SIGTERM},
      {"a pipe that is closed, as by `head -1`", Output::pipe(), leave, SIGINT},
      {"a terminal that is stopped with Ctrl-S", Output::terminal(), stop, SIGTERM},
      {"a terminal that is closed", Output::terminal(), leave, SIGHUP},
  };
  for (const auto& [what, output, leaveIt, signal] : cases) {
    SCOPED_TRACE(what);
    Served server(output, Output::pipe());
    // Only now, because the constructor of `Served` has to read the port from this output.
    leaveIt(output);
    for (int time = 0; time < 2; ++time) EXPECT_NO_THROW(annoy(server.port));
    EXPECT_EQ(server.end(signal), "in order");
  }
}

TEST(Serve, EndsWithItsInput) {
  Served server(Output::pipe(), Output::pipe());
  server.endInput();
  EXPECT_EQ(server.end(0), "in order");
}

TEST(Serve, RunsWithoutAnOperator) {
  const auto closedTerminal = [] {
    const Output terminal = Output::terminal();
    close(terminal.read);
    return terminal.write;
  };
  // Unlike the closed pipe in `EndsWithItsInput`, these inputs must not end the server.
  const struct {
    const char* what;
    int input;
    bool ignoresHangup;
  } cases[] = {
      {"/dev/null, as from a service manager", open("/dev/null", O_RDONLY), false},
      {"an input that can't be read, as from `nohup`", open("/dev/null", O_WRONLY), true},
      {"a terminal that was closed", closedTerminal(), true},
  };
  for (const auto& [what, input, ignoresHangup] : cases) {
    SCOPED_TRACE(what);
    Served server(Output::pipe(), {input, -1}, ignoresHangup);
    EXPECT_EQ(server.end(ignoresHangup ? SIGHUP : 0, 1), "it runs on");
    EXPECT_EQ(server.end(SIGTERM), "in order");
  }
}

/// In the terminal of a shell, where `stty tostop` stops what writes in the background.
TEST(Serve, RunsInTheBackground) {
  const test::TestFolder folder;
  int terminal = -1;
  // The shell gets the new terminal as its controlling terminal, which job control needs.
  const pid_t shell = forkpty(&terminal, nullptr, nullptr, nullptr);
  if (shell == 0) {
    if (chdir(folder.path().c_str()) == 0) execl("/bin/sh", "sh", "-i", nullptr);
    _exit(1);
  }
  const auto type = [&](const std::string& keys) { EXPECT_GT(write(terminal, keys.data(), keys.size()), 0); };
  // The echo of the typed keys lacks "no such command: ", so only the server's answer ends the
  // wait.
  const auto sing = [&] {
    type("fg\nsing()\n");
    readUntil("no such command: sing()", terminal);
  };
  type("stty tostop; '" KX_BINARY_DIR "/kx' serve &\n");
  const std::uint16_t port = readPort(terminal);
  sleep(1);
  EXPECT_NO_THROW(annoy(port));
  sing();
  type("\x1a");  // Ctrl-Z
  // The shell prints this once it has control again and can take `bg`.
  readUntil("Stopped", terminal);
  type("bg\n");
  sleep(1);
  EXPECT_NO_THROW(annoy(port));
  sing();
  type("\x04");  // Ctrl-D
  type("echo it has ended with $?\n");
  // The terminal echoes the typed line with `$?`, so this text appears only when the shell prints
  // the exit status.
  const std::string end = "it has ended with 0";
  EXPECT_TRUE(readUntil(end, terminal).ends_with(end));
  // Hangs up the terminal, which ends the shell, so that `waitpid` returns.
  close(terminal);
  waitpid(shell, nullptr, 0);
}

}  // namespace
}  // namespace kx::host
