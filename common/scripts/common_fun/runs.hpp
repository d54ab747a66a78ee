#pragma once

#include "common_fun/activity.hpp"

/// How often a player may run copies and trial halls on a day, and what a run costs.
namespace kx::common_fun {

using ActInfos = std::map<int, ActInfo>;  // by row of `DailyActivity`

/// The energy that one run of a copy costs when it is entered through that activity.
int getCopiesSmpLv(int id, int despairType, const ActInfos& actInfo = {});

/// The runs a day of an activity.
int getDailyActivityNum(int id, const ActInfos& actInfo = {});

/// A player's runs in the trial halls on the day of `time`.
struct TrialHallRuns {
  std::int64_t time = 0;
  int count = 0;
  int buyCount = 0;
};
BOOST_DESCRIBE_STRUCT(TrialHallRuns, (), (time, count, buyCount))

/// The runs that are left in the hall of a sect. On a new day the counts begin at 0; whoever changes them sets the
/// time.
int getMenpaiCopiesCount(TrialHallRuns& info, int class_, std::optional<std::int64_t> tm = {});

using RunCounts = std::map<int, int>;  // by row of `DailyActivity`

/// The runs of daily copies that a player bought on the day of `buyTime`.
struct BoughtRuns {
  std::int64_t buyTime = 0;
  RunCounts countInfo{};
};
BOOST_DESCRIBE_STRUCT(BoughtRuns, (), (buyTime, countInfo))

/// The runs that were bought today. On a new day the record begins anew.
RunCounts& getBuyDesCouInfo(BoughtRuns& buyDesCouInfo, std::optional<std::int64_t> time = {});
int getAllBuyDesCou(const RunCounts& countInfo);
int getBuyDesCouById(BoughtRuns& buyDesCouInfo, int dailyId);

}  // namespace kx::common_fun
