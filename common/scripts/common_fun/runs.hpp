#pragma once

#include "common_fun/activity.hpp"

/// How many runs of copies and trial halls a player has per day, and what a run costs.
namespace kx::common_fun {

using ActInfos = std::map<int, ActInfo>;  // by row of `DailyActivity`

/// The energy cost of one run of a copy that is entered through activity `despairType`.
int getCopiesSmpLv(int id, int despairType, const ActInfos& actInfo = {});

/// An activity's runs per day, without the special number that its row can set for some time (`specialNum`).
int getDailyActivityNum(int id, const ActInfos& actInfo = {});

/// A player's runs in a sect's trial hall on the day of `time`.
struct TrialHallRuns {
  std::int64_t time = 0;
  int count = 0;
  int buyCount = 0;
};
BOOST_DESCRIBE_STRUCT(TrialHallRuns, (), (time, count, buyCount))

/// The runs left in the hall. Resets the counts on a new day; whoever changes the counts must set the time.
int getMenpaiCopiesCount(TrialHallRuns& info, int class_, std::optional<std::int64_t> tm = {});

using RunCounts = std::map<int, int>;  // by row of `DailyActivity`

/// The runs of daily copies that a player bought on the day of `buyTime`.
struct BoughtRuns {
  std::int64_t buyTime = 0;
  RunCounts countInfo{};
};
BOOST_DESCRIBE_STRUCT(BoughtRuns, (), (buyTime, countInfo))

/// The runs bought today. Resets the record on a new day.
RunCounts& getBuyDesCouInfo(BoughtRuns& buyDesCouInfo, std::optional<std::int64_t> time = {});
int getAllBuyDesCou(const RunCounts& countInfo);
int getBuyDesCouById(BoughtRuns& buyDesCouInfo, int dailyId);

}  // namespace kx::common_fun
