/*
 * Pays the rewards of several runs of a cleared level without fighting, and sells resets of the
 * day's runs. `sweep` tests the whole batch with `check`, charges for it with `pay`, then counts
 * the runs and pays the package once per run. Both operations change the same `ChapterRecord` as a
 * fought run, so sweeps use up the daily limit of the level, and a reset frees it for both.
 */
#include "host/server/sweep.hpp"

#include "global/GameSet.hpp"
#include "global/Sweep.hpp"
#include "global/Vip.hpp"
#include "host/server/routines.hpp"
#include "host/server/story.hpp"

namespace kx::host {

using global::GameSet;
using global::SweepChoice;
using global::Vip;

static Outcome check(const Player& player, const settings::ChapterRow& level, const SweepChoice& choice) {
  const ChapterRecord record = player.getChapter(level.id);
  if (!record.isPass) return {results::SweepNotPass};
  // A batch is taken whole or not at all. With a limit of 5, 3 runs done and a choice of 3, the
  // sweep is refused, although 2 would still fit.
  if (level.times && today(record.times).times + choice.count > *level.times) return {results::ChapterTimesLess};
  const int energy = choice.count * level.energy;
  // The refusal names the energy for the entire batch, not for one run.
  if (player.info().energy < energy) return {results::EnergyLess, {energy}};
  return {};
}

/// Pays with the remaining free sweeps, then with premium currency.
static Outcome pay(Player& player, const settings::ChapterRow& level, const SweepChoice& choice) {
  // The allowance depends on what the player has paid so far. `std::clamp` keeps the result within
  // 0 and `useR`, even if more has been used than the allowance.
  const int left = Vip::SweepCount(player.info().vipPayRmb) - player.info().freeSweepCount;
  // Each free sweep saves one unit of premium currency. With `useR` 5 and 2 free sweeps left, 2
  // are used and 3 units are paid.
  const int free = std::clamp(left, 0, choice.useR);
  const Outcome paid = player.pay({{GameSet::rmbItemId, choice.useR - free}}, elog::LogItem::Runs);
  if (!paid.isOk()) return paid;
  // Used up only once the payment has succeeded.
  player.useFreeSweeps(free);
  player.addEnergy(-choice.count * level.energy, elog::LogValue::Chapter);
  return {};
}

// Swept runs count as won. `isPass` needs no change, since `check` requires a cleared level.
static void countRuns(Player& player, int levelId, int count) {
  ChapterRecord record = player.getChapter(levelId);
  record.times = today(record.times);
  record.times.times += count;
  record.times.win += count;
  player.setChapter(levelId, record);
}

Outcome sweep(Player& player, const SweepLevel& request) {
  const settings::ChapterRow* level = settings::Chapter.find(request.id);
  // An unknown level gives no choice either, so the one test below covers both. The choices
  // offered depend on the level's `diffId`.
  const SweepChoice* choice = level == nullptr ? nullptr : global::Sweep[level->diffId].find(request.type);
  if (choice == nullptr) return {results::ChapterNone};
  if (Outcome refusal = check(player, *level, *choice); !refusal.isOk()) return refusal;
  if (Outcome refusal = pay(player, *level, *choice); !refusal.isOk()) return refusal;
  // One entry per run, so that room is asked for all of them. The parentheses matter: braces would
  // make a list of the two numbers. The first-clear package is left out, because the level has
  // been cleared before.
  const std::vector<int> packages(choice->count, level->price);
  if (Outcome refusal = checkSpace(player, packages); !refusal.isOk()) return refusal;
  countRuns(player, level->id, choice->count);
  common_fun::PriceBlock paid;
  // The package is worked out anew for each run instead of being multiplied.
  for (int run = 0; run < choice->count; ++run)
    paid.add(payPackage(player, level->price,
                        {elog::LogMoney::ChapterGet, elog::LogPoint::SweepGet, elog::LogItem::ChapterGet}));
  return Outcome::rolled({{"chapterId", level->id}, {"price", toValue(paid)}});
}

Outcome resetLevel(Player& player, const ResetLevel& request) {
  const settings::ChapterRow* level = settings::Chapter.find(request.id);
  // A level without a daily limit has nothing to reset.
  if (level == nullptr || !level->times) return {results::ChapterNone};
  ChapterRecord record = player.getChapter(level->id);
  // Runs of an earlier day must not count here, or the player would pay to reset a day that is
  // over.
  record.times = today(record.times);
  if (record.times.times == 0) return {results::RunsFull};
  const int max = Vip::DiffGrowCount(player.info().vipPayRmb);
  // Two refusals: the player's VIP status allows no resets at all, or he has used today's.
  if (record.times.reset_times >= max) return {max < 1 ? results::RunsVipLess : results::RunsMost};
  record.times.times = 0;
  // Raised before the lookup, so the first reset of the day has the price for 1, the second the
  // price for 2.
  const int price = Vip::DiffGrowRmb(++record.times.reset_times);
  const Outcome paid = player.pay({{GameSet::rmbItemId, price}}, elog::LogItem::Runs);
  if (!paid.isOk()) return paid;
  // The record is a copy up to here, so a failed payment leaves the runs and the number of resets
  // as they were.
  player.setChapter(level->id, record);
  return {};
}

void addSweepRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_Sweep", operation("SC_SweepRet", &sweep));
  handler.registerMsgRoutine("CS_ResetDiffPassCount", operation("OpResult", &resetLevel));
}

}  // namespace kx::host
