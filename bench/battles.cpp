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

/// Two of them fight for some forty rounds when they know only what is simple.
fight::PlayerFightInfo fighter(std::span<const int> kongfu) {
  using enum egame::PlayerFightAttr;
  fight::PlayerFightInfo made;
  made.attrs = {{Hp, 5450}, {Mp, 2500}, {Attk, 670}, {Def, 460}, {Fly, 45}, {Hand, 45}, {Hit, 770}, {Dodge, 250},
                {HpRegeneracy, 70}, {MpRegeneracy, 340}, {Carom, 80}, {Crit, 290}};
  for (const int typeId : kongfu)
    made.kongfuUse[static_cast<int>(made.kongfuUse.size()) + 1] = {.typeId = typeId, .lv = 50, .skillLv = 4};
  return made;
}

/// Fighters who meet in turns.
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

/// All kung fu, buffs and needles of the game, spread over its players. Their battles last as long as the beginners'.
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
  std::barrier together(threads + 1);
  std::vector<std::jthread> fighting;
  for (int at = 0; at < threads; ++at)
    fighting.emplace_back([&] {
      const Arena arena;
      Fighters fighters = everybody();
      for (int times = 0; times < kBattles; ++times) fighters.fight();  // each thread works its skills out once
      together.arrive_and_wait();
      for (int times = 0; times < kBattles; ++times) fighters.fight();
      together.arrive_and_wait();
    });
  together.arrive_and_wait();
  const auto start = std::chrono::steady_clock::now();
  together.arrive_and_wait();
  return threads * kBattles / std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void run() {
  const Arena arena;
  Fighters old = beginners(), all = everybody();
  constexpr int kBattles = 2000;
  for (int times = 0; times < kBattles; ++times) all.fight();
  std::size_t rounds = 0;
  const std::int64_t before = allocations();
  for (int times = 0; times < kBattles; ++times) rounds += all.fight().size();
  show("of a battle", static_cast<double>(allocations() - before) / kBattles, "allocations");
  show("of a battle", static_cast<double>(rounds) / kBattles, "rounds");

  const double alone = battlesPerSecond(1);
  const double together = battlesPerSecond(8);
  show("on one core", alone, "battles a second");
  show("from eight threads", together, "battles a second");
  show("from eight threads, against one", together / alone, "x");

  measure({"a battle with anything that the game has", "one with simple kung fu", 4, [&] { all.fight(); },
           [&] { old.fight(); }});
  const fight::Rounds report = old.fight();
  measure({"a battle", "making a record of its report, to be sent", 1, [&] { old.fight(); },
           [&] { benchmark::DoNotOptimize(report.toValue()); }});
}

const Register battles{"battles", &run};

}  // namespace

}  // namespace kx::bench
