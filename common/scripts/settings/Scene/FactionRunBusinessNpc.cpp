#include "settings/Scene/FactionRunBusinessNpc.hpp"

#include "global/FactionRunBusiness.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/Scene/Scene.hpp"

#include <fmt/core.h>

#include <cmath>
#include <ranges>

namespace kx::settings {

using global::FactionRunBusiness;

namespace {

constexpr int kWays = 4;    // the heroes of each tier's first scene are on the first way, and so on
constexpr int kTeams = 48;  // of each kind per way, as many as heroes
constexpr int kFirstMixed = kWays * kTeams + 1;
constexpr int kFirstEqual = 2 * kWays * kTeams + 1;

/// The scenes of the three heroes of the same rank, by way.
constexpr int kScenesOfEquals[kWays][3] = {{1, 2, 3}, {1, 2, 4}, {2, 3, 4}, {2, 3, 1}};

constexpr std::array kHouses{"黑水帮", "黑风寨", "绕梁坊", "松烟庄"};

std::vector<int> stopsOnTheWay() {
  std::vector<int> stops;
  for (int stop = 1; stop <= FactionRunBusiness::factionMarket.last(); ++stop)
    if (FactionRunBusiness::factionMarket[stop].isWay) stops.push_back(stop);
  return stops;
}

/// The money of the heroes who go on trade runs, the best of each scene, by id.
using Purses = std::map<int, double>;

Purses pursesOfHeroes() {
  Purses purses;
  for (const CastRow& cast : Cast)
    makeFrom(Cast, cast, [&] {
      for (int scene = 1; scene <= kWays; ++scene) {
        const int id = cast.id * 100 + scene;
        if (Scene.find(id) == nullptr) convert::wrongValue(fmt::format("trade runs need a scene {}", id));
        auto hero = EventNpc[{id, code(SceneResult::Hero)}].info.rbegin();
        for (const double purse : cast.purses | std::views::reverse) purses.emplace((hero++)->first, purse);
      }
    });
  return purses;
}

/// The money of all heroes in a team.
int moneyOf(const FactionRunBusinessNpcRow& team, const Purses& purses) {
  double money = 0;
  for (const int hero : team.npcId) {
    if (hero == -1) continue;
    const auto purse = purses.find(hero);
    if (purse == purses.end())
      throw RowError(FactionRunBusinessNpc, team, fmt::format("hero {} doesn't go on trade runs", hero));
    money += purse->second;
  }
  return static_cast<int>(std::ceil(money));
}

/// Adds a team for each single hero, and one with the two of the same rank from other scenes.
void addEvenTeams(std::vector<FactionRunBusinessNpcRow>& teams, const Purses& purses) {
  const auto add = [&](int id, std::array<int, 3> heroes) {
    FactionRunBusinessNpcRow& team = teams.emplace_back();
    team.id = id;
    team.npcId = heroes;
  };
  for (int way = 0, place = 0; way < kWays; ++way)
    for (const int hero : purses | std::views::keys) {
      if (hero / 100 % 10 != way + 1) continue;
      const auto equalOf = [&](int scene) { return hero + 100 * (scene - way - 1); };
      const auto& [first, second, third] = kScenesOfEquals[way];
      add(1 + place, {hero, -1, -1});
      add(kFirstEqual + place, {equalOf(first), equalOf(second), equalOf(third)});
      ++place;
    }
}

}  // namespace

void FactionRunBusinessNpcRow::complete() const {
  if (std::ranges::find(npcId, -1) != npcId.end()) convert::wrongValue("npcId must list 3 heroes");
}

void FactionRunBusinessNpcRow::finish(std::vector<FactionRunBusinessNpcRow>& rows) {
  if (rows.size() != kWays * kTeams || rows.front().id != kFirstMixed || rows.back().id != kFirstEqual - 1)
    convert::wrongValue(fmt::format("expected the rows {} to {}", kFirstMixed, kFirstEqual - 1));
  const Purses purses = pursesOfHeroes();
  const std::vector<int> stops = stopsOnTheWay();
  addEvenTeams(rows, purses);
  for (FactionRunBusinessNpcRow& team : rows) {
    const int place = team.id - 1;
    team.sceneId = stops.at(place / kTeams % kWays);
    team.tradeType = team.npcId.back() == -1 ? 0 : 1;
    team.carryMoney = moneyOf(team, purses);
    team.carryToken = FactionRunBusiness::token[1];
    team.factionName = Text(kHouses[place % kHouses.size()]);
  }
}

}  // namespace kx::settings
