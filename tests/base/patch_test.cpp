#include "base/patch.hpp"

#include "base/import.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::patch {
namespace {

namespace fs = std::filesystem;

/// Module files of the test's own, copied from those that were built.
struct PatchTest : testing::Test {
  PatchTest() {
    for (const char* module : {"base/util.so", "base/time_mgr.so"}) build(module);
    state<import::Registry>().searchPath = folder / "?.so";
    import_("kx base.time_mgr");
    import_("kx base.util");
  }

  /// Each time another content, though with the same code.
  void build(const std::string& module) {
    std::ifstream built(KX_BINARY_DIR "/modules/" + module, std::ios::binary);
    static int builds = 0;
    write(module, std::string(std::istreambuf_iterator(built), {}) + std::to_string(++builds));
  }
  void write(const std::string& module, const std::string& content) {
    folder.write(module, content);
    fs::last_write_time(folder / module, fs::file_time_type::clock::now() + std::chrono::seconds(++versions));
  }

  static std::string outputOf(const std::string& command) {
    testing::internal::CaptureStdout();
    EXPECT_TRUE(runCommand(command));
    return testing::internal::GetCapturedStdout();
  }

  test::TestLayer layer;
  const test::TestFolder folder;
  int versions = 0;
};

TEST_F(PatchTest, AModuleThatCantBeReloadedKeepsNoOtherFromIt) {
  constexpr const char* kNothing = "No module file has changed.\n";
  EXPECT_EQ(outputOf("reload()"), kNothing);

  build("base/util.so");
  write("base/time_mgr.so", "no module");
  const std::string output = outputOf("reload()");
  EXPECT_NE(output.find(" >> reload base.time_mgr\n >> reload base.util\n"), std::string::npos) << output;
  EXPECT_NE(output.find("Patch value kx::util::is_include"), std::string::npos) << output;
  EXPECT_NE(output.find("base.time_mgr: the file is no whole module"), std::string::npos) << output;

  EXPECT_EQ(outputOf("reload()"), kNothing) << "it isn't tried again before its file changes";
  build("base/time_mgr.so");
  EXPECT_NE(outputOf("reload()").find("Patch value kx::time_mgr::"), std::string::npos);
}

TEST_F(PatchTest, ReloadsOneModuleByItsName) {
  build("base/util.so");
  build("base/time_mgr.so");
  std::string output = outputOf("reload(\"base.util\")");
  EXPECT_NE(output.find("Patch value kx::util::"), std::string::npos) << output;
  EXPECT_EQ(output.find("time_mgr"), std::string::npos) << output;
  EXPECT_EQ(outputOf("reload(\"base.util\")"), "base.util: this code is in force already\n");
  output = outputOf("reload()");
  EXPECT_NE(output.find(" >> reload base.time_mgr\n"), std::string::npos) << output;
  EXPECT_EQ(output.find(" >> reload base.util\n"), std::string::npos) << output;
}

TEST(Patch, SaysThatNothingCanBeReloaded) {
  test::TestLayer layer;
  testing::internal::CaptureStdout();
  EXPECT_TRUE(runCommand("reload()"));
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "No module can be reloaded: the host gives no module files.\n");
  EXPECT_THROW(runCommand("rl()"), Error);
}

TEST_F(PatchTest, RunsOnlyCommandsThatExist) {
  std::string said;
  setCommand("say", [&](const std::string& text) { said = text; });
  const std::pair<const char*, const char*> commands[] = {
      {"say('hello')", "hello"}, {"say(\"\")", ""}, {"say(hello)", "hello"}, {"say(it's)", "it's"}};
  for (const auto& [command, text] : commands) {
    EXPECT_TRUE(runCommand(command));
    EXPECT_EQ(said, text);
  }
  EXPECT_FALSE(runCommand("sing()"));
  EXPECT_FALSE(runCommand("say"));
}

class Runner : public platform::CommandRunner {
 public:
  std::string ran;
  void allThreadDo(std::string_view text) override { ran = text; }
};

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
