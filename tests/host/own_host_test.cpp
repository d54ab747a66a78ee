#include "support/test_folder.hpp"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <iterator>

namespace kx::host {
namespace {

namespace fs = std::filesystem;

/// What stands in the README as code of this language.
std::string fromReadme(const std::string& language) {
  std::ifstream file(KX_SOURCE_DIR "/README.md");
  const std::string text(std::istreambuf_iterator<char>(file), {});
  const std::string fence = "```" + language + "\n";
  const std::size_t begin = text.find(fence) + fence.size();
  return text.substr(begin, text.find("```", begin) - begin);
}

std::string readLine(std::FILE* from) {
  std::string line;
  for (int c = std::fgetc(from); c != EOF && c != '\n'; c = std::fgetc(from)) line += static_cast<char>(c);
  return line;
}

/// Somebody installs the layer, builds a host in a folder of his own, and gives it new code.
TEST(OwnHost, IsBuiltAndRunsAsTheReadmeSays) {
  const test::TestFolder folder;
  folder.write("main.cpp", fromReadme("cpp"));
  folder.write("CMakeLists.txt", fromReadme("cmake"));
  const std::string build = "exec > " + folder / "log" + " 2>&1; cmake --install " KX_BINARY_DIR " --prefix " +
                            folder / "kx" + " && cd " + folder.path() +
                            " && cmake -B . -D CMAKE_PREFIX_PATH=$PWD/kx -D CMAKE_CXX_COMPILER=" KX_CXX
                            " && cmake --build .";
  ASSERT_EQ(std::system(build.c_str()), 0) << std::ifstream(folder / "log").rdbuf();

  ASSERT_EQ(mkfifo((folder / "commands").c_str(), 0600), 0);
  const auto start = std::chrono::steady_clock::now();
  const std::string run = "cd /; exec " + folder / "own_host" + " < " + folder / "commands" + " 2> " + folder / "log";
  std::FILE* const output = popen(run.c_str(), "r");
  std::ofstream commands(folder / "commands");
  const std::string said = readLine(output);
  for (int line = 2; line <= 4; ++line) EXPECT_EQ(readLine(output), said);  // two threads, each every second
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));

  fs::last_write_time(folder / "kx/lib/kx/modules/base/time_mgr.so", fs::file_time_type::clock::now());
  commands << "rl()\n";
  commands.close();
  int reloads = 0, patches = 0;
  while (!std::feof(output)) {
    const std::string line = readLine(output);
    reloads += line == " >> reload base.time_mgr";
    patches += line.starts_with("Patch value kx::time_mgr::");
  }
  EXPECT_EQ(pclose(output), 0);
  EXPECT_EQ(reloads, 2);
  EXPECT_GT(patches, 0);
}

}  // namespace
}  // namespace kx::host
