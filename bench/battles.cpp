#include "fight/fight.hpp"
#include "host/services.hpp"
#include "ratio.hpp"
#include "settings/Host/Npc.hpp"

#include <barrier>
#include <chrono>
#include <thread>

namespace kx::bench {

namespace {

/// A layer that is ready for battles and logs nothing.
class Arena {
 public:
  Arena() { host::startLayer(true); }

 private:
  Services services() const {
    Services made = mHost.services();
    made.logger = nullptr;
    return made;
  }

  host::HostServices mHost;
  Layer mLayer{services(), 1};
};

/// Two sides with six kung fu each.
class Duel {
 public:
  fight::Rounds fight() const {
    fight::ObjInfo a{.type = egame::FightObjType::Plr};
    fight::ObjInfo b{.type = egame::FightObjType::Plr};
    a.fight = b.fight = 1;
    return fight::CFight(a, &mA, b, &mB).start().rounds;
  }

 private:
  static fight::PlayerFightInfo fighter(int npcId, std::initializer_list<int> kongfu) {
    fight::PlayerFightInfo made;
    for (const auto& [attr, value] : settings::Npc[npcId].attrs) made.attrs[attr] = value;
    for (const int typeId : kongfu)
      made.kongfuUse[static_cast<int>(made.kongfuUse.size()) + 1] = {.typeId = typeId, .lv = 50, .skillLv = 4};
    return made;
  }

  fight::PlayerFightInfo mA = fighter(700006, {20101, 20201, 20302, 20401, 20502, 20601});
  fight::PlayerFightInfo mB = fighter(700007, {20102, 20202, 20303, 20402, 20505, 20602});
};

double battlesPerSecond(int threads) {
  constexpr int kBattles = 20'000;
  std::barrier together(threads + 1);
  std::vector<std::jthread> fighting;
  for (int at = 0; at < threads; ++at)
    fighting.emplace_back([&] {
      const Arena arena;
      const Duel duel;
      together.arrive_and_wait();
      for (int times = 0; times < kBattles; ++times) duel.fight();
      together.arrive_and_wait();
    });
  together.arrive_and_wait();
  const auto start = std::chrono::steady_clock::now();
  together.arrive_and_wait();
  return threads * kBattles / std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void run() {
  const Arena arena;
  const Duel duel;
  constexpr int kBattles = 1000;
  std::size_t rounds = 0;
  const std::int64_t before = allocations();
  for (int times = 0; times < kBattles; ++times) rounds += duel.fight().size();
  show("of a battle", static_cast<double>(allocations() - before) / kBattles, "allocations");
  show("of a battle", static_cast<double>(rounds) / kBattles, "rounds");

  const double alone = battlesPerSecond(1);
  const double together = battlesPerSecond(8);
  show("on one core", alone, "battles a second");
  show("from eight threads", together, "battles a second");
  show("from eight threads, against one", together / alone, "x");

  const fight::Rounds report = duel.fight();
  measure({"a battle", "making a record of its report, to be sent", 1, [&] { duel.fight(); },
           [&] { benchmark::DoNotOptimize(report.toValue()); }});
}

const Register battles{"battles", &run};

}  // namespace

}  // namespace kx::bench
