#pragma once

#include "common_fun/activity.hpp"
#include "consts/egame.hpp"

#include <span>

/// A player's progress towards the prizes of daily tasks and payments, and which prizes he has claimed.
namespace kx::common_fun {

struct TaskProgress {
  int count = 0;
  bool isGet = false;  // the task's prize has been claimed
};
BOOST_DESCRIBE_STRUCT(TaskProgress, (), (count, isGet))

/// The number of completed daily tasks. The progress is keyed by position in `DailyTasks::tasks`.
int getComMaxTasks(const std::map<int, TaskProgress>& tasksList);

/// A player's total payments or spending in an activity.
struct HeapRmbRecord {
  double heapRmb = 0;
  std::map<int, bool> gift{};          // the claimed prizes, by step
  std::optional<std::int64_t> time{};  // the end of the activity, or the day that the sum belongs to
};
BOOST_DESCRIBE_STRUCT(HeapRmbRecord, (), (heapRmb, gift, time))
using HeapRmbRecords = std::map<egame::HeapRmbType, HeapRmbRecord>;

/// Resets the sums whose activity isn't open or whose time is over. An activity without an end doesn't count as open
/// here. The host sets the time of a daily sum when it adds to the sum.
void getHeapRmbInfo(HeapRmbRecords& plrHeapRmbInfo, const std::map<egame::HeapRmbType, ActInfo>& heapRmbInfo,
                    std::optional<std::int64_t> tm = {});

/// The prizes that a player has claimed in an activity.
struct VipPrizeRecord {
  std::optional<std::int64_t> startTime{};
  std::optional<std::int64_t> endTime{};
  std::map<int, int> priceList{};
};
BOOST_DESCRIBE_STRUCT(VipPrizeRecord, (), (startTime, endTime, priceList))

/// Resets the record if it belongs to another activity than the current one.
void getVipPrizeInfo(VipPrizeRecord& plrVipPrizeInfo, const ActInfo& actInfo);

/// A list of prizes, with currencies separated from items.
struct SplitPrizes {
  std::optional<int> rmb{};
  std::optional<int> money{};
  std::optional<int> point{};
  std::map<int, int> items{};  // counts
  friend bool operator==(const SplitPrizes&, const SplitPrizes&) = default;
};
BOOST_DESCRIBE_STRUCT(SplitPrizes, (), (rmb, money, point, items))

/// Each id may be listed only once.
SplitPrizes getItemList(std::span<const global::PrizeEntry> itemList);

}  // namespace kx::common_fun
