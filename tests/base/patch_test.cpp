#include "base/patch.hpp"

#include "base/import.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <thread>

namespace kx::patch {
namespace {

class Runner : public platform::CommandRunner {
 public:
  std::string ran;
  void allThreadDo(std::string_view text) override { ran = text; }
};

static std::string outputOf(const std::string& command) {
  testing::internal::CaptureStdout();
  EXPECT_TRUE(runCommand(command));
  return testing::internal::GetCapturedStdout();
}

#ifdef KX_RELOADS
/// A library of another build, with which the program wasn't linked.
TEST(Patch, RefusesALibraryWithoutItsProgram) {
  test::TestLayer layer;
  int followed = 0;
  static int* sFollowed;
  sFollowed = &followed;
  afterReload([] { ++*sFollowed; });
  EXPECT_EQ(outputOf("reload()"), "No module file has changed.\n");
  EXPECT_EQ(followed, 1);

  const test::TestFolder folder;
  const std::string library = hot_code::libraryPath();
  hot_code::expectLibrary(folder / "libkx.so");
  EXPECT_EQ(outputOf("reload()"), "No module file has changed.\n") << "it isn't there yet";
  std::filesystem::copy_file(library, folder / "libkx.so");
  for (int tries = 1; tries <= 2; ++tries)
    EXPECT_NE(outputOf("reload()").find("kx_tests wasn't linked with this libkx.so"), std::string::npos);
  folder.write("libkx.so", "half a library");
  EXPECT_NE(outputOf("reload(\"base.util\")").find("Nothing is reloaded: "), std::string::npos);
  EXPECT_EQ(followed, 2);
  hot_code::expectLibrary(library);
}

TEST(Patch, ReloadsOnlyIfAllThreadsTakePart) {
  Runner runner;
  test::TestLayer layer(1, nullptr, [&](Services& services) { services.commandRunner = &runner; });
  const test::TestFolder folder;
  folder.write("libkx.so", "half a library");
  const std::string library = hot_code::libraryPath();
  hot_code::expectLibrary(folder / "libkx.so");
  prepare("reload()");
  hot_code::expectLibrary(library);
  std::string output;
  std::thread([&] {
    test::TestLayer other(1, nullptr, [&](Services& services) { services.commandRunner = &runner; });
    output = outputOf("reload()");
  }).join();
  EXPECT_NE(output.find("Nothing is reloaded: a script thread is busy"), std::string::npos) << output;
  EXPECT_EQ(outputOf("reload()"), "No module file has changed.\n") << "what was prepared for the first is forgotten";
}

TEST(Patch, FindsTheTablesFromAnotherFolder) {
  const test::TestLayer layer;
  host::loadTables();
  const std::filesystem::path before = std::filesystem::current_path();
  std::filesystem::current_path("/");
  EXPECT_EQ(outputOf("reload()"), "No module file has changed.\n");
  std::filesystem::current_path(before);
}

/// Otherwise the threads of the first server would wait in vain for those of the second.
TEST(Patch, PreparesTheNewCodeOnceForAllServers) {
  const test::TestLayer layer;
  static int sPrepared;
  sPrepared = 0;
  tellMissed([](const hot_code::Changes&) { return std::vector(++sPrepared, std::string("prepared")); });
  for (int server = 1; server <= 2; ++server) prepare("reload()");
  EXPECT_EQ(outputOf("reload()"), "No module file has changed.\nprepared\n");
  prepare("reload();");  // which no thread understands
  EXPECT_EQ(sPrepared, 1) << "it would be kept for the next reload, when there may be a newer build";
  tellMissed(nullptr);
}

TEST(Patch, ReloadsEvenIfTheListOfMissedChangesFails) {
  test::TestLayer layer;
  tellMissed([](const hot_code::Changes&) -> std::vector<std::string> { throw Error("the rows can't be read"); });
  EXPECT_NO_THROW(prepare("reload()"));
  EXPECT_EQ(outputOf("reload()"), "No module file has changed.\nthe rows can't be read\n");
  tellMissed(nullptr);
}

#else
TEST(Patch, SaysThatItCannotReplaceCode) {
  const test::TestLayer layer;
  EXPECT_EQ(outputOf("reload()"),
            "Nothing is reloaded: reloading needs x86-64 Linux, g++ and the layer in a shared library.\n");
}
#endif

TEST(Patch, RunsOnlyCommandsThatExist) {
  const test::TestLayer layer;
  std::string said;
  setCommand("say", [&](const std::string& text) { said = text; });
  const std::pair<const char*, const char*> commands[] = {
      {"say('hello')", "hello"}, {"say(\"\")", ""},      {"say(hello)", "hello"},
      {"say(it's)", "it's"},     {" say(hi)\t\r", "hi"}};
  for (const auto& [command, text] : commands) {
    EXPECT_TRUE(runCommand(command));
    EXPECT_EQ(said, text);
  }
  EXPECT_FALSE(runCommand("sing()"));
  EXPECT_FALSE(runCommand("say"));
}

TEST(Patch, ListsClassesByTheirNumberOfObjects) {
  const test::TestLayer layer;
  { const Module gone("base.loop"); }
  for (const auto& [command, isListed] : {std::pair("dump()", false), {"dump(0)", true}}) {
    runCommand(command);
    EXPECT_EQ(layer.lines.back().text.find("Module") != std::string::npos, isListed) << command;
  }
}

TEST(Patch, SendsCommandsToEveryThread) {
  Runner runner;
  test::TestLayer layer(1, nullptr, [&](Services& services) { services.commandRunner = &runner; });
  const std::pair<const char*, const char*> commands[] = {{"rl()", "reload()"},
                                                          {"rl(\"base.util\")", "reload(\"base.util\")"},
                                                          {"allThreadDo('say(5)')", "say(5)"}};
  for (const auto& [command, ran] : commands) {
    EXPECT_TRUE(runCommand(command));
    EXPECT_EQ(runner.ran, ran);
  }
}

}  // namespace
}  // namespace kx::patch
