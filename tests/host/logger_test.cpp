#include "host/services.hpp"
#include "support/test_folder.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

using Level = platform::Logger::Level;

TEST(Logger, KeepsTheLogsOfEarlierRuns) {
  const test::TestFolder folder;
  const auto lineOf = [&](const char* name) {
    std::string line;
    std::ifstream file(folder / name);
    std::getline(file, line);
    return line.substr(std::min(line.size(), line.find(' ') + 1));
  };
  for (const char* run : {"first", "second", "third"}) makeLogger(folder / "a.log")->log(Level::Info, "RUN", run);
  EXPECT_EQ(lineOf("a.log"), "RUN info: third");
  EXPECT_EQ(lineOf("a.1.log"), "RUN info: first");
  EXPECT_EQ(lineOf("a.2.log"), "RUN info: second");
}

TEST(Logger, SaysOnceThatTheDiskIsFull) {
  const auto logger = makeLogger("/dev/full");
  testing::internal::CaptureStderr();
  for (int line = 0; line < 3; ++line) logger->log(Level::Info, "RUN", "lost");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "/dev/full lacks lines: No space left on device\n");
}

}  // namespace
}  // namespace kx::host
