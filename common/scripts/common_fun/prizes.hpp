#pragma once

#include "common_fun/activity.hpp"
#include "consts/egame.hpp"

#include <span>

/// What a player has done for the prizes of daily tasks and payments, and which of them he has taken.
namespace kx::common_fun {

struct TaskProgress {
  int count = 0;
  bool isGet = false;  // the task's prize is taken
};
BOOST_DESCRIBE_STRUCT(TaskProgress, (), (count, isGet))

/// How many daily tasks are done; the progress is by position in `DailyTasks::tasks`.
int getComMaxTasks(const std::map<int, TaskProgress>& tasksList);

/// What a player has paid or spent in an activity.
struct HeapRmbRecord {
  double heapRmb = 0;
  std::map<int, bool> gift{};          // the prizes taken, by step
  std::optional<std::int64_t> time{};  // the end of the activity, or the day that the sum belongs to
};
BOOST_DESCRIBE_STRUCT(HeapRmbRecord, (), (heapRmb, gift, time))
using HeapRmbRecords = std::map<egame::HeapRmbType, HeapRmbRecord>;

/// Begins the sums anew whose activity isn't open, or whose time is over. An activity needs an end to be open here. The
/// host sets the time of a day's sum when it adds to it.
void getHeapRmbInfo(HeapRmbRecords& plrHeapRmbInfo, const std::map<egame::HeapRmbType, ActInfo>& heapRmbInfo,
                    std::optional<std::int64_t> tm = {});

/// The prizes that a player has taken in an activity.
struct VipPrizeRecord {
  std::optional<std::int64_t> startTime{};
  std::optional<std::int64_t> endTime{};
  std::map<int, int> priceList{};
};
BOOST_DESCRIBE_STRUCT(VipPrizeRecord, (), (startTime, endTime, priceList))

/// Moves the record on to the activity that is held now.
void getVipPrizeInfo(VipPrizeRecord& plrVipPrizeInfo, const ActInfo& actInfo);

/// A list of prizes with its currencies apart.
struct SplitPrizes {
  std::optional<int> rmb{};
  std::optional<int> money{};
  std::optional<int> point{};
  std::map<int, int> items{};  // counts
  friend bool operator==(const SplitPrizes&, const SplitPrizes&) = default;
};
BOOST_DESCRIBE_STRUCT(SplitPrizes, (), (rmb, money, point, items))

/// A list names an id once.
SplitPrizes getItemList(std::span<const global::PrizeEntry> itemList);

}  // namespace kx::common_fun
