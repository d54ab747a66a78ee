#include "base/data_mgr.hpp"
#include "common_fun/price.hpp"
#include "common_fun/purchase.hpp"
#include "host/client/client.hpp"
#include "host/commands/dump.hpp"
#include "host/commands/narrator.hpp"
#include "host/player/player.hpp"
#include "host/server/server.hpp"
#include "host/server/story.hpp"
#include "settings/Story/Chapter.hpp"

#include <fmt/ranges.h>

#include <atomic>
#include <iostream>
#include <ranges>

namespace kx::sample {
[[gnu::weak]] std::string tell();  // if sample.cpp is part of the layer
}

/// A server with fighting clients, for the tests of the reload. It reads commands from standard input, one per line,
/// and ends each response with a form feed. `see()` prints what players see, `fight()` waits until each client has
/// fought.
namespace kx::host {
namespace {

class Problems : public platform::Logger {
 public:
  void log(Level level, std::string_view, std::string_view text) override {
    if (level == Level::Warning || level == Level::Error) fmt::print("problem: {}\n", text);
  }
  std::string callStack() override { return {}; }
};

/// Prints the same on every server of a build: the random generator is reset.
void see() {
  Layer::current().random() = Random(7);
  const Player player = Player::create(7, "段青", 1, egame::Male).value();
  for (int levelId = 1; levelId <= 3; ++levelId) {
    const StoryBattle battle = fightLevel(player, settings::Chapter[levelId]);
    narrate(battle.report, battle.isWin, {"段青", "对手"}, stdout);
  }
  const common_fun::PriceInfo prize = common_fun::getPriceInfo(100001);
  fmt::print("practice {}, silver {}, items {}\n", common_fun::getPracticeMoney(0), prize.money.value_or(0),
             fmt::join(prize.item | std::views::keys, " "));
  if (&sample::tell != nullptr) fmt::print("{}", sample::tell());
}

struct Arena {
  Problems problems;
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
  Server server{*channel, problems, {.threads = 3, .seed = 1}};
  std::array<std::atomic<int>, 4> answers{};  // by client
  std::atomic<bool> isOver = false;           // also if a client fails
  std::vector<std::jthread> clients;

  Arena() {
    for (auto& answered : answers)
      clients.emplace_back([this, &answered] { play("li" + std::to_string(&answered - &answers[0]), answered); });
  }
  ~Arena() { isOver = true; }

  void play(const std::string& name, std::atomic<int>& answered) try {
    Client client(server.port(), channel, problems, [](const std::string&) {});
    client.logIn(name);
    const Value id = data_mgr::get("player_infor")->get("id");
    {
      const auto character = server.store().character(fromValue<std::int64_t>(id));
      const std::lock_guard lock(character->mutex);
      character->player.addEnergy(1e9, elog::LogValue::UseItem);
    }
    for (; !isOver; ++answered) {
      if (const auto played = client.play(1); !played || toValue(played->report.attkInfo.id) != id)
        fmt::print("problem: {} got a wrong answer\n", name);
      std::this_thread::sleep_for(std::chrono::milliseconds(5));  // the next build needs the processors, too
    }
  } catch (const std::exception& error) {
    fmt::print("problem: {}: {}\n", name, error.what());
    isOver = true;
  }

  void awaitAnswers() const {
    for (const auto& answered : answers)
      for (const int wanted = answered + 2; answered < wanted && !isOver;)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }

  void run(const std::string& command) {
    if (command == "see()") {
      std::packaged_task<void()> seeing(see);
      server.threads()[0].post([&] { seeing(); });
      seeing.get_future().get();
      for (const char* settings : {"GameSet", "Vip", "YueliLvFunc"}) dump(settings, {});
    } else if (command == "fight()") {
      awaitAnswers();
    } else {
      server.threads().run(command);
    }
  }
};

}  // namespace
}  // namespace kx::host

int main() {
  kx::host::Arena arena;
  for (std::string command; std::getline(std::cin, command);) {
    arena.run(command);
    fmt::print("\f\n");
    std::fflush(stdout);
  }
}
