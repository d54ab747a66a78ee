#include "base/tick_mgr.hpp"

#include "support/test_layer.hpp"
#include "support/time_zone.hpp"

#include <gtest/gtest.h>

#include <ctime>

namespace kx::tick_mgr_test {

using test::TestLayer;

struct Player {
  std::string runs;
};
using PlayerRef = std::shared_ptr<Player>;

bool regenerate(const PlayerRef& player, int amount) {
  player->runs += std::to_string(amount) + " ";
  return true;
}
void greetOnce(const PlayerRef& player) { player->runs += "hello "; }

struct Runs {
  int count = 0;
};
bool countRun() {
  ++state<Runs>().count;
  return true;
}
int runsAt(double tick) {
  state<Runs>().count = 0;
  tick_mgr::process(0, tick);
  return state<Runs>().count;
}

TEST(Timers, RunPeriodicallyAndCatchUpOncePerPass) {
  TestLayer layer;
  layer.tick = 5000;
  tick_mgr::register_(0, 1000, &countRun);
  const std::pair<double, int> passes[] = {{4999, 0}, {5000, 1}, {5999, 0}, {6000, 1}, {9500, 1},
                                           {9500, 1}, {9500, 1}, {9500, 0}, {10000, 1}};
  for (const auto& [tick, runs] : passes) EXPECT_EQ(runsAt(tick), runs) << tick;

  layer.tick = 20000;
  tick_mgr::register_({}, 500, &countRun);  // replaces the first
  EXPECT_EQ(runsAt(20499), 0);
  EXPECT_EQ(runsAt(20500), 1);
}

TEST(Timers, AreIdentifiedByHolderAndRoutine) {
  TestLayer layer;
  const auto player = std::make_shared<Player>(), other = std::make_shared<Player>();
  tick_mgr::register_(0, 1000, player, &regenerate, 5);
  tick_mgr::register_(0, 1000, player, &regenerate, 7);
  tick_mgr::register_(1, 1000, player, &greetOnce);
  tick_mgr::register_(0, 1000, other, &regenerate, 1);
  tick_mgr::process(0, 0);
  tick_mgr::process(0, 1);
  tick_mgr::process(0, 2000);
  EXPECT_EQ(player->runs, "7 hello 7 ");

  EXPECT_TRUE(tick_mgr::unregister(player, &regenerate));
  EXPECT_TRUE(tick_mgr::unregister(player)) << "its timers have ended, but it had some";
  EXPECT_FALSE(tick_mgr::unregister(player));
  tick_mgr::process(0, 3000);
  EXPECT_EQ(player->runs, "7 hello 7 ");
  EXPECT_EQ(other->runs, "1 1 1 ");

  EXPECT_THROW(tick_mgr::register_(0, 1000, PlayerRef(), &regenerate, 5), Error);
  EXPECT_FALSE(tick_mgr::unregister(PlayerRef()));
  EXPECT_TRUE(layer.logged("unregister error"));
  tick_mgr::unregisterAll();
  tick_mgr::process(0, 9000);
  EXPECT_EQ(other->runs, "1 1 1 ");
}

TEST(Timers, IdentifyLambdasByTheirRoutine) {
  TestLayer layer;
  int runs = 0;
  const tick_mgr::Routine count([&runs](int by) { return (runs += by) < 100; });
  const auto copy = count;
  tick_mgr::register_(0, 1000, count, 1);
  tick_mgr::register_(0, 1000, copy, 10);
  tick_mgr::process(0, 0);
  EXPECT_EQ(runs, 10);
  EXPECT_TRUE(tick_mgr::unregister(count));
  tick_mgr::process(0, 1000);
  EXPECT_EQ(runs, 10);
}

TEST(Timers, KeepTheirHolderAliveUntilTheyEnd) {
  TestLayer layer;
  auto player = std::make_shared<Player>();
  const std::weak_ptr<Player> watched = player;
  tick_mgr::register_(0, 1000, player, &greetOnce);
  player.reset();
  EXPECT_FALSE(watched.expired());
  tick_mgr::process(0, 0);
  EXPECT_TRUE(watched.expired());

  const auto waiting = std::make_shared<Player>();
  tick_mgr::register_(1000, 1000, waiting, &greetOnce);
  for (int at = 0; at < 1000; ++at) {
    const auto passing = std::make_shared<Player>();
    EXPECT_FALSE(tick_mgr::unregister(passing)) << "a new object inherits nothing";
    EXPECT_FALSE(tick_mgr::unregister(passing, &greetOnce));
    tick_mgr::register_(0, 1000, passing, &greetOnce);
    tick_mgr::process(0, 0);
  }
  EXPECT_LE(state<tick_mgr::Timers>().byHolder.size(), 64u);
  EXPECT_TRUE(tick_mgr::unregister(waiting));
}

/// The change that a routine makes to its own timer while it runs, with its return value.
TEST(Timers, CanChangeThemselves) {
  struct Case {
    const char* what;
    std::optional<double> again;
    bool removes;
    bool stays;
    std::vector<int> runs;  // in the passes at 0, 500, 1000 and 1500
  };
  const Case cases[] = {
      {"goes on", {}, false, true, {1, 0, 1, 0}},
      {"ends", {}, false, false, {1, 0, 0, 0}},
      {"removes itself", {}, true, true, {1, 0, 0, 0}},
      {"ends, but comes again later", 500, false, false, {1, 1, 1, 1}},
      {"replaces itself", 500, false, true, {1, 1, 1, 1}},
  };
  for (const Case& given : cases) {
    TestLayer layer;
    int runs = 0;
    std::function<bool()> body;
    const tick_mgr::Routine routine([&] { return body(); });
    body = [&] {
      ++runs;
      if (given.again) tick_mgr::register_(*given.again, 1000, routine);
      if (given.removes) tick_mgr::unregister(routine);
      return given.stays;
    };
    tick_mgr::register_(0, 1000, routine);
    std::vector<int> found;
    for (const double tick : {0, 500, 1000, 1500}) {
      layer.tick = tick;
      runs = 0;
      tick_mgr::process(0, tick);
      found.push_back(runs);
    }
    EXPECT_EQ(found, given.runs) << given.what;
  }
}

TEST(Timers, CanRemoveOthersInTheSamePass) {
  TestLayer layer;
  int runs = 0;
  const tick_mgr::Routine first([&] { ++runs, tick_mgr::unregisterAll(); });
  const tick_mgr::Routine second([&] { ++runs, tick_mgr::unregisterAll(); });
  tick_mgr::register_(0, 1000, first);
  tick_mgr::register_(0, 1000, second);
  tick_mgr::process(0, 0);
  EXPECT_EQ(runs, 1);
}

void fail() { throw Error("out of bread"); }

TEST(Timers, ContinueAfterAnError) {
  TestLayer layer;
  tick_mgr::register_({}, 1000, &fail);
  const int line = __LINE__ - 1;
  tick_mgr::register_({}, 1000, &countRun);
  EXPECT_EQ(runsAt(1000), 1);
  EXPECT_EQ(runsAt(2000), 1);
  const std::string place = __FILE__ ":" + std::to_string(line);
  EXPECT_EQ(layer.count("调用tick失败：wait_time=1000，routine=" + place + "\nout of bread"), 2);
}

TEST(Timers, AreNotReentrant) {
  TestLayer layer;
  int runs = 0;
  const tick_mgr::Routine nested([&] { return ++runs, tick_mgr::process(0, 0); });
  tick_mgr::register_(-1, 250, nested);
  tick_mgr::register_(0, 250, &countRun);
  EXPECT_EQ(runsAt(0), 1);
  EXPECT_EQ(runs, 1);
  EXPECT_EQ(layer.count("重复调用tick，忽略本次调用：wait_time=250，routine=" __FILE__ ":"), 1);
  EXPECT_EQ(runsAt(250), 1);
}

double processorTick() {
  std::timespec used{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
  return static_cast<double>(used.tv_sec) * 1e3 + static_cast<double>(used.tv_nsec) / 1e6;
}

TEST(Timers, ReportLongRuns) {
  TestLayer layer;
  const tick_mgr::Routine busy([](double milliseconds) {
    const double end = processorTick() + milliseconds;
    while (processorTick() < end) {}
  });
  tick_mgr::register_(0, 1000, busy, 50);
  tick_mgr::process(0, 0);
  EXPECT_TRUE(layer.lines.empty());
  tick_mgr::register_(0, 1000, busy, 1010);
  tick_mgr::process(0, 0);
  ASSERT_TRUE(layer.logged("tick调用时间过长：1.0"));
  EXPECT_EQ(layer.lines.back().level, platform::Logger::Level::Must);
}

TEST(Timers, MeasureCpuTimeWithoutAMainLoop) {
  TestLayer layer;
  layer.tick.reset();
  const double before = processorTick();
  tick_mgr::register_({}, 60'000, &countRun);
  EXPECT_EQ(runsAt(before + 59'999), 0);
  EXPECT_EQ(runsAt(processorTick() + 60'000), 1);
}

TEST(Timers, RunDailyAndWeekly) {
  const test::TimeZone zone("CST-8");
  TestLayer layer;
  layer.now = 1'704'081'600;  // Monday, 2024-01-01 12:00 UTC+8
  constexpr double kHour = 3'600'000, kDay = 24 * kHour;
  tick_mgr::registerDay(10, 0, 0, &countRun);
  EXPECT_EQ(runsAt(22 * kHour - 1), 0);
  EXPECT_EQ(runsAt(22 * kHour), 1);
  EXPECT_EQ(runsAt(22 * kHour + kDay - 1), 0);
  EXPECT_EQ(runsAt(22 * kHour + kDay), 1);
  tick_mgr::unregister(&countRun);

  const auto player = std::make_shared<Player>();
  tick_mgr::registerWeek(1, 10, 0, 0, player, &regenerate, 3);  // passed two hours ago
  for (const double tick : {0.0, 7 * kDay - 2 * kHour - 1, 7 * kDay - 2 * kHour}) {
    tick_mgr::process(0, tick);
    player->runs += "| ";
  }
  EXPECT_EQ(player->runs, "3 | | 3 | ");
}

/// Runs a `kx_module`, at the start or after a reload.
void startModule(const std::function<void()>& kxModule) {
  static const char kModule = 0;
  tick_mgr::startModule(&kModule, [&] { return kxModule(), tick_mgr::Holders(); });
}

TEST(Timers, KeepTheirSchedulesWhenTheirModuleIsReloaded) {
  const test::TimeZone zone("CST-8");
  constexpr double kHour = 3'600'000;
  struct Case {
    const char* what;
    void (*start)();
    void (*startAgain)();
    double next;  // in hours
  };
  const auto daily = [] { tick_mgr::register_({}, 24 * kHour, &countRun); };
  const auto everyMonday = [] { tick_mgr::registerWeek(1, 10, 0, 0, &countRun); };
  const auto atTen = [] { tick_mgr::registerDay(10, 0, 0, &countRun); };
  const Case cases[] = {
      {"the same period", daily, daily, 24},
      {"another period", daily, [] { tick_mgr::register_({}, 12 * kHour, &countRun); }, 15},
      {"the same weekday, whose time has passed", everyMonday, everyMonday, 7 * 24 - 2},
      {"another weekday", everyMonday, [] { tick_mgr::registerWeek(2, 10, 0, 0, &countRun); }, 22},
      {"the same hour", atTen, atTen, 22},
      {"another hour", atTen, [] { tick_mgr::registerDay(16, 0, 0, &countRun); }, 4},
      {"a day's hour, which was a period", daily, atTen, 22},
  };
  for (const Case& given : cases) {
    TestLayer layer;
    layer.now = 1'704'081'600;  // Monday, 2024-01-01 12:00 UTC+8
    startModule(given.start);
    tick_mgr::process(0, 0);
    layer.now += 3 * 3600;
    layer.tick = 3 * kHour;
    startModule(given.startAgain);
    ASSERT_EQ(state<tick_mgr::Timers>().inDueOrder.size(), 1u) << given.what;
    EXPECT_EQ((*state<tick_mgr::Timers>().inDueOrder.begin())->nextTime, given.next * kHour) << given.what;
  }
}

struct Inn {
  std::shared_ptr<Inn> neighbour;
};
struct Inns {
  std::vector<std::shared_ptr<Inn>> all;
};
bool pay(const std::shared_ptr<Inn>&) { return countRun(); }
void open(const std::shared_ptr<Inn>& inn) { tick_mgr::register_({}, 1000, inn, &pay); }

TEST(Timers, OfAModuleAreNotDoubledByReloads) {
  struct Case {
    const char* what;
    void (*kxModule)(Inns& inns);
    int runs;       // after a second, of which three reloads took 0.9
    int later = 0;  // until 1.9 seconds
  };
  const Case cases[] = {
      {"two new inns",
       [](Inns& inns) {
         inns.all = {std::make_shared<Inn>(), std::make_shared<Inn>()};
         std::ranges::for_each(inns.all, open);
       },
       2},
      {"a new inn, which is kept later",
       [](Inns& inns) {
         const auto inn = std::make_shared<Inn>();
         open(inn);
         inns.all = {inn};
       },
       1},
      {"a new inn that keeps another",
       [](Inns& inns) {
         inns.all = {std::make_shared<Inn>(std::make_shared<Inn>())};
         open(inns.all[0]->neighbour);
         open(inns.all[0]);
       },
       2},
      {"the same inn",
       [](Inns& inns) {
         inns.all.resize(1, std::make_shared<Inn>());
         open(inns.all[0]);
       },
       1},
      {"one inn more", [](Inns& inns) { open(inns.all.emplace_back(std::make_shared<Inn>())); }, 1, 3},
  };
  for (const Case& given : cases) {
    TestLayer layer;
    for (int start = 0; start <= 3; ++start) {
      layer.tick = 300 * start;
      startModule([&] { given.kxModule(state<Inns>()); });
    }
    EXPECT_EQ(runsAt(1000), given.runs) << given.what;
    EXPECT_EQ(runsAt(1900), given.later) << given.what;
  }
}

TEST(Timers, StayIfTheirModuleFailsToStartAgain) {
  TestLayer layer;
  startModule([] { tick_mgr::register_({}, 1000, std::make_shared<Inn>(), &pay); });
  const auto fail = [] {
    tick_mgr::register_({}, 1000, std::make_shared<Inn>(), &pay);
    tick_mgr::register_({}, 1000, tick_mgr::Routine([] {}));  // would be another timer each time
  };
  EXPECT_THROW(startModule(fail), Error);
  EXPECT_EQ(runsAt(1000), 1);
  tick_mgr::register_({}, 1000, tick_mgr::Routine([] { countRun(); }));
  EXPECT_EQ(runsAt(2000), 2) << "elsewhere, any function will do";
}

}  // namespace kx::tick_mgr_test
