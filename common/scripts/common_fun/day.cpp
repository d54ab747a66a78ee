/*
 * Compares times by the game day or week they fall in, and detects a return on the following
 * calendar day.
 */
#include "common_fun/day.hpp"

#include "base/time_mgr.hpp"

namespace kx::common_fun {

bool isSameDay(std::int64_t pt, std::int64_t ot, int hour) {
  return time_mgr::getDayByHour(pt, hour) == time_mgr::getDayByHour(ot, hour);
}

bool isSameWeek(std::int64_t pt, std::int64_t ot, int day, int hour) {
  return time_mgr::getWeekByDayHour(pt, day, hour) == time_mgr::getWeekByDayHour(ot, day, hour);
}

static int dayOfMonth(std::time_t time) {
  std::tm calendar{};
  localtime_r(&time, &calendar);
  return calendar.tm_mday;
}

bool isContinueDay(std::int64_t pt, std::int64_t ot) {
  // Days of the month repeat, so a return a month later, from the 5th to the 6th, must be ruled
  // out first.
  if (pt - ot > time_mgr::dayToSecond(2)) return false;
  const int days = dayOfMonth(pt) - dayOfMonth(ot);
  return days == 1 || days < 0;  // negative: a new month has begun
}

}  // namespace kx::common_fun
