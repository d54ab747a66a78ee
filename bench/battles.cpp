#include "fight/fight.hpp"
#include "host/services.hpp"
#include "ratio.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Item/Needle.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Player/Acupoint.hpp"

#include <barrier>
#include <chrono>
#include <thread>

namespace kx::bench {

namespace {

/// A layer for battles, without a log.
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

/// With simple kung fu, a battle between two of them takes some forty rounds.
fight::PlayerFightInfo fighter(std::span<const int> kongfu) {
  using enum egame::PlayerFightAttr;
  fight::PlayerFightInfo made;
  made.attrs = {{Hp, 5450}, {Mp, 2500}, {Attk, 670}, {Def, 460}, {Fly, 45}, {Hand, 45}, {Hit, 770}, {Dodge, 250},
                {HpRegeneracy, 70}, {MpRegeneracy, 340}, {Carom, 80}, {Crit, 290}};
  for (const int typeId : kongfu)
    made.kongfuUse[static_cast<int>(made.kongfuUse.size()) + 1] = {.typeId = typeId, .lv = 50, .skillLv = 4};
  return made;
}

/// Fighters who take turns: each fights the next one.
class Fighters {
 public:
  explicit Fighters(std::vector<fight::PlayerFightInfo> all) : mAll(std::move(all)) {}

  fight::Rounds fight() {
    fight::ObjInfo a{.type = egame::FightObjType::Plr, .fight = 1}, b = a;
    const fight::PlayerFightInfo& first = mAll[mNext];
    mNext = (mNext + 1) % mAll.size();
    return fight::CFight(a, &first, b, &mAll[mNext]).start().rounds;
  }

 private:
  std::vector<fight::PlayerFightInfo> mAll;
  std::size_t mNext = 0;
};

Fighters beginners() {
  return Fighters({fighter(std::array{20101, 20201, 20302, 20401, 20502, 20601}),
                   fighter(std::array{20102, 20202, 20303, 20402, 20505, 20602})});
}

/// Players who together use all kung fu, buffs and needles of the game. Their battles take as long as the beginners'.
Fighters everybody() {
  Random random(1);
  std::vector<int> kongfu, needles;
  for (const settings::KongfuRow& row : settings::Kongfu)
    kongfu.insert(kongfu.begin() + static_cast<int>(random.next() % (kongfu.size() + 1)), row.id);
  for (const settings::NeedleRow& row : settings::Needle) needles.push_back(row.firstItem());
  const auto oneOf = [&](const auto& rows) { return *(rows.begin() + random.next() % rows.size()); };

  std::vector<fight::PlayerFightInfo> all;
  for (std::size_t at = 0; at + 6 <= kongfu.size(); at += 6) {
    fight::PlayerFightInfo& made = all.emplace_back(fighter(std::span(kongfu).subspan(at, 6)));
    made.attrs[egame::PlayerFightAttr::Hp] *= 7;
    for (int buffs = 0; buffs < 3; ++buffs) made.buffList.push_back(oneOf(settings::Buffer).id);
    for (const settings::AcupointRow& acupoint : settings::Acupoint)
      if (acupoint.meridianId <= static_cast<int>(all.size()) % 9)
        made.meridianInfo[acupoint.meridianId][acupoint.id] = {.typeId = oneOf(needles), .value = {}};
  }
  return Fighters(std::move(all));
}

double battlesPerSecond(int threads) {
  constexpr int kBattles = 20'000;
  std::barrier barrier(threads + 1);
  std::vector<std::jthread> fighting;
  for (int at = 0; at < threads; ++at)
    fighting.emplace_back([&] {
      const Arena arena;
      Fighters fighters = everybody();
      for (int times = 0; times < kBattles; ++times) fighters.fight();  // warms up the thread's caches
      barrier.arrive_and_wait();
      for (int times = 0; times < kBattles; ++times) fighters.fight();
      barrier.arrive_and_wait();
    });
  barrier.arrive_and_wait();
  const auto start = std::chrono::steady_clock::now();
  barrier.arrive_and_wait();
  return threads * kBattles / std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void run() {
  const Arena arena;
  Fighters simple = beginners(), all = everybody();
  constexpr int kBattles = 2000;
  for (int times = 0; times < kBattles; ++times) all.fight();
  std::size_t rounds = 0;
  const std::int64_t before = allocations();
  for (int times = 0; times < kBattles; ++times) rounds += all.fight().size();
  show("per battle", static_cast<double>(allocations() - before) / kBattles, "allocations");
  show("per battle", static_cast<double>(rounds) / kBattles, "rounds");

  const double one = battlesPerSecond(1);
  const double eight = battlesPerSecond(8);
  show("with one thread", one, "battles per second");
  show("with eight threads", eight, "battles per second");
  show("speed-up with eight threads", eight / one, "x");

  measure({"a battle with all kinds of skills", "one with simple kung fu", 4, [&] { all.fight(); },
           [&] { simple.fight(); }});
  const fight::Rounds report = simple.fight();
  measure({"a battle", "converting its report to a record", 1, [&] { simple.fight(); },
           [&] { benchmark::DoNotOptimize(report.toValue()); }});
}

const Register battles{"battles", &run};

}  // namespace

}  // namespace kx::bench
