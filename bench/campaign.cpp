#include "host/player/career.hpp"
#include "host/server/store.hpp"
#include "host/services.hpp"
#include "ratio.hpp"
#include "settings/Player/MenPai.hpp"

#include <fmt/core.h>

#include <atomic>
#include <cmath>
#include <thread>

/// A thousand players who climb through the story, and through its elite levels: what each stage takes them. Whoever
/// balances the game sees here where the way is too steep, and where it is flat.
namespace kx::bench {

namespace {

constexpr int kInStage = 15, kStages = 12, kLevels = kInStage * kStages;
constexpr int kMostDays = 365;

/// A player's way through one of the two: the day on which he clears each level, and his attempts there.
struct Climb {
  std::array<double, kLevels> days;
  std::array<double, kLevels> attempts{};

  Climb() { days.fill(kMostDays); }
  void note(const host::Career& career, int from, double day) {
    const int next = career.nextLevel(from);
    for (int at = next == 0 ? kLevels - 1 : next - from - 1; at >= 0 && days[at] == kMostDays; --at) {
      days[at] = day;
      attempts[at] = career.attempts().at(from + at);
    }
  }
};

struct Climbs {
  Climb story, elite;
};

Climbs climb(host::RestingClock& clock, int number) {
  const int sect = number % static_cast<int>(settings::MenPai.size()) + 1;
  const egame::Sex sex = settings::MenPai[sect].sex == egame::Female ? egame::Female : egame::Male;
  host::Player player = host::Player::create(number + 1, "段青", sect, sex).value();
  host::Career career(player, clock);
  const double begin = clock.time;
  Climbs climbs;
  for (double day = 0; day < kMostDays && climbs.elite.days.back() == kMostDays; day = (clock.time - begin) / 86400) {
    career.climb(host::Career::kEnd);
    climbs.story.note(career, 1, day);
    climbs.elite.note(career, 1001, day);
    career.rest();
  }
  return climbs;
}

std::vector<Climbs> climbAll(int players) {
  std::vector<Climbs> all(players);
  std::atomic<int> next = 0;
  const auto climbSome = [&] {
    host::HostServices host;
    host::Store store;
    host::RestingClock clock;
    Services services = host.services();
    services.logger = nullptr;
    services.clock = &clock;
    services.names = &store;
    const Layer layer(services, 1);
    host::startLayer(true);
    for (int number = next++; number < players; number = next++) {
      Layer::current().random() = Random(number);
      all[number] = climb(clock, number);
    }
  };
  std::vector<std::jthread> threads;
  for (unsigned at = 0; at < std::thread::hardware_concurrency(); ++at) threads.emplace_back(climbSome);
  threads.clear();
  return all;
}

/// "stage  8  day  16.5   50 attempts, at most 23 (119 送公文的抱着砚)  ▇▇▇▇▇▇": a block for each day
void show(const std::vector<Climbs>& all, const char* name, Climb Climbs::*way, int from) {
  const auto middle = [&](const std::array<double, kLevels> Climb::*what, int level) {
    std::vector<double> values;
    for (const Climbs& climbs : all) values.push_back((climbs.*way.*what)[level]);
    return median(std::move(values));
  };
  fmt::print("  {}\n", name);
  double before = 0;
  for (int stage = 0; stage < kStages; ++stage) {
    const double day = middle(&Climb::days, (stage + 1) * kInStage - 1);
    if (day == kMostDays) return fmt::print("  stage {:2}: nobody comes through within a year\n", stage + 1);
    std::pair<double, int> hardest;
    double attempts = 0;
    for (int level = stage * kInStage; level < (stage + 1) * kInStage; ++level) {
      const double here = middle(&Climb::attempts, level);
      attempts += here;
      hardest = std::max(hardest, {here, level});
    }
    std::string bar;
    for (int days = static_cast<int>(std::lround(day - before)); days > 0; --days) bar += "▇";
    fmt::print("  stage {:2}  day {:5.1f}  {:3.0f} attempts, at most {:2.0f} ({} {})  {}\n", stage + 1, day, attempts,
               hardest.first, hardest.second + from, settings::Chapter[hardest.second + from].name.shown, bar);
    before = day;
  }
}

void run() {
  const char* wanted = std::getenv("KX_PLAYERS");
  const std::vector<Climbs> all = climbAll(wanted == nullptr ? 1000 : std::atoi(wanted));
  show(all, "the story", &Climbs::story, 1);
  show(all, "its elite levels", &Climbs::elite, 1001);
}

const Register campaign{"campaign", &run, Register::OnlyNamed};

}  // namespace

}  // namespace kx::bench
