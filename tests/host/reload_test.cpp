/*
 * Replaces the code of modules in a running process and checks that the program goes on as before.
 * The Reload fixture has clients fight on a server with several script threads while one module
 * after another is put in force again. The Operator tests go through commands instead: one builds
 * a changed module and reloads it from a single thread, one feeds serve a list of commands, and
 * one ends it by a signal. A shared count of answers tells the main thread that fights still go
 * on.
 */
#include "base/data_mgr.hpp"
#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "base/patch.hpp"
#include "base/time_mgr.hpp"
#include "host/client/client.hpp"
#include "host/commands/serve.hpp"
#include "host/server/server.hpp"
#include "pseudo_random.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

namespace kx::host {
namespace {

namespace fs = std::filesystem;

/// The module files of the build, by dotted name.
std::map<std::string, std::string> moduleFiles() {
  const fs::path folder = KX_BINARY_DIR "/modules";
  std::map<std::string, std::string> files;
  for (const auto& file : fs::recursive_directory_iterator(folder)) {
    if (file.path().extension() != ".so") continue;
    // Turns a path such as base/time_mgr.so into base.time_mgr, the form that hot_code::replace
    // takes.
    std::string name = file.path().lexically_relative(folder).replace_extension().string();
    std::ranges::replace(name, '/', '.');
    files[name] = file.path();
  }
  return files;
}

/// Nothing may go wrong in any thread.
class NoProblems : public platform::Logger {
 public:
  void log(Level level, std::string_view, std::string_view text) override {
    if (level == Level::Warning || level == Level::Error) ADD_FAILURE() << text;
  }
  std::string callStack() override { return {}; }
};

/// A server with several script threads, and clients that fight there.
struct Reload : testing::Test {
  NoProblems log;
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
  Server server{*channel, log, {.threads = 3, .seed = 1}};
  std::atomic<int> answers = 0;
  std::atomic<bool> isOver = false;
  // Declared last so that the threads are joined first: they use the server, the log and both
  // atomics until they end.
  std::vector<std::jthread> clients;

  // Without this a test that stops early would wait for ever, since the clients fight until isOver
  // is set and the members' destructors join them.
  ~Reload() override { isOver = true; }

  void fight(const std::string& name) {
    Client client(server.port(), channel, log, [](const std::string&) {});
    client.logIn(name);
    const Value id = data_mgr::get("player_infor")->get("id");
    // Enough energy that no fight is refused for want of it, however long the replacing takes.
    server.store().character(fromValue<std::int64_t>(id))->player.addEnergy(1e9, elog::LogValue::UseItem);
    for (; !isOver; ++answers) {
      const auto played = client.play(1);
      ASSERT_TRUE(played);
      ASSERT_EQ(toValue(played->report.attkInfo.id), id);
    }
  }
  /// Waits until every client has had an answer to something that it asked now.
  void awaitAnswers() {
    const int wanted = answers + 2 * static_cast<int>(clients.size());
    while (answers < wanted && !HasFailure()) std::this_thread::yield();
  }
};

TEST_F(Reload, EveryModuleIsPutInForceAnewWhileClientsFight) {
  for (const char* name : {"li", "wang", "zhao", "qian"}) clients.emplace_back([this, name] { fight(name); });
  // Makes sure that fights are under way before the first module is replaced.
  awaitAnswers();
  for (const auto& [name, file] : moduleFiles()) {
    // Left out because its own code carries out the replacement.
    if (name == "base.hot_code") continue;
    SCOPED_TRACE(name);
    EXPECT_NO_THROW(hot_code::replace(name, file));
    awaitAnswers();
  }
  // Has to come before clear(), which joins the threads.
  isOver = true;
  clients.clear();

  server.threads().stop();
  const Server next(*channel, log, {.threads = 1});
  test::TestLayer layer;
  // An object made after its module was replaced must still survive marshalling with its class and
  // contents.
  const auto random = std::make_shared<pseudo_random::CPseudoRandom>();
  const Value copy = loop::unmarshal(loop::marshal(ObjectRef(random)));
  ASSERT_TRUE(copy.object());
  EXPECT_EQ(copy.object()->getClassName(), "CPseudoRandom");
  EXPECT_TRUE(copy.object()->eq(*random->toRecord()));
  loop::dump();
  EXPECT_TRUE(layer.logged("pseudo_random.CPseudoRandom"));
}

/// Somebody changes a line, builds the module and calls `rl()`.
TEST(Operator, ReloadsTheModuleThatWasChanged) {
  const std::string module = "base.time_mgr", built = KX_BINARY_DIR "/modules/base/time_mgr.so";
  std::ifstream file(KX_SOURCE_DIR "/common/scripts/base/time_mgr.cpp");
  std::string source(std::istreambuf_iterator<char>(file), {});
  const std::string line = "kZone = 8 * kHour;";
  // If this line is ever reworded, the test stops here instead of building an unchanged module.
  ASSERT_NE(source.find(line), std::string::npos);
  // One hour decides the day: 15:00 plus 8 hours is 23:00 on day 0, plus 9 hours it is midnight,
  // which begins day 1.
  source.replace(source.find(line), line.size(), "kZone = 9 * kHour;");
  const test::TestFolder folder;
  folder.write("time_mgr.cpp", source);
  // The threads watch this copy, so the build folder stays as it is.
  fs::copy_file(built, folder / "time_mgr.so");

  NoProblems log;
  ScriptThreads threads(3, {.bring = [&](Services& services) { services.logger = &log; },
                            .setUp = [&] { import::loadInfos().at(module).fileName = folder / "time_mgr.so"; }});
  constexpr std::int64_t kThreeInTheAfternoon = 15 * 3600;
  // Asks the threads one after another and waits for each answer, which also keeps the promise
  // alive until the thread has set it.
  const auto dayInEachThread = [&] {
    std::vector<std::int64_t> days;
    for (std::size_t at = 0; at < threads.size(); ++at) {
      std::promise<std::int64_t> day;
      threads[at].post([&] { day.set_value(time_mgr::getDayByTime(kThreeInTheAfternoon)); });
      days.push_back(day.get_future().get());
    }
    return days;
  };
  EXPECT_EQ(dayInEachThread(), std::vector<std::int64_t>(3, 0));

  const std::string build = KX_CXX " " KX_MODULE_FLAGS " -shared -o " + folder / "new.so" + " " + folder / "time_mgr.cpp";
  ASSERT_EQ(std::system(build.c_str()), 0);
  // Built under another name and then renamed, so that no thread can meet a half-written file and
  // the library in use isn't overwritten.
  fs::rename(folder / "new.so", folder / "time_mgr.so");
  testing::internal::CaptureStdout();
  // Given to one thread, but the loop below waits until all three count the new day.
  threads[1].post([] { patch::runCommand("rl()"); });
  while (dayInEachThread() != std::vector<std::int64_t>(3, 1)) std::this_thread::yield();
  threads.stop();
  const std::string output = testing::internal::GetCapturedStdout();
  // Puts the built module back in force, as the folder with the changed one goes away and later
  // tests expect the old zone.
  hot_code::replace(module, built);

  // Counts each reload line. Three of one kind mean one per thread, and any other module in the
  // map would fail the comparison.
  std::map<std::string, int> reloaded;
  std::istringstream lines(output);
  for (std::string said; std::getline(lines, said);)
    if (said.starts_with(" >> reload ")) ++reloaded[said];
  EXPECT_EQ(reloaded, (std::map<std::string, int>{{" >> reload " + module, 3}})) << output;
}

TEST(Operator, GivesCommandsToAServerThatStaysUp) {
  // Holds an empty line and an unknown command as well, neither of which may end the server before
  // the last line is read.
  std::istringstream commands("rl()\n\nsing()\nreload(\"base.util\")\n");
  // Makes the built file the one in force, so that the reload of base.util further on finds
  // nothing new.
  hot_code::replace("base.util", KX_BINARY_DIR "/modules/base/util.so");
  testing::internal::CaptureStdout();
  serve(commands);
  const std::string output = testing::internal::GetCapturedStdout();
  const auto count = [&](std::string_view text) {
    int found = 0;
    for (std::size_t at = output.find(text); at != std::string::npos; at = output.find(text, at + 1)) ++found;
    return found;
  };
  EXPECT_EQ(count("No module file has changed."), 4) << output;
  EXPECT_EQ(count("no such command: sing()\n"), 1) << output;
  EXPECT_EQ(count("base.util: this code is in force already"), 1) << output;
}

/// While it waits for a command.
TEST(Operator, EndsAServerByASignal) {
  // The child runs the test binary afresh instead of going on from a bare fork, which is risky in
  // a process that has had threads.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  // The child's standard input becomes the read end of a pipe that nothing is written to, so serve
  // stays in its wait until the signal comes. It must then return, or exit code 0 is never
  // reached.
  for (const int signal : {SIGTERM, SIGINT})
    EXPECT_EXIT(
        {
          int ends[2];
          dup2(pipe(ends) == 0 ? ends[0] : -1, STDIN_FILENO);
          const std::jthread operator_([signal] {
            // Gives serve time to start and to wait for input.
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
