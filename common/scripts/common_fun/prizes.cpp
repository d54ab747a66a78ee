/*
 * Brings stored progress in line with the current activities, counts finished tasks and sorts
 * prize lists. The two reset functions change the player's record in place, so call them before
 * reading its sums or claims.
 */
#include "common_fun/prizes.hpp"

#include "base/time_mgr.hpp"
#include "common_fun/day.hpp"
#include "global/DailyTasks.hpp"

namespace kx::common_fun {

int getComMaxTasks(const std::map<int, TaskProgress>& tasksList) {
  int done = 0;
  for (const auto& [position, progress] : tasksList) {
    const global::DailyTask* task = global::DailyTasks::tasks.find(position);
    // Whether the prize was claimed doesn't matter.
    if (task != nullptr && progress.count >= task->count) ++done;
  }
  return done;
}

void getHeapRmbInfo(HeapRmbRecords& plrHeapRmbInfo, const std::map<egame::HeapRmbType, ActInfo>& heapRmbInfo,
                    std::optional<std::int64_t> tm) {
  const std::int64_t now = tm.value_or(time_mgr::now());
  for (const auto& [type, activity] : heapRmbInfo) {
    HeapRmbRecord& record = plrHeapRmbInfo[type];
    bool isOver = !isActivityInTime(activity.openTime, activity.closeTime, true);
    if (!isOver && type == egame::HeapRmbType::DayTime) {
      // A record without a time counts as day 0 and is reset.
      isOver = !isSameDay(now, record.time.value_or(0));
    } else if (!isOver) {
      // Another end means another activity. The new end is stored, so the next call keeps the sum.
      isOver = record.time != activity.closeTime || *activity.closeTime <= now;
      record.time = activity.closeTime;
    }
    // Clears the sum and the claimed prizes but keeps the time.
    if (isOver) record = {.time = record.time};
  }
}

void getVipPrizeInfo(VipPrizeRecord& plrVipPrizeInfo, const ActInfo& actInfo) {
  // Both times must be set and equal for the claims to survive.
  if (plrVipPrizeInfo.startTime && plrVipPrizeInfo.startTime == actInfo.openTime && plrVipPrizeInfo.endTime &&
      plrVipPrizeInfo.endTime == actInfo.closeTime)
    return;
  plrVipPrizeInfo = {.startTime = actInfo.openTime, .endTime = actInfo.closeTime};
}

SplitPrizes getItemList(std::span<const global::PrizeEntry> itemList) {
  using global::GameSet;
  SplitPrizes split;
  // Counts are assigned, not added up.
  for (const auto& [typeId, count] : itemList) {
    if (typeId == GameSet::rmbItemId)
      split.rmb = count;
    else if (typeId == GameSet::moneyItemId)
      split.money = count;
    else if (typeId == GameSet::pointItemId)
      split.point = count;
    else
      split.items[typeId] = count;
  }
  return split;
}

}  // namespace kx::common_fun
