/*
 * Checks the comparison of days and weeks that may begin later than midnight, and the recognition
 * of consecutive days.
 */
#include "common_fun/day.hpp"

#include "support/time_zone.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

std::int64_t at(int month, int day, int hour, int min = 0, int sec = 0) {
  return static_cast<std::int64_t>(global::Date{2015, month, day, hour, min, sec}.time());
}

TEST(Day, BeginsAtTheGivenHour) {
  const test::TimeZone zone("CST-8");
  EXPECT_FALSE(isSameDay(at(10, 15, 0), at(10, 14, 23, 59, 59)));
  // With days beginning at 05:00, midnight of the 15th still belongs to the 14th.
  EXPECT_TRUE(isSameDay(at(10, 15, 0), at(10, 14, 23, 59, 59), 5));
  EXPECT_FALSE(isSameWeek(at(10, 19, 0), at(10, 18, 23, 59, 59)));  // Monday
  EXPECT_TRUE(isSameWeek(at(10, 19, 0), at(10, 18, 23, 59, 59), 2));
}

TEST(Day, RecognisesConsecutiveDays) {
  const test::TimeZone zone("CST-8");
  EXPECT_TRUE(isContinueDay(at(10, 4, 1), at(10, 3, 23)));
  EXPECT_FALSE(isContinueDay(at(10, 3, 20), at(10, 3, 8)));
  EXPECT_FALSE(isContinueDay(at(10, 5, 1), at(10, 3, 23)));
  EXPECT_TRUE(isContinueDay(at(11, 1, 8), at(10, 31, 8)));
  // Across the end of a month 48 hours still count as consecutive, but not a second more. Within
  // October, 26 hours that span two midnights already fail above.
  EXPECT_TRUE(isContinueDay(at(11, 2, 8), at(10, 31, 8)));
  EXPECT_FALSE(isContinueDay(at(11, 2, 8, 0, 1), at(10, 31, 8)));
}

}  // namespace
}  // namespace kx::common_fun
