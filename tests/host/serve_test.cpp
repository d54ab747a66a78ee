#include "host/commands/serve.hpp"

#include "support/stranger.hpp"
#include "support/test_folder.hpp"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <signal.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

#include <iostream>
#include <sstream>
#include <thread>

namespace kx::host {
namespace {

using test::message, test::Stranger;

TEST(Serve, RunsCommandsAndKeepsThePlayer) {
  std::istringstream commands("rl()\n\nsing()\nplay(1)\nrl()\nplay(2)\nplay(0)\n");
  testing::internal::CaptureStdout();
  serve(commands);
  const std::string output = testing::internal::GetCapturedStdout();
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
  EXPECT_EQ(count("HttpClient close!\n"), 1) << "identical lines of all threads are shown once: " << output;
}

/// Even while it is blocked reading a command.
TEST(Serve, StopsOnSignals) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  for (const int signal : {SIGTERM, SIGINT})
    EXPECT_EXIT(
        {
          dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
          int ends[2];
          dup2(pipe(ends) == 0 ? ends[0] : -1, STDIN_FILENO);
          const std::jthread operator_([signal] {
            std::this_thread::sleep_for(std::chrono::seconds(1));
            kill(getpid(), signal);
          });
          serve(std::cin);
          std::exit(0);
        },
        testing::ExitedWithCode(0), "");
}

/// Both ends of what a server prints.
struct Output {
  int read, write;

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

/// The program `kx serve` as a process of its own.
class Served {
 public:
  explicit Served(const Output& output, bool isUnderNohup = false) {
    const Output commands = Output::pipe();
    mProcess = fork();
    if (mProcess == 0) {
      dup2(commands.read, STDIN_FILENO);
      dup2(output.write, STDOUT_FILENO);
      signal(SIGHUP, isUnderNohup ? SIG_IGN : SIG_DFL);  // the tests may run under `nohup` themselves
      if (isUnderNohup) dup2(open("/dev/null", O_WRONLY), STDIN_FILENO);
      if (chdir(mFolder.path().c_str()) == 0) execl(KX_BINARY_DIR "/kx", "kx", "serve", nullptr);
      _exit(1);
    }
    close(commands.read);
    mCommands = commands.write;
    std::string line;
    for (char c = 0; c != '\n' && ::read(output.read, &c, 1) == 1;) line += c;
    const std::string_view before = "on port ";
    mPort = static_cast<std::uint16_t>(std::stoi(line.substr(line.find(before) + before.size())));
  }
  ~Served() {
    close(mCommands);
    if (mProcess != 0) kill(mProcess, SIGKILL);
  }

  /// Sends each thread an invalid message, which is logged.
  void annoy() {
    for (int thread = 0; thread < 4; ++thread) {
      Stranger stranger(mPort);
      stranger.send(message("Login", record({{"userName", thread}})));
      EXPECT_EQ(stranger.answer(), "closed");
    }
  }
  /// How it ends after a signal.
  std::string end(int signal, int seconds = 30) {
    kill(mProcess, signal);
    int status = 0;
    for (int wait = 0; waitpid(mProcess, &status, WNOHANG) == 0; ++wait) {
      if (wait == 10 * seconds) return "it runs on";
      usleep(100'000);
    }
    mProcess = 0;
    return WIFEXITED(status) && WEXITSTATUS(status) == 0 ? "in order" : "in disorder";
  }

 private:
  const test::TestFolder mFolder;
  pid_t mProcess;
  int mCommands;
  std::uint16_t mPort;
};

TEST(Serve, DoesNotWaitForAnybodyToReadItsOutput) {
  const std::string page(4096, '.');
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
    Served server(output);
    leaveIt(output);
    for (int time = 0; time < 2; ++time) EXPECT_NO_THROW(server.annoy());
    EXPECT_EQ(server.end(signal), "in order");
  }
}

TEST(Serve, StaysWhenItsTerminalIsClosedUnderNohup) {
  Served server(Output::pipe(), true);
  EXPECT_EQ(server.end(SIGHUP, 2), "it runs on");
  EXPECT_EQ(server.end(SIGTERM), "in order");
}

}  // namespace
}  // namespace kx::host
