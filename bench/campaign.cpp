#include "players.hpp"
#include "ratio.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/core.h>

#include <atomic>
#include <cmath>
#include <limits>
#include <numeric>

/// Simulates players who climb through the story and its elite levels, and shows the effort for each stage. This helps
/// to balance the game: where is it too hard, and where too easy?
namespace kx::bench {

namespace {

using settings::kLevels, settings::kLevelsOfStage;
constexpr int kStages = kLevels / kLevelsOfStage;
constexpr int kMaxDays = 365;

/// A player's progress in the story or in the elite levels. By level: the day on which he clears it, the days since the
/// level before, and his attempts.
struct Climb {
  std::array<double, kLevels> days, waits{}, attempts{};

  Climb() { days.fill(kMaxDays); }
  void note(const host::Career& career, int from, double day) {
    const int next = career.nextLevel(from);
    const int cleared = next == 0 ? kLevels : next - from;
    for (int at = 0; at < cleared; ++at) {
      if (days[at] != kMaxDays) continue;
      days[at] = day;
      waits[at] = at == 0 ? day : day - days[at - 1];
      attempts[at] = career.attempts().at(from + at);
    }
  }
};

struct Climbs {
  Climb story, elite;
};

Climbs climb(host::RestingClock& clock, int number) {
  host::Player player = beginner(number);
  host::Career career(player, clock);
  const double begin = clock.time;
  Climbs climbs;
  for (double day = 0; day < kMaxDays && climbs.elite.days.back() == kMaxDays; day = (clock.time - begin) / 86400) {
    career.climb(host::Career::kEnd);
    climbs.story.note(career, 1, day);
    climbs.elite.note(career, settings::eliteOf(1), day);
    career.rest();
  }
  return climbs;
}

/// Simulates KX_PLAYERS players, or as many as possible in a minute. Prints the progress.
std::vector<Climbs> climbAll() {
  const char* wanted = std::getenv("KX_PLAYERS");
  const int max = wanted == nullptr ? 1000 : std::atoi(wanted);
  std::vector<Climbs> all(max);
  std::atomic<int> arrived = 0;
  const double seconds = wanted == nullptr ? 45 : std::numeric_limits<double>::infinity();
  all.resize(runInParallel(max, seconds, [&](int number, host::RestingClock& clock) {
    all[number] = climb(clock, number);
    fmt::print(stderr, "\r  {} players have finished ", ++arrived);
  }));
  fmt::print(stderr, "\n");
  return all;
}

/// "stage  8  day  16.5   50 attempts, most at 119 送公文的抱着砚 (7.3), longest wait at 117 (3.5 days for one in ten)",
/// followed by a bar with a block per day
void show(const std::vector<Climbs>& all, const char* name, Climb Climbs::*way, int from) {
  const auto figures = [&](const std::array<double, kLevels> Climb::*what, int level) {
    std::vector<double> sorted;
    for (const Climbs& climbs : all) sorted.push_back((climbs.*way.*what)[level]);
    std::ranges::sort(sorted);
    return sorted;
  };
  fmt::print("  {}\n", name);
  double before = 0;
  for (int stage = 0; stage < kStages; ++stage) {
    const double day = median(figures(&Climb::days, (stage + 1) * kLevelsOfStage - 1));
    if (day == kMaxDays) return fmt::print("  stage {:2}: the median player needs more than a year\n", stage + 1);
    std::pair<double, int> hardest, longest;
    double attempts = 0;
    for (int level = stage * kLevelsOfStage; level < (stage + 1) * kLevelsOfStage; ++level) {
      const std::vector<double> tried = figures(&Climb::attempts, level), waited = figures(&Climb::waits, level);
      const double mean = std::reduce(tried.begin(), tried.end()) / static_cast<double>(tried.size());
      attempts += mean;
      hardest = std::max(hardest, {mean, level});
      longest = std::max(longest, {waited[waited.size() * 9 / 10], level});
    }
    std::string bar;
    for (int days = static_cast<int>(std::lround(day - before)); days > 0; --days) bar += "▇";
    fmt::print("  stage {:2}  day {:5.1f}  {:3.0f} attempts, most at {} {} ({:.1f}), ", stage + 1, day, attempts,
               hardest.second + from, settings::Chapter[hardest.second + from].name.shown, hardest.first);
    fmt::print("longest wait at {} ({:.1f} days for one in ten)  {}\n", longest.second + from, longest.first, bar);
    before = day;
  }
}

void run() {
  const std::vector<Climbs> all = climbAll();
  show(all, "the story", &Climbs::story, 1);
  show(all, "its elite levels", &Climbs::elite, settings::eliteOf(1));
}

const Register campaign{"campaign", &run, Register::OnlyNamed};

}  // namespace

}  // namespace kx::bench
