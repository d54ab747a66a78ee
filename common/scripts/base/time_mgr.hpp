#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

/// Day and week arithmetic. Times are whole seconds since the epoch. The game's days and weeks are counted in UTC+8;
/// what uses the calendar of the machine's own time zone says so. Weekdays run from 1 Monday to 7 Sunday.
namespace kx::time_mgr {

/// By the machine's clock.
std::int64_t now();

constexpr std::int64_t dayToSecond(std::int64_t d) { return d * 86'400; }
constexpr std::int64_t minuteToSecond(std::int64_t m) { return m * 60; }

/// Days since the epoch; they begin at that hour.
std::int64_t getDayByTime(std::int64_t t);
std::int64_t getDayByHour(std::int64_t t, int hour = 0);
/// Weeks since Monday, 1970-01-05; they begin on that weekday at that hour.
std::int64_t getWeekByTime(std::int64_t t);
std::int64_t getWeekByDayHour(std::int64_t t, int day = 1, int hour = 0);
/// Whether both lie in one week, of weeks that begin so many days (from 1) and hours before Monday.
bool isSameWeekDayHour(std::int64_t t1, std::int64_t t2, int day, int hour);
/// When the day of `t` began.
std::int64_t dayBeginTime(std::int64_t t);

struct Next {
  std::int64_t time;
  std::int64_t delay;  // from now; negative for a time that has passed
};
/// The next time of a daily event; today's, even when it has passed, if `today` is set.
Next nextDayTime(int hour = 0, int minute = 0, int second = 0, bool today = false);
/// The coming time of a weekly event in the machine's calendar. On its weekday it is today's, even when it has passed,
/// unless `later` is set: then a time that isn't after now becomes next week's.
Next nextWeekTime(int wday = 1, int hour = 0, int minute = 0, int second = 0, bool later = false);

/// In the machine's calendar.
bool isSameDay(std::int64_t t1, std::int64_t t2);
bool isSameMonth(std::int64_t t1, std::int64_t t2);
/// Whether both lie in one of the seven-day periods since the epoch, which begin on Thursday 00:00 UTC.
bool isSameWeek(std::int64_t t1, std::int64_t t2);

/// A date of the machine's calendar. What it leaves out is that of now, or in a window's end that of its start.
struct Date {
  std::optional<int> year{}, month{}, day{}, hour{}, min{}, sec{};
  std::optional<bool> isdst{};
};
struct DateWindow {
  std::optional<Date> min{}, max{};
};
/// Whether now lies in the window, both ends included.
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
/// Whether the server's time of day lies in the window, both ends included; nothing without a window.
std::optional<bool> checkTime(const std::optional<DayWindow>& t);
/// Whether today is that weekday in the machine's calendar; nothing without one.
std::optional<bool> checkWeek(std::optional<int> w);

/// The whole days, hours, minutes and seconds of a duration, as texts.
std::array<std::string, 4> splitTime(double second);

}  // namespace kx::time_mgr
