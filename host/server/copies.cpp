/*
 * Decides whether a player may run a copy, runs it, and sells more runs. A request with
 * `despairId` 0 means a copy of a trial hall, whose counts are kept per sect; any other id names
 * an activity, whose used and bought runs are in two records of the player. These records are read
 * through `runsToday`, which gives blank ones on a new day, and are stored again only when a run
 * is counted or bought. `checkCopy` has to accept a request before `runCopy` gets it.
 */
#include "host/server/copies.hpp"

#include "base/time_mgr.hpp"
#include "common_fun/runs.hpp"
#include "global/BuyDespairCount.hpp"
#include "global/GameSet.hpp"
#include "global/MenpaiCopies.hpp"
#include "global/Vip.hpp"
#include "global/YueliLvFunc.hpp"
#include "host/player/results.hpp"
#include "host/server/routines.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"

namespace kx::host {

using common_fun::BoughtRuns;
using common_fun::TrialHallRuns;
using global::BuyDespairCount;
using global::MenpaiCopies;

// Which copies are open

/// The sect whose trial hall has this copy; 0 if none has.
static int hallOf(int copyId) {
  // Sects are numbered from 1, which leaves 0 free for the result that none was found.
  for (int sect = 1; sect <= MenpaiCopies::Copies.last(); ++sect)
    for (const int copy : MenpaiCopies::Copies[sect].copies)
      if (copy == copyId) return sect;
  return 0;
}

static bool isOpen(const settings::DailyActivityRow& activity) {
  constexpr int weekdayOfDay0 = 3;  // Thursday, counted from Monday
  // Gives 0 for Monday to 6 for Sunday: day 4 after the epoch, a Monday, gives (4 + 3) % 7 = 0.
  const auto today = static_cast<std::size_t>((time_mgr::getDayByTime(now()) + weekdayOfDay0) % 7);
  // Without an `openTime`, the activity is open for the whole of its weekdays.
  return activity.openDay[today] &&
         (!activity.openTime || common_fun::isActivityInTime(activity.openTime, activity.closeTime));
}

// The copy must be in the list of the very activity that is named, or a run could be counted for a
// different activity than the one it belongs to.
static bool isOffered(const StartChapter& copy) {
  if (copy.despairId == 0) return hallOf(copy.id) != 0;
  const settings::DailyActivityRow* activity = settings::DailyActivity.find(copy.despairId);
  const auto isThis = [&](int id) { return id == copy.id; };
  return activity != nullptr && std::ranges::any_of(activity->copiesList, isThis) && isOpen(*activity);
}

// Daily runs

int runsPerDay(int activityId) {
  const settings::DailyActivityRow& activity = settings::DailyActivity[activityId];
  // The period includes its opening time but not its closing time. Within it, a `specialNum` of -1
  // still leaves the usual number in force.
  const bool isSpecial = activity.specialOpenTime <= now() && now() < activity.specialCloseTime;
  return isSpecial && activity.specialNum != -1 ? activity.specialNum : common_fun::getDailyActivityNum(activityId);
}

/// The counts of a record, reset on a new day. Days are those of the shared rules, in the machine's time zone. If the
/// clock is set back over midnight, the later day continues for all records: a run that was bought on it can't be used
/// on both days.
template <class Record, class Time>
static Record runsToday(const Player& player, const Record& record, Time Record::*time) {
  const PlayerInfo& info = player.info();
  // The latest time in any record counts as the present if it is ahead of the clock. With the
  // clock set back from day 11 to day 10, a record of day 11 stays valid and one of day 10 is
  // reset.
  auto latest = std::max({static_cast<std::int64_t>(now()), static_cast<std::int64_t>(info.despairInfo.time),
                          info.buyDespairCountInfo.buyTime});
  for (const auto& [sect, runs] : player.data().hallRuns) latest = std::max(latest, runs.time);
  if (time_mgr::isSameDay(latest, static_cast<std::int64_t>(record.*time))) return record;
  Record none;
  // The blank record is stamped with `latest` instead of the clock's time, so that once stored it
  // belongs to the same day as the others.
  none.*time = static_cast<Time>(latest);
  return none;
}

static DespairInfo runsToday(const Player& player) {
  return runsToday(player, player.info().despairInfo, &DespairInfo::time);
}

static BoughtRuns boughtToday(const Player& player) {
  return runsToday(player, player.info().buyDespairCountInfo, &BoughtRuns::buyTime);
}

// A sect without an entry starts from a default record, so the caller needs no case for a first
// visit.
static TrialHallRuns hallRunsToday(const Player& player, int sect) {
  const auto& halls = player.data().hallRuns;
  const auto hall = halls.find(sect);
  return runsToday(player, hall == halls.end() ? TrialHallRuns() : hall->second, &TrialHallRuns::time);
}

// Can be negative for an activity: with 2 runs per day, none bought and 3 used while a special
// number applied, it is -1. The records are copies, so looking up an id in them doesn't change the
// player's.
static int runsLeft(const Player& player, const StartChapter& copy) {
  if (copy.despairId == 0) {
    const int sect = hallOf(copy.id);
    TrialHallRuns runs = hallRunsToday(player, sect);
    return common_fun::getMenpaiCopiesCount(runs, sect, runs.time);
  }
  return runsPerDay(copy.despairId) + boughtToday(player).countInfo[copy.despairId] -
         runsToday(player).despairList[copy.despairId];
}

// Adds to today's record, not to the stored one, so the first run of a new day makes the count 1
// and drops the counts of the day before.
static void countRun(Player& player, const StartChapter& copy) {
  if (copy.despairId == 0) {
    const int sect = hallOf(copy.id);
    TrialHallRuns runs = hallRunsToday(player, sect);
    ++runs.count;
    player.setHallRuns(sect, runs);
  } else {
    DespairInfo runs = runsToday(player);
    ++runs.despairList[copy.despairId];
    player.set<&PlayerInfo::despairInfo>(std::move(runs));
  }
}

// A run

Outcome checkCopy(const Player& player, const StartChapter& request) {
  const settings::CopiesRow* copy = settings::Copies.find(request.id);
  // This comes first because the later checks rely on the row and on a `despairId` that fits the
  // copy.
  if (copy == nullptr || !isOffered(request)) return {results::ChapterNone};
  if (BuyDespairCount::OpenDespaor.contains(request.despairId))
    if (Outcome refusal = player.checkLv(&global::YueliLvFunc::isDespairLv); !refusal.isOk()) return refusal;
  // An `openTerm` of -1 means that the copy has no condition on `lv`.
  if (copy->openTerm != -1 && player.info().lv < copy->openValue) return {results::TierLess, {copy->openValue}};
  if (runsLeft(player, request) < 1) return {results::ChapterTimesLess};
  const int energy = common_fun::getCopiesSmpLv(request.id, request.despairId);
  if (player.info().energy < energy) return {results::EnergyLess, {energy}};
  // The package is paid only after a win, but its space is asked for before the battle, when a
  // refusal still costs nothing.
  return checkSpace(player, {copy->pricesId});
}

// Expects a request that `checkCopy` has just accepted: with too little energy, `addEnergy` would
// throw after the battle. A lost battle uses up the energy and the run as well; only the package
// depends on the win.
ChapterRun runCopy(Player& player, const StartChapter& request) {
  const settings::CopiesRow& copy = settings::Copies[request.id];
  ChapterRun run{.battle = fightNpc(player, copy.batNpc)};
  player.addEnergy(-common_fun::getCopiesSmpLv(request.id, request.despairId), elog::LogValue::Chapter);
  countRun(player, request);
  if (run.battle.isWin) run.paid = payPackage(player, copy.pricesId);
  return run;
}

// More runs

/// Pays for `count` more runs, if the player can still buy that many today.
static Outcome buy(Player& player, int count, int bought) {
  const int vipLv = global::Vip::vipLvl(player.info().vipPayRmb);
  // The two refusals differ in what helps: if `count` alone exceeds the number for the VIP level,
  // a smaller count or a higher level is needed, and otherwise the runs bought earlier today stand
  // in the way.
  if (!global::RunsForSale::canBuy(vipLv, count, bought))
    return {count > global::RunsForSale::VipCount[vipLv] ? results::RunsVipLess : results::RunsMost};
  // The price depends on how many runs were bought before, so `bought` must be the count from
  // before this purchase.
  const int price = static_cast<int>(global::RunsForSale::getPrice(count, bought));
  return player.pay({{global::GameSet::rmbItemId, price}}, elog::LogItem::Runs);
}

Outcome buyRuns(Player& player, const BuyRuns& request) {
  const int id = request.despairId;
  if (!BuyDespairCount::OpenDespaor.contains(id) || !isOpen(settings::DailyActivity[id])) return {results::ChapterNone};
  if (Outcome refusal = player.checkLv(&global::YueliLvFunc::isDespairLv); !refusal.isOk()) return refusal;
  // If more runs were used while a special number applied, bought ones would only make up for them.
  if (runsLeft(player, {.despairId = id}) < 0) return {results::RunsMost};
  BoughtRuns bought = boughtToday(player);
  // The whole `countInfo` is passed on, not just this activity's entry, whereas `buyHallRuns` goes
  // by the purchases for one hall.
  const Outcome paid = buy(player, request.count, common_fun::getAllBuyDesCou(bought.countInfo));
  // The runs are added only after the payment has succeeded, so a refused one leaves the record as
  // it was.
  if (!paid.isOk()) return paid;
  bought.countInfo[id] += request.count;
  player.set<&PlayerInfo::buyDespairCountInfo>(std::move(bought));
  return {};
}

Outcome buyHallRuns(Player& player, const BuyHallRuns& request) {
  if (MenpaiCopies::Copies.find(request.class_) == nullptr) return {results::ChapterNone};
  TrialHallRuns runs = hallRunsToday(player, request.class_);
  const Outcome paid = buy(player, request.count, runs.buyCount);
  if (!paid.isOk()) return paid;
  runs.buyCount += request.count;
  player.setHallRuns(request.class_, runs);
  return {};
}

void addCopyRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_BuyDespairCount", operation("SC_BuyDespairCountRet", &buyRuns));
  handler.registerMsgRoutine("CS_BuyMenpaiCopiesCount", operation("SC_BuyMenpaiCopiesCountRet", &buyHallRuns));
}

}  // namespace kx::host
