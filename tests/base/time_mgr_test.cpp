/*
 * Checks where days, weeks and date windows begin and end, mostly one second or one day to either
 * side of a boundary. The fixture sets the time zone and supplies a layer with two clocks, `now`
 * and `time`; tests set the one that the function under test reads. Functions that compare or
 * number given timestamps need only the zone.
 */
#include "base/time_mgr.hpp"

#include "support/test_layer.hpp"
#include "support/time_zone.hpp"

#include <gtest/gtest.h>

namespace kx::time_mgr {
namespace {

constexpr std::int64_t kHour = 3'600, kDay = 24 * kHour, kWeek = 7 * kDay;
constexpr std::int64_t kMonday = 1'704'038'400;  // 2024-01-01 00:00 UTC+8

class Times : public testing::Test {
 protected:
  // POSIX notation reverses the sign: `CST-8` is eight hours ahead of UTC.
  test::TimeZone zone{"CST-8"};
  test::TestLayer layer;
};

TEST_F(Times, NumberDaysAndWeeks) {
  // Midnight of 2 January 1970 in UTC+8 is 57,600 seconds after the epoch, so day 1 begins there.
  // Week 0 begins on the first Monday, 5 January, at 316,800.
  EXPECT_EQ(getDayByTime(57'600), 1);
  EXPECT_EQ(getDayByTime(57'599), 0);
  EXPECT_EQ(getWeekByTime(316'800), 0);
  EXPECT_EQ(getWeekByTime(316'799), -1);
  EXPECT_EQ(getDayByHour(kMonday + 5 * kHour - 1, 5), getDayByTime(kMonday) - 1);
  EXPECT_EQ(getDayByHour(kMonday + 5 * kHour, 5), getDayByTime(kMonday));
  EXPECT_EQ(dayBeginTime(kMonday + kDay - 1), kMonday);

  const std::int64_t tuesdayMorning = kMonday + kDay + 5 * kHour;
  EXPECT_EQ(getWeekByDayHour(tuesdayMorning, 2, 5), getWeekByDayHour(tuesdayMorning - 1, 2, 5) + 1);
  const std::int64_t saturdayEvening = kMonday + 5 * kDay + 19 * kHour;
  // Here 2 and 5 put the boundary 29 hours before Monday's midnight, at Saturday 19:00; for
  // `getWeekByDayHour` above they put it 29 hours after, at Tuesday 05:00.
  EXPECT_FALSE(isSameWeekDayHour(saturdayEvening, saturdayEvening - 1, 2, 5));
  EXPECT_TRUE(isSameWeekDayHour(saturdayEvening, saturdayEvening + kWeek - 1, 2, 5));
}

TEST_F(Times, FindTheNextDailyEvent) {
  layer.now = kMonday + 10 * kHour + 0.9;
  // The fraction of `now` is dropped, so it counts as 10:00 sharp. The next event is then a full
  // day away, unless the fourth argument admits the present second.
  EXPECT_EQ(nextDayTime(10).time, kMonday + kDay + 10 * kHour);
  EXPECT_EQ(nextDayTime(10).delay, kDay);
  EXPECT_EQ(nextDayTime(10, 0, 0, true).delay, 0);
  EXPECT_EQ(nextDayTime(10, 1, 5).delay, 65);
}

TEST_F(Times, FindTheNextWeekday) {
  layer.now = kMonday + 12 * kHour;
  // Without the last argument the result stays in the current week even if it has passed. With it,
  // a past or present moment moves on a week: 604,800 - 7,200 = 597,600.
  EXPECT_EQ(nextWeekTime(1, 10).time, kMonday + 10 * kHour);
  EXPECT_EQ(nextWeekTime(1, 10).delay, -7'200);
  EXPECT_EQ(nextWeekTime(1, 10, 0, 0, true).delay, 597'600);
  EXPECT_EQ(nextWeekTime(1, 12, 0, 0, true).delay, kWeek);
  EXPECT_EQ(nextWeekTime(7, 0, 30).time, kMonday + 6 * kDay + 1'800);

  const test::TimeZone berlin("CET-1CEST,M3.5.0,M10.5.0/3");
  layer.now = 1'711'841'400;  // Sunday, 2024-03-31 00:30; daylight saving time skips the hour after 02:00
  // The clock advances by 9.5 hours until 10:00, but one of them is skipped.
  EXPECT_EQ(nextWeekTime(7, 10).delay, 8 * kHour + 1'800);
}

TEST_F(Times, CompareDaysWeeksAndMonths) {
  EXPECT_TRUE(isSameDay(kMonday, kMonday + kDay - 1));
  EXPECT_FALSE(isSameDay(kMonday, kMonday - 1));
  EXPECT_FALSE(isSameDay(kMonday, kMonday + 366 * kDay)) << "the same date of another year";
  EXPECT_TRUE(isSameMonth(kMonday, kMonday + 30 * kDay));
  EXPECT_FALSE(isSameMonth(kMonday, kMonday + 31 * kDay));
  EXPECT_FALSE(isSameMonth(kMonday, kMonday + 366 * kDay));
  const std::int64_t thursday = kMonday + 3 * kDay + 8 * kHour;  // 00:00 UTC
  // The boundary is a multiple of 604,800 seconds since the epoch, which was a Thursday, and not
  // Monday's midnight.
  EXPECT_FALSE(isSameWeek(thursday - 1, thursday));
  EXPECT_TRUE(isSameWeek(thursday, thursday + kWeek - 1));
  const test::TimeZone utc("UTC0");
  EXPECT_TRUE(isSameDay(kMonday, kMonday - 1));
}

TEST_F(Times, CheckDateWindows) {
  const Date start{.month = 10, .day = 1}, end{.day = 7};
  const std::int64_t october = kMonday + 274 * kDay + 12 * kHour;  // 2024-10-01 12:00
  // Noon on the 7th is inside, so the last day counts. The last case is 4 November: `end` names no
  // month and must count as October.
  const std::pair<std::int64_t, bool> cases[] = {{-1, false}, {0, true}, {6, true}, {7, false}, {31 + 3, false}};
  for (const auto& [day, inside] : cases) {
    layer.now = static_cast<double>(october + day * kDay);
    EXPECT_EQ(isInTime(start, end), inside) << day;
    EXPECT_EQ(checkDate(DateWindow{start, end}), inside) << day;
  }
  EXPECT_TRUE(isInTime({.year = 2024, .month = 1}, {.month = 12}));
  EXPECT_FALSE(isInTime({.year = 2025, .month = 1}, {.month = 12}));
  EXPECT_FALSE(checkDate({}));
  EXPECT_FALSE(checkDate(DateWindow{{}, end}));
  EXPECT_FALSE(checkServerDate(DateWindow{start, end}));
  layer.time = static_cast<double>(october);
  // The server check reads `time`, now in October, while `now` is still in November.
  EXPECT_TRUE(checkServerDate(DateWindow{start, end}));
}

TEST_F(Times, CheckTheTimeOfDayAndTheWeekday) {
  const DayWindow lunch{{11, 30}, {13, 0}};
  const std::pair<std::int64_t, bool> cases[] = {{11 * 60 + 29, false}, {11 * 60 + 30, true}, {13 * 60, true},
                                                 {13 * 60 + 1, false}};
  for (const auto& [minute, inside] : cases) {
    layer.time = static_cast<double>(kMonday + minuteToSecond(minute));
    EXPECT_EQ(checkTime(lunch), inside) << minute;
  }
  layer.now = kMonday - 1;
  EXPECT_EQ(checkWeek(7), true);
  EXPECT_EQ(checkWeek(1), false);
  EXPECT_EQ(checkWeek({}), std::nullopt);
  EXPECT_EQ(checkTime({}), std::nullopt);
}

TEST(SplitTime, ReturnsPartsThatAddUp) {
  EXPECT_EQ(splitTime(90'061), (std::array<std::string, 4>{"1", "1", "1", "1"}));
  // Seconds are rounded after the split, without a carry into the minutes. Negative times are
  // floored: -1 is a day back plus 23:59:59.
  EXPECT_EQ(splitTime(59.5), (std::array<std::string, 4>{"0", "0", "0", "60"}));
  EXPECT_EQ(splitTime(-1), (std::array<std::string, 4>{"-1", "23", "59", "59"}));
}

}  // namespace
}  // namespace kx::time_mgr
