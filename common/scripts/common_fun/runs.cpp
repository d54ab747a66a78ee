/*
 * Works out how many runs a player has and what they cost, letting an open activity take
 * precedence over the settings tables. The player's records hold the counts of a single day and
 * are reset in place once the day has changed, so even a query can modify its argument.
 * `getAllBuyDesCou` doesn't check the day: give it the counts that `getBuyDesCouInfo` returns.
 */
#include "common_fun/runs.hpp"

#include "base/time_mgr.hpp"
#include "global/MenpaiCopies.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"

#include <algorithm>

namespace kx::common_fun {

static const ActInfo* findOpen(const ActInfos& activities, int id) {
  const auto found = activities.find(id);
  return found != activities.end() && found->second.isOpen() ? &found->second : nullptr;
}

int getCopiesSmpLv(int id, int despairType, const ActInfos& actInfo) {
  const settings::CopiesRow& copy = settings::Copies[id];
  if (const ActInfo* activity = findOpen(actInfo, despairType)) {
    const auto power = std::ranges::find(activity->powerList, id, &CopyPower::typeId);
    // An open activity that doesn't list the copy leads to the standard cost, without a look at
    // the special period below.
    return power == activity->powerList.end() ? copy.smpLv : power->powerCost;
  }
  const std::int64_t now = time_mgr::now();
  // The closing time itself is already outside the period.
  return copy.specialOpenTime <= now && now < copy.specialCloseTime ? copy.specialSmpLv : copy.smpLv;
}

int getDailyActivityNum(int id, const ActInfos& actInfo) {
  if (const ActInfo* activity = findOpen(actInfo, id)) return std::max(activity->count, 0);
  return settings::DailyActivity[id].battleNum;
}

int getMenpaiCopiesCount(TrialHallRuns& info, int class_, std::optional<std::int64_t> tm) {
  const int daily = global::MenpaiCopies::Copies[class_].count;
  // The old time stays, so the counts are cleared again by each call until the caller sets it.
  // Example for the result: 3 daily runs, 2 bought and 4 used leave 3 + 2 - 4 = 1.
  if (!time_mgr::isSameDay(tm.value_or(time_mgr::now()), info.time)) info.buyCount = info.count = 0;
  return daily + info.buyCount - info.count;
}

RunCounts& getBuyDesCouInfo(BoughtRuns& buyDesCouInfo, std::optional<std::int64_t> time) {
  const std::int64_t today = time.value_or(time_mgr::now());
  // Replacing the whole record also empties its map. The returned reference points into the
  // caller's record and lives no longer than that.
  if (!time_mgr::isSameDay(buyDesCouInfo.buyTime, today)) buyDesCouInfo = {.buyTime = today};
  return buyDesCouInfo.countInfo;
}

int getAllBuyDesCou(const RunCounts& countInfo) {
  int total = 0;
  for (const auto& [dailyId, count] : countInfo) total += count;
  return total;
}

int getBuyDesCouById(BoughtRuns& buyDesCouInfo, int dailyId) {
  const RunCounts& counts = getBuyDesCouInfo(buyDesCouInfo);
  const auto bought = counts.find(dailyId);
  return bought == counts.end() ? 0 : bought->second;
}

}  // namespace kx::common_fun
