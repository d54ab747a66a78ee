/*
 * Checks the loggers of the host: which files remain after several runs, what happens when a file
 * is emptied, shared or can't grow, and whether call stacks can be resolved. For stderr, several
 * threads write at once through loggers of their own, and their lines must stay whole without
 * waiting for a slow reader. Most tests read the result back from a temporary folder with
 * lineOf(), which also fails if there is more than one line.
 */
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
  // If the file is missing, the date stays empty and the check of it fails.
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
  // Each logger is destroyed before the next is made, as if the program had ended.
  for (const char* run : {"first", "second", "third"}) makeLogger(folder / "a.log")->log(Level::Info, "RUN", run);
  EXPECT_EQ(lineOf(folder / "a.log"), "RUN info: third");
  // Older logs are numbered by age: 1 is the oldest, and the latest run has the name without a
  // number.
  EXPECT_EQ(lineOf(folder / "a.1.log"), "RUN info: first");
  EXPECT_EQ(lineOf(folder / "a.2.log"), "RUN info: second");
}

TEST(Logger, KeepsOnlyTheLastRun) {
  const test::TestFolder folder;
  const std::string file = folder / "log/a.log";
  for (const char* run : {"first", "second", "third"}) makeLastRunLogger(file)->log(Level::Info, "RUN", run);
  EXPECT_EQ(lineOf(file), "RUN info: third");

  // Two runs share the file here. The one that is still running keeps it, and the line of the
  // short one is gone.
  const auto longRun = makeLastRunLogger(file);
  makeLastRunLogger(file)->log(Level::Info, "RUN", "at the same time");
  longRun->log(Level::Info, "RUN", "long");
  EXPECT_EQ(lineOf(file), "RUN info: long");
  // A file can't be a folder, so this log can't be created. Logging must go on without an
  // exception and leave no other file behind.
  makeLastRunLogger(file + "/no folder/a.log")->log(Level::Info, "RUN", "lost");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "log"), {}), 1);
}

TEST(Logger, ItsFileCanBeEmptiedMeanwhile) {
  const test::TestFolder folder;
  const std::string file = folder / "a.log";
  const auto logger = makeLogger(file);
  logger->log(Level::Info, "RUN", "before");
  // The logger still has the file open. If it went on at its old position, the gap before the new
  // line would be filled with zero bytes.
  std::filesystem::resize_file(file, 0);
  logger->log(Level::Info, "RUN", "after");
  EXPECT_EQ(lineOf(file), "RUN info: after");
}

[[gnu::noinline]] static std::string logCallStack() { return makeLogger()->callStack(); }
// Adding to the result keeps work to do after the call, so it can't become a tail call that
// removes this function from the stack. Inlining would remove it too.
[[gnu::noinline]] static std::string callFromHere() { return logCallStack() + "\n"; }

/// The loader doesn't know the names of the program's functions.
TEST(Logger, WritesCallersForAddr2line) {
  std::istringstream stack(callFromHere());
  std::string caller;
  std::getline(stack, caller);
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
  EXPECT_TRUE(caller.starts_with("    " + program.filename().string() + " 0x")) << caller;
  // The line from the stack is the file name and the address, so it can directly follow the option
  // -e. The name has no folder, hence the cd. With -f the function's name is printed first, which
  // is the line read below.
  const std::string command = "cd '" + program.parent_path().string() + "' && addr2line -Cfe" + caller;
  std::FILE* const output = popen(command.c_str(), "r");
  char name[200] = "";
  EXPECT_NE(std::fgets(name, sizeof name, output), nullptr);
  EXPECT_EQ(pclose(output), 0);
  EXPECT_NE(std::string_view(name).find("callFromHere"), std::string_view::npos) << name;
}

/// Each thread of a host has a logger for stderr.
class StderrLoggers : public testing::Test {
 protected:
  void logInThreads(int lines, std::size_t size) {
    // The threads are joined when the vector is destroyed, so all lines have been logged when this
    // returns.
    std::vector<std::jthread> threads;
    for (const char letter : {'a', 'b', 'c', 'd'})
      threads.emplace_back([=] {
        const auto logger = makeLogger();
        for (int line = 0; line < lines; ++line) logger->log(Level::Info, "RUN", std::string(size, letter));
      });
  }
  void replaceStderr(int file) { dup2(file, STDERR_FILENO); }
  // Runs also after a failed assertion, so later tests get the real stderr back.
  ~StderrLoggers() override { dup2(mStderr, STDERR_FILENO); }

 private:
  int mStderr = dup(STDERR_FILENO);
};

TEST_F(StderrLoggers, DontMixTheirLines) {
  testing::internal::CaptureStderr();
  logInThreads(500, 300);
  std::istringstream log(testing::internal::GetCapturedStderr());
  int whole = 0;
  for (std::string line; std::getline(log, line);) {
    const std::size_t begin = line.find(": ") + 2;
    // A line counts if exactly 300 characters follow the prefix and all are the same letter. Four
    // threads with 500 lines each give 2000.
    whole += line.size() == begin + 300 && line.find_first_not_of(line.back(), begin) == std::string::npos;
  }
  EXPECT_EQ(whole, 2000);
}

/// It reads a page every 50 ms.
TEST_F(StderrLoggers, DontWaitForASlowReader) {
  int ends[2];
  ASSERT_EQ(pipe2(ends, O_CLOEXEC), 0);
  replaceStderr(ends[1]);
  const std::jthread reader([&](const std::stop_token& isOver) {
    // The lines hold at least 4 * 500 * 300 = 600,000 bytes. At 4096 bytes per 50 ms, reading them
    // would take over 7 seconds, far more than the second allowed below.
    for (char page[4096]; !isOver.stop_requested() && ::read(ends[0], page, sizeof page) > 0;)
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
  });
  const auto start = std::chrono::steady_clock::now();
  logInThreads(500, 300);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

/// The disk is full after some lines.
TEST(Logger, ReportsAFullDiskOnce) {
  const test::TestFolder folder;
  const std::string file = folder / "a.log";
  const auto logger = makeLogger(file);
  rlimit before{};
  getrlimit(RLIMIT_FSIZE, &before);
  // Only the soft limit is lowered, because a process without privileges couldn't raise the hard
  // one again.
  const rlimit full{1000, before.rlim_max};
  // By default this signal ends the process. When it is ignored, the write fails with an error
  // that the logger can report.
  signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  testing::internal::CaptureStderr();
  for (int line = 0; line < 100; ++line) logger->log(Level::Info, "RUN", "lost");
  // The limit is lifted before anything is checked, since it holds for all files of the process.
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_EQ(testing::internal::GetCapturedStderr(), file + " is incomplete: File too large\n");
}

}  // namespace
}  // namespace kx::host
