/*
 * Checks the energy cost of copies, the daily number of activity runs, and the counters that start
 * afresh on a new day. The fixture provides rows for copies and activities and two activity maps
 * that differ in their opening time alone. The counter functions change the record they are given,
 * so the order of calls within a test matters.
 */
#include "common_fun/runs.hpp"

#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

class Runs : public testing::Test {
 protected:
  static constexpr std::int64_t kNow = 1'445'000'000, kDay = 86'400;

  Runs() { layer.now = kNow; }

  const settings::TestRows<settings::CopiesRow> copies{
      settings::Copies,
      {{.id = 31, .smpLv = 6},
       {.id = 32, .smpLv = 6, .specialOpenTime = kNow, .specialCloseTime = kNow + 1, .specialSmpLv = 3},
       {.id = 33, .smpLv = 6, .specialOpenTime = kNow - 1, .specialCloseTime = kNow, .specialSmpLv = 3}}};
  const settings::TestRows<settings::DailyActivityRow> activities{settings::DailyActivity,
                                                                  {{.id = 8, .battleNum = 10}}};
  test::TestLayer layer;
  const ActInfos open{{8, {.openTime = kNow - 5, .closeTime = -1, .count = 4, .powerList = {{31, 2}}}}};
  const ActInfos closed{{8, {.openTime = kNow + 5, .closeTime = -1, .count = 4, .powerList = {{31, 2}}}}};
};

TEST_F(Runs, CostEnergy) {
  EXPECT_EQ(getCopiesSmpLv(31, 8), 6);
  EXPECT_EQ(getCopiesSmpLv(32, 8), 3);
  // The special period of copy 33 ends exactly now and no longer applies, so this end is
  // exclusive, unlike an activity's closeTime.
  EXPECT_EQ(getCopiesSmpLv(33, 8), 6);
  EXPECT_EQ(getCopiesSmpLv(31, 8, open), 2);
  // The open activity also switches off the copy's own special cost of 3, although that period is
  // running.
  EXPECT_EQ(getCopiesSmpLv(32, 8, open), 6) << "an activity that doesn't name the copy";
  EXPECT_EQ(getCopiesSmpLv(31, 8, closed), 6);
  EXPECT_EQ(getCopiesSmpLv(31, 9, open), 6);
  EXPECT_THROW(getCopiesSmpLv(99, 8), Error);
}

TEST_F(Runs, AreCountedByActivity) {
  EXPECT_EQ(getDailyActivityNum(8), 10);
  EXPECT_EQ(getDailyActivityNum(8, open), 4);
  EXPECT_EQ(getDailyActivityNum(8, closed), 10);
  // An open activity without a count gives 0 and doesn't fall back to the row's 10.
  EXPECT_EQ(getDailyActivityNum(8, {{8, {.openTime = 0, .closeTime = -1}}}), 0);
}

TEST_F(Runs, InTrialHallsAreResetDaily) {
  TrialHallRuns runs{.time = kNow, .count = 6, .buyCount = 2};
  // The figures fit 5 daily runs plus 2 bought less 6 used, which leaves 1. A day later both
  // counters are cleared and 5 are left.
  EXPECT_EQ(getMenpaiCopiesCount(runs, 1), 1);
  EXPECT_EQ(getMenpaiCopiesCount(runs, 1, kNow + kDay), 5);
  EXPECT_EQ(runs.count, 0);
  EXPECT_EQ(runs.buyCount, 0);
  // The reset leaves the time as it was, whereas getBuyDesCouInfo moves buyTime on to the new day.
  EXPECT_EQ(runs.time, kNow);
  EXPECT_THROW(getMenpaiCopiesCount(runs, 11), Error);
}

TEST_F(Runs, BoughtOnesAreResetDaily) {
  BoughtRuns bought{.buyTime = kNow, .countInfo = {{50, 2}, {51, 1}}};
  EXPECT_EQ(getAllBuyDesCou(getBuyDesCouInfo(bought)), 3);
  EXPECT_EQ(getBuyDesCouById(bought, 50), 2);
  EXPECT_EQ(getBuyDesCouById(bought, 52), 0);

  EXPECT_TRUE(getBuyDesCouInfo(bought, kNow + kDay).empty());
  EXPECT_EQ(bought.buyTime, kNow + kDay);
}

}  // namespace
}  // namespace kx::common_fun
