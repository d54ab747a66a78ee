#pragma once

#include "host/server/story.hpp"

/// Battles with a limited number of runs per day: the copies of activities, and the trial halls of the sects.
namespace kx::host {

// The parts of `runChapter` for a copy
Outcome checkCopy(const Player& player, const StartChapter& request);
ChapterRun runCopy(Player& player, const StartChapter& request);

/// An activity's runs per day: its `specialNum` while that applies, else `common_fun::getDailyActivityNum`.
int runsPerDay(int activityId);

struct BuyRuns {
  int despairId = 0;  // the activity
  int count = 0;
};
BOOST_DESCRIBE_STRUCT(BuyRuns, (), (despairId, count))
Outcome buyRuns(Player& player, const BuyRuns& request);

struct BuyHallRuns {
  int class_ = 0;  // the sect
  int count = 0;
};
BOOST_DESCRIBE_STRUCT(BuyHallRuns, (), (class_, count))
Outcome buyHallRuns(Player& player, const BuyHallRuns& request);

}  // namespace kx::host
