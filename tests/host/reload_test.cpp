#include "base/hot_code.hpp"
#include "base/data_mgr.hpp"
#include "host/client/client.hpp"
#include "host/server/server.hpp"
#include "pseudo_random.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <latch>

namespace kx::host {
namespace {

namespace fs = std::filesystem;

/// The module files of the build, by dotted name.
std::map<std::string, std::string> moduleFiles() {
  const fs::path folder = KX_BINARY_DIR "/modules";
  std::map<std::string, std::string> files;
  for (const auto& file : fs::recursive_directory_iterator(folder)) {
    if (file.path().extension() != ".so") continue;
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
  std::vector<std::jthread> clients;

  ~Reload() override { isOver = true; }

  void fight(const std::string& name) {
    Client client(server.port(), channel, log, [](const std::string&) {});
    client.logIn(name);
    const Value id = data_mgr::get("player_infor")->get("id");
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
  awaitAnswers();
  for (const auto& [name, file] : moduleFiles()) {
    if (name == "base.hot_code") continue;
    SCOPED_TRACE(name);
    EXPECT_NO_THROW(hot_code::replace(name, file));
    awaitAnswers();
  }
  isOver = true;
  clients.clear();

  server.threads().stop();
  const Server next(*channel, log, {.threads = 1});
  test::TestLayer layer;
  const auto random = std::make_shared<pseudo_random::CPseudoRandom>();
  const Value copy = loop::unmarshal(loop::marshal(ObjectRef(random)));
  ASSERT_TRUE(copy.object());
  EXPECT_EQ(copy.object()->getClassName(), "CPseudoRandom");
  EXPECT_TRUE(copy.object()->eq(*random->toRecord()));
  loop::dump();
  EXPECT_TRUE(layer.logged("pseudo_random.CPseudoRandom"));
}

}  // namespace
}  // namespace kx::host
