#include "support/test_folder.hpp"

#include <fmt/core.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <iterator>

namespace kx::host {
namespace {

namespace fs = std::filesystem;

/// The first code block in this language below a heading of the README.
std::string fromReadme(const std::string& heading, const std::string& language) {
  std::ifstream file(KX_SOURCE_DIR "/README.md");
  const std::string text(std::istreambuf_iterator<char>(file), {});
  const std::string fence = "```" + language + "\n";
  const std::size_t begin = text.find(fence, text.find("## " + heading)) + fence.size();
  return text.substr(begin, text.find("```", begin) - begin);
}

std::string readLine(std::FILE* from) {
  std::string line;
  for (int c = std::fgetc(from); c != EOF && c != '\n'; c = std::fgetc(from)) line += static_cast<char>(c);
  return line;
}

/// A host with a module of its own, which is no part of the layer's namespace.
constexpr const char* kInn = R"(
#include "base/import.hpp"
#include "host/script_thread.hpp"
#include <iostream>

int main() {
  kx::host::ScriptThreads threads(2, {.setUp = [] { kx::import_("kx guests.greet"); }});
  for (std::string command; std::getline(std::cin, command);) threads.run(command);
}
)";
constexpr const char* kGreet = R"(
#include "base/tick_mgr.hpp"
#include "base/value.hpp"
#include <iostream>

static bool greet() {
  std::cout << "Welcome!" << std::endl;
  return true;
}

extern "C" kx::Value kx_module() {
  kx::tick_mgr::register_({}, 200, &greet);
  return kx::record();
}
)";
constexpr const char* kWithModule = R"(
add_executable(inn inn.cpp)
target_link_libraries(inn kx::host)
add_library(greet MODULE greet.cpp)
target_link_libraries(greet kx::kx)
set_target_properties(greet PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY kx/lib/kx/modules/guests)
)";

/// A program in the folder that reads commands and repeats a line.
class Program {
 public:
  Program(const test::TestFolder& folder, const std::string& name) {
    const std::string commands = folder / name + ".commands";
    EXPECT_EQ(mkfifo(commands.c_str(), 0600), 0);
    mOutput = popen(("cd /; exec " + folder / name + " < " + commands + " 2> " + folder / name + ".log").c_str(), "r");
    mCommands.open(commands);
    mRepeated = readLine(mOutput);
  }
  ~Program() {
    mCommands.close();
    while (!std::feof(mOutput)) readLine(mOutput);
    EXPECT_EQ(pclose(mOutput), 0);
  }

  const std::string& repeated() const { return mRepeated; }
  std::string next() { return readLine(mOutput); }
  /// Returns the first line of the answer.
  std::string reload() {
    mCommands << "rl()" << std::endl;
    std::string line = next();
    while (line == mRepeated) line = next();
    return line;
  }

 private:
  std::FILE* mOutput;
  std::ofstream mCommands;
  std::string mRepeated;
};

std::string lastLineOf(const std::string& command) {
  std::FILE* const output = popen(command.c_str(), "r");
  std::string last, next;
  while (!(next = readLine(output)).empty()) last = next;
  EXPECT_EQ(pclose(output), 0) << command;
  return last;
}

/// Installs the layer, builds the README's programs against it, and runs them. The first one is also reloaded.
TEST(OwnHost, BuildsAndRunsTheExamplesOfTheReadme) {
  const test::TestFolder folder;
  folder.write("main.cpp", fromReadme("A host in ten lines", "cpp"));
  std::string cmake = fromReadme("A host in ten lines", "cmake");
  for (const auto& [program, heading] : {std::pair("save", "Save a player"), {"battle", "Show a battle"}}) {
    folder.write(std::string(program) + ".cpp", fromReadme(heading, "cpp"));
    cmake += fmt::format("add_executable({0} {0}.cpp)\ntarget_link_libraries({0} kx::host)\n", program);
  }
  folder.write("CMakeLists.txt", cmake + kWithModule);
  folder.write("inn.cpp", kInn);
  folder.write("greet.cpp", kGreet);
  const std::string build =
      "exec > " + folder / "log" + " 2>&1; cmake --install '" KX_BINARY_DIR "' --prefix " + folder / "kx" + " && cd " +
      folder.path() + " && cmake -B . -D CMAKE_PREFIX_PATH=$PWD/kx -D CMAKE_CXX_COMPILER=" KX_CXX " && cmake --build .";
  ASSERT_EQ(std::system(build.c_str()), 0) << std::ifstream(folder / "log").rdbuf();

  const std::string back = lastLineOf("cd " + folder.path() + " && ./save 2>&1");
  EXPECT_TRUE(back.ends_with("又回到了江湖。")) << back;
  const std::string end = lastLineOf("cd " + folder.path() + " && ./battle 2>&1");
  EXPECT_TRUE(end == "赢了。" || end == "输了。") << end;

  const auto start = std::chrono::steady_clock::now();
  Program host(folder, "own_host");
  for (int line = 2; line <= 4; ++line) EXPECT_EQ(host.next(), host.repeated());  // two threads, each every second
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));

#ifdef KX_RELOADS
  Program inn(folder, "inn");
  EXPECT_EQ(inn.repeated(), "Welcome!");
  const std::string rebuild =
      "cd " + folder.path() + " && sed -i s/Welcome/Farewell/ greet.cpp && cmake --build . > log";
  ASSERT_EQ(std::system(rebuild.c_str()), 0);
  EXPECT_EQ(inn.reload(), " >> reload guests.greet");
  std::string greeting = inn.next();
  while (!greeting.ends_with('!') && !greeting.empty()) greeting = inn.next();
  EXPECT_EQ(greeting, "Farewell!");
  for (int line = 1; line <= 4; ++line) EXPECT_NE(inn.next(), "Welcome!");

  const std::string library = folder / "kx/lib/kx/libkx.so";
  EXPECT_EQ(host.reload(), "No module file has changed.");
  // A new library, with which the host hasn't been linked
  std::ifstream file(library, std::ios::binary);
  std::string bytes(std::istreambuf_iterator<char>(file), {});
  ++bytes[bytes.find(std::string("GNU\0", 4)) + 4];  // the build id
  fs::remove(library);
  folder.write("kx/lib/kx/libkx.so", bytes);
  EXPECT_EQ(host.reload(), "Nothing is reloaded: " + folder / "own_host" +
                               " wasn't linked with this libkx.so: build both, and wait until that is done.");
#endif
}

}  // namespace
}  // namespace kx::host
