/*
 * Leads a player through the tower, chamber by chamber. The state of a challenge is `next` in his
 * `TowerRecord`: the one chamber he may enter, or 0 if no challenge is running. `challengeTower`
 * sets it to the first chamber, and `runChamber` moves it on after a win and clears it after a
 * defeat or the last chamber. Chambers are entered through `runChapter`, which calls
 * `checkChamber` before `runChamber`.
 */
#include "host/server/tower.hpp"

#include "global/DengfengTower.hpp"
#include "global/GameSet.hpp"
#include "global/Vip.hpp"
#include "host/server/routines.hpp"
#include "settings/Activity/Tower.hpp"

namespace kx::host {

using global::DengfengTower;
using global::Vip;

/// The chamber after `id`, or the first one for 0. Returns 0 after the last.
static int chamberAbove(int id) {
  // Takes the first greater id in table order, so ids have to ascend within a floor and from floor
  // to floor. `id` itself need not exist.
  for (const settings::DengfengtowerActivityRow& floor : settings::DengfengtowerActivity)
    for (const int chamber : floor.copiesList)
      if (chamber > id) return chamber;
  return 0;
}

/// The record with the counts of today. If the next chamber has been deleted, the challenge is over.
static TowerRecord towerToday(const Player& player) {
  // A copy: the new day takes effect only when a caller stores the record with `setTower`.
  TowerRecord tower = player.data().tower;
  if (settings::DengfengtowerCopies.find(tower.next) == nullptr) tower.next = 0;
  if (isToday(tower.time)) return tower;
  tower.time = now();
  // Only the counts of the day are cleared. `next`, `best` and `total` stay, so a challenge can be
  // continued on the next day.
  tower.fightCount = tower.buyCount = 0;
  return tower;
}

// A challenge

Outcome challengeTower(Player& player, const Value&) {
  TowerRecord tower = towerToday(player);
  if (tower.next != 0) return {results::TowerBegun};
  // Bought challenges raise the limit of the day. With a `dayCount` of 1 and 2 bought, a third
  // challenge may start and a fourth is refused.
  if (tower.fightCount >= DengfengTower::dayCount + tower.buyCount) return {results::ChapterTimesLess};
  if (player.info().energy < DengfengTower::challengeEnergy)
    return {results::EnergyLess, {DengfengTower::challengeEnergy}};
  const int first = chamberAbove(0);
  // Only the first chamber needs room now; `checkChamber` asks again for each chamber on entry.
  if (Outcome refusal = checkSpace(player, {settings::DengfengtowerCopies[first].pricesId}); !refusal.isOk())
    return refusal;
  // The energy is paid once for the whole challenge. `runChamber` takes none.
  player.addEnergy(-DengfengTower::challengeEnergy, elog::LogValue::Chapter);
  ++tower.fightCount;
  ++tower.total;
  tower.startTime = now();
  tower.next = first;
  player.setTower(tower);
  return {};
}

Outcome checkChamber(const Player& player, int id) {
  const settings::DengfengtowerCopiesRow* chamber = settings::DengfengtowerCopies.find(id);
  if (chamber == nullptr) return {results::ChapterNone};
  // The stored record is enough here, because the counts of the day don't matter once a challenge
  // is running.
  const int next = player.data().tower.next;
  // Tells a player without a challenge apart from one who asks for a chamber other than his next.
  if (next == 0) return {results::TowerClosed};
  if (next != id) return {results::ChapterNotOpen};
  return checkSpace(player, {chamber->pricesId});
}

ChapterRun runChamber(Player& player, int id) {
  const settings::DengfengtowerCopiesRow& chamber = settings::DengfengtowerCopies[id];
  ChapterRun run{.battle = fightNpc(player, chamber.batNpc)};
  TowerRecord tower = player.data().tower;
  // After the last chamber `chamberAbove` gives 0, so a complete climb ends the challenge just as
  // a defeat does.
  tower.next = run.battle.isWin ? chamberAbove(id) : 0;
  // The maximum, because a new challenge starts again from the bottom and must not lower the best
  // result.
  if (run.battle.isWin) tower.best = std::max(tower.best, id);
  player.setTower(tower);
  if (run.battle.isWin) run.paid = payPackage(player, chamber.pricesId);
  return run;
}

Outcome buyChallenge(Player& player, const Value&) {
  TowerRecord tower = towerToday(player);
  // A VIP level without an entry allows no purchases.
  const int max = Vip::BuydengfengtowerCount(Vip::vipLvl(player.info().vipPayRmb)).value_or(0);
  if (tower.buyCount >= max) return {max < 1 ? results::RunsVipLess : results::RunsMost};
  // The price depends on which purchase of the day it is, so the count is raised first: the first
  // purchase looks up 1.
  const int price = static_cast<int>(Vip::BuydengfengtowerRmb(++tower.buyCount));
  const Outcome paid = player.pay({{global::GameSet::rmbItemId, price}}, elog::LogItem::Runs);
  if (!paid.isOk()) return paid;
  // Reached only after payment; until then the raised count exists just in the copy.
  player.setTower(tower);
  return {};
}

// The response to CS_GetTowerInfo

struct TowerInfo {
  double startTime = 0;
  int fightCount = 0;
  int buyCount = 0;
  int totoalChallengeCount = 0;
  bool isComplete = false;  // the player has cleared the last chamber
  bool isEnd = false;       // no challenge is running
  int lastMaxFloor = 0;
  int lastMaxRound = 0;                         // the chamber on that floor
  std::map<int, std::vector<int>> towerList{};  // the remaining chambers, by floor
};
BOOST_DESCRIBE_STRUCT(TowerInfo, (), (startTime, fightCount, buyCount, totoalChallengeCount, isComplete, isEnd,
                                      lastMaxFloor, lastMaxRound, towerList))

using settings::kChambersOfFloor;
// Both count from 1 and need chambers numbered without gaps from 1. If a floor had 5 chambers,
// chamber 10 would be floor 2, round 5, and chamber 12 floor 3, round 2. 0, for no chamber yet,
// stays 0.
static int floorOf(int chamber) { return chamber == 0 ? 0 : (chamber - 1) / kChambersOfFloor + 1; }
static int roundOf(int chamber) { return chamber == 0 ? 0 : (chamber - 1) % kChambersOfFloor + 1; }

// Only reads: the counts may already be those of a new day, but they are not stored here.
Outcome towerInfo(Player& player, const Value&) {
  const TowerRecord tower = towerToday(player);
  TowerInfo info{.startTime = tower.startTime,
                 .fightCount = tower.fightCount,
                 .buyCount = tower.buyCount,
                 .totoalChallengeCount = tower.total,
                 .isComplete = tower.best != 0 && chamberAbove(tower.best) == 0,
                 .isEnd = tower.next == 0,
                 .lastMaxFloor = floorOf(tower.best),
                 .lastMaxRound = roundOf(tower.best)};
  // Ends because `chamberAbove` gives a greater id each time and 0 after the last. Without a
  // running challenge the list stays empty.
  for (int chamber = tower.next; chamber != 0; chamber = chamberAbove(chamber))
    info.towerList[floorOf(chamber)].push_back(chamber);
  return {.more = {{"plrInfo", toValue(info)}}};
}

void addTowerRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_GetTowerInfo", operation("SC_GetGetTowerInfoRet", &towerInfo));
  handler.registerMsgRoutine("CS_Challenge", operation("SC_StartChanllengeRet", &challengeTower));
  handler.registerMsgRoutine("CS_AddDengfengtowerCount", operation("SC_DengfengtowerRet", &buyChallenge));
}

}  // namespace kx::host
