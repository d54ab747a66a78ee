#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

/// Day and week arithmetic. Times are whole seconds since the epoch. The game's days and weeks are in UTC+8; functions
/// that use the machine's time zone say so. Weekdays are 1 (Monday) to 7 (Sunday).
namespace kx::time_mgr {

/// The machine's time.
std::int64_t now();

constexpr std::int64_t dayToSecond(std::int64_t d) { return d * 86'400; }
constexpr std::int64_t minuteToSecond(std::int64_t m) { return m * 60; }

/// Days since the epoch, if days begin at `hour`.
std::int64_t getDayByTime(std::int64_t t);
std::int64_t getDayByHour(std::int64_t t, int hour = 0);
/// Weeks since Monday, 1970-01-05, if weeks begin on weekday `day` at `hour`.
std::int64_t getWeekByTime(std::int64_t t);
std::int64_t getWeekByDayHour(std::int64_t t, int day = 1, int hour = 0);
/// Whether both are in the same week, if weeks begin `day` - 1 days and `hour` hours before Monday.
bool isSameWeekDayHour(std::int64_t t1, std::int64_t t2, int day, int hour);
/// The beginning of the day of `t`.
std::int64_t dayBeginTime(std::int64_t t);

struct Next {
  std::int64_t time;
  std::int64_t delay;  // from now; negative for a time in the past
};
/// The next occurrence of a daily event; with `today` always today's, even if it has passed.
Next nextDayTime(int hour = 0, int minute = 0, int second = 0, bool today = false);
/// The next occurrence of a weekly event, in the machine's time zone. On its weekday that is today's, even if it has
/// passed; with `later` it is then next week's.
Next nextWeekTime(int wday = 1, int hour = 0, int minute = 0, int second = 0, bool later = false);

/// In the machine's time zone.
bool isSameDay(std::int64_t t1, std::int64_t t2);
bool isSameMonth(std::int64_t t1, std::int64_t t2);
/// Whether both are in the same seven-day period since the epoch. The periods begin on Thursday, 00:00 UTC.
bool isSameWeek(std::int64_t t1, std::int64_t t2);

/// A date in the machine's time zone. Absent fields default to the current time, or, at the end of a window, to those
/// of its start.
struct Date {
  std::optional<int> year{}, month{}, day{}, hour{}, min{}, sec{};
  std::optional<bool> isdst{};
};
struct DateWindow {
  std::optional<Date> min{}, max{};
};
/// Whether now is in the window, inclusive.
bool isInTime(const Date& startTm, const Date& endTm);
bool checkDate(const std::optional<DateWindow>& date);
/// The same with the server's time.
bool checkServerDate(const std::optional<DateWindow>& date);

struct TimeOfDay {
  int hour, min;
};
struct DayWindow {
  TimeOfDay min, max;
};
/// Whether the server's time of day is in the window, inclusive; nothing without a window.
std::optional<bool> checkTime(const std::optional<DayWindow>& t);
/// Whether today is this weekday in the machine's time zone; nothing without a weekday.
std::optional<bool> checkWeek(std::optional<int> w);

/// Splits a duration into days, hours, minutes and seconds, as texts.
std::array<std::string, 4> splitTime(double second);

}  // namespace kx::time_mgr
