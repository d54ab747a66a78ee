#include "host/commands/serve.hpp"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <iostream>
#include <sstream>
#include <thread>

namespace kx::host {
namespace {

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

}  // namespace
}  // namespace kx::host
