#include "host/services.hpp"
#include "support/test_folder.hpp"

#include <fmt/chrono.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

namespace kx::host {
namespace {

using Level = platform::Logger::Level;

/// The only line of a log, without its date and time.
std::string lineOf(const std::string& fileName) {
  std::ifstream file(fileName);
  std::string date, time, line;
  file >> date >> time >> std::ws;
  std::getline(file, line);
  EXPECT_EQ(date, fmt::format("{:%Y-%m-%d}", fmt::localtime(std::time(nullptr)))) << "(or it was midnight)";
  EXPECT_EQ(file.peek(), EOF);
  return line;
}

TEST(Logger, KeepsTheLogsOfEarlierRuns) {
  const test::TestFolder folder;
  for (const char* run : {"first", "second", "third"}) makeLogger(folder / "a.log")->log(Level::Info, "RUN", run);
  EXPECT_EQ(lineOf(folder / "a.log"), "RUN info: third");
  EXPECT_EQ(lineOf(folder / "a.1.log"), "RUN info: first");
  EXPECT_EQ(lineOf(folder / "a.2.log"), "RUN info: second");
}

TEST(Logger, KeepsOnlyTheLastRun) {
  const test::TestFolder folder;
  const std::string file = folder / "log/a.log";
  for (const char* run : {"first", "second", "third"}) makeLastRunLogger(file)->log(Level::Info, "RUN", run);
  EXPECT_EQ(lineOf(file), "RUN info: third");

  const auto longRun = makeLastRunLogger(file);
  makeLastRunLogger(file)->log(Level::Info, "RUN", "at the same time");
  longRun->log(Level::Info, "RUN", "long");
  EXPECT_EQ(lineOf(file), "RUN info: long");
  makeLastRunLogger(file + "/no folder/a.log")->log(Level::Info, "RUN", "lost");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "log"), {}), 1);
}

/// The disk is full after some lines.
TEST(Logger, ReportsAFullDiskOnce) {
  const test::TestFolder folder;
  const std::string file = folder / "a.log";
  const auto logger = makeLogger(file);
  rlimit before{};
  getrlimit(RLIMIT_FSIZE, &before);
  const rlimit full{1000, before.rlim_max};
  signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  testing::internal::CaptureStderr();
  for (int line = 0; line < 100; ++line) logger->log(Level::Info, "RUN", "lost");
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_EQ(testing::internal::GetCapturedStderr(), file + " is incomplete: File too large\n");
}

}  // namespace
}  // namespace kx::host
