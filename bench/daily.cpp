#include "global/MenpaiCopies.hpp"
#include "global/YueliLvFunc.hpp"
#include "players.hpp"
#include "ratio.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Tower.hpp"
#include "settings/Player/MenPai.hpp"

#include <fmt/core.h>

#include <atomic>
#include <limits>

/// The difficulty of daily opponents in each tier. They should be hard for a player who enters the tier, and easy when
/// he leaves it.
namespace kx::bench {

namespace {

constexpr int kPlayers = 32, kTiers = 6, kMaxDays = 700;
constexpr int kTrials = 10;

/// The percentages of battles that a player wins, and the tower chambers that he clears.
struct Strength {
  double day = 0, copies = 0, hall = 0, disciples = 0, chambers = 0;
};
/// On the first and on the last day in a tier.
struct Stay {
  Strength first, last;
};
using Life = std::array<Stay, kTiers>;

/// The percentage of battles won against these opponents.
double percentWon(const host::Player& player, const std::vector<int>& npcs) {
  int won = 0;
  for (const int npc : npcs)
    for (int trial = 0; trial < kTrials; ++trial) won += host::fightNpc(player, npc).isWin;
  return 100.0 * won / static_cast<double>(npcs.size() * kTrials);
}

int climbTower(const host::Player& player) {
  int passed = 0;
  for (const settings::DengfengtowerActivityRow& floor : settings::DengfengtowerActivity)
    for (const int chamber : floor.copiesList) {
      if (!host::fightNpc(player, settings::DengfengtowerCopies[chamber].batNpc).isWin) return passed;
      ++passed;
    }
  return passed;
}

Strength strengthOf(const host::Player& player, int tier, double day) {
  std::vector<int> copies, disciples;
  for (const settings::DailyActivityRow& activity : settings::DailyActivity)
    if (!activity.openTime) copies.push_back(settings::Copies[activity.copiesList[tier - 1]].batNpc);
  for (const settings::MenPaiRow& sect : settings::MenPai) disciples.push_back(sect.battleNpc[tier - 1].npcId);
  const int hall = global::MenpaiCopies::Copies[player.info().class_].copies[tier];
  return {day, percentWon(player, copies), percentWon(player, {settings::Copies[hall].batNpc}),
          percentWon(player, disciples), static_cast<double>(climbTower(player))};
}

Life live(host::RestingClock& clock, int number, const std::function<void()>& showProgress) {
  host::Player player = beginner(number);
  host::Career career(player, clock);
  const auto day = [&, begin = clock.time] { return (clock.time - begin) / 86400; };
  Life life;
  while (!global::YueliLvFunc::isDespairLv(player.info().yueliLv)) {
    career.climb(host::Career::kEnd);
    career.rest();
  }
  for (int tier = 1; tier <= kTiers; ++tier) {
    life[tier - 1].first = strengthOf(player, tier, day());
    while (player.info().lv == tier && day() < kMaxDays) {
      career.climb(host::Career::kEnd);
      career.rest();
    }
    life[tier - 1].last = strengthOf(player, tier, day());
    showProgress();
  }
  return life;
}

/// "tier 2  day  10   85 → 100% of the copies": from the first to the last day in the tier
void run() {
  std::array<Life, kPlayers> lives;
  std::atomic<int> passed = 0;
  const auto showProgress = [&] { fmt::print(stderr, "\r  {} of {} tiers simulated ", ++passed, kPlayers * kTiers); };
  runInParallel(kPlayers, std::numeric_limits<double>::infinity(),
                [&](int number, host::RestingClock& clock) { lives[number] = live(clock, number, showProgress); });
  fmt::print(stderr, "\n");
  for (int tier = 0; tier < kTiers; ++tier) {
    const auto mean = [&](Strength Stay::*moment, double Strength::*figure) {
      double sum = 0;
      for (const Life& life : lives) sum += life[tier].*moment.*figure;
      return sum / kPlayers;
    };
    fmt::print("  tier {}  day {:3.0f}", tier + 1, mean(&Stay::first, &Strength::day));
    for (const auto& [figure, what] :
         {std::pair(&Strength::copies, "% of the copies"), std::pair(&Strength::hall, "% in the trial hall"),
          std::pair(&Strength::disciples, "% against disciples"),
          std::pair(&Strength::chambers, " chambers in the tower")})
      fmt::print("  {:3.0f} → {:3.0f}{}", mean(&Stay::first, figure), mean(&Stay::last, figure), what);
    fmt::print("\n");
  }
}

const Register daily{"daily", &run, Register::OnlyNamed};

}  // namespace

}  // namespace kx::bench
