#include "base/time_mgr.hpp"

#include "base/layer.hpp"

#include <cmath>
#include <ctime>

namespace kx::time_mgr {

constexpr std::int64_t kHour = 3'600;
constexpr std::int64_t kDay = 86'400;
constexpr std::int64_t kWeek = 7 * kDay;
constexpr std::int64_t kZone = 8 * kHour;        // UTC+8
constexpr std::int64_t kFirstMonday = 4 * kDay;  // 1970-01-05

static std::int64_t floorDiv(std::int64_t a, std::int64_t b) { return a / b - (a % b < 0); }

static std::int64_t wholeSeconds(double time) { return static_cast<std::int64_t>(std::floor(time)); }
static std::int64_t serverTime() { return wholeSeconds(hostService(&Services::clock).serverTime()); }
std::int64_t now() { return wholeSeconds(hostService(&Services::clock).machineTime()); }

std::int64_t getDayByTime(std::int64_t t) { return getDayByHour(t); }
std::int64_t getDayByHour(std::int64_t t, int hour) { return floorDiv(t + kZone - hour * kHour, kDay); }
std::int64_t getWeekByTime(std::int64_t t) { return getWeekByDayHour(t); }
std::int64_t getWeekByDayHour(std::int64_t t, int day, int hour) {
  return floorDiv(t + kZone - kFirstMonday - (day - 1) * kDay - hour * kHour, kWeek);
}

bool isSameWeekDayHour(std::int64_t t1, std::int64_t t2, int day, int hour) {
  const std::int64_t earlier = (day - 1) * kDay + hour * kHour;
  return getWeekByTime(t1 + earlier) == getWeekByTime(t2 + earlier);
}

std::int64_t dayBeginTime(std::int64_t t) { return getDayByTime(t) * kDay - kZone; }

static std::tm calendar(std::int64_t time) {
  const std::time_t seconds = time;
  std::tm fields{};
  localtime_r(&seconds, &fields);
  return fields;
}

static std::int64_t timeOf(std::tm fields) { return std::mktime(&fields); }

Next nextDayTime(int hour, int minute, int second, bool today) {
  const std::int64_t from = now();
  std::int64_t time = dayBeginTime(from) + hour * kHour + minute * 60 + second;
  if (!today && time <= from) time += kDay;
  return {time, time - from};
}

Next nextWeekTime(int wday, int hour, int minute, int second, bool later) {
  const std::int64_t from = now();
  std::tm fields = calendar(from);
  const int days = (wday - fields.tm_wday + 7) % 7;
  fields.tm_hour = hour;
  fields.tm_min = minute;
  fields.tm_sec = second;
  fields.tm_isdst = -1;
  std::int64_t time = timeOf(fields) + days * kDay;
  if (later && time <= from) time += kWeek;
  return {time, time - from};
}

bool isSameDay(std::int64_t t1, std::int64_t t2) {
  const std::tm a = calendar(t1), b = calendar(t2);
  return a.tm_year == b.tm_year && a.tm_yday == b.tm_yday;
}

bool isSameMonth(std::int64_t t1, std::int64_t t2) {
  const std::tm a = calendar(t1), b = calendar(t2);
  return a.tm_year == b.tm_year && a.tm_mon == b.tm_mon;
}

bool isSameWeek(std::int64_t t1, std::int64_t t2) { return floorDiv(t1, kWeek) == floorDiv(t2, kWeek); }

static void apply(const Date& date, std::tm& fields) {
  if (date.year) fields.tm_year = *date.year - 1900;
  if (date.month) fields.tm_mon = *date.month - 1;
  if (date.day) fields.tm_mday = *date.day;
  if (date.hour) fields.tm_hour = *date.hour;
  if (date.min) fields.tm_min = *date.min;
  if (date.sec) fields.tm_sec = *date.sec;
  if (date.isdst) fields.tm_isdst = *date.isdst;
}

static bool isBetween(std::int64_t time, const Date& startTm, const Date& endTm) {
  std::tm fields = calendar(time);
  apply(startTm, fields);
  const std::int64_t start = timeOf(fields);
  apply(endTm, fields);
  return start <= time && time <= timeOf(fields);
}

bool isInTime(const Date& startTm, const Date& endTm) { return isBetween(now(), startTm, endTm); }

bool checkDate(const std::optional<DateWindow>& date) {
  return date && date->min && date->max && isInTime(*date->min, *date->max);
}

bool checkServerDate(const std::optional<DateWindow>& date) {
  return date && date->min && date->max && isBetween(serverTime(), *date->min, *date->max);
}

std::optional<bool> checkTime(const std::optional<DayWindow>& t) {
  if (!t) return {};
  const auto minutes = [](int hour, int min) { return hour * 60 + min; };
  const std::tm fields = calendar(serverTime());
  const int time = minutes(fields.tm_hour, fields.tm_min);
  return minutes(t->min.hour, t->min.min) <= time && time <= minutes(t->max.hour, t->max.min);
}

std::optional<bool> checkWeek(std::optional<int> w) {
  if (!w) return {};
  return calendar(now()).tm_wday == *w % 7;
}

std::array<std::string, 4> splitTime(double second) {
  const auto text = [](double whole) { return std::to_string(static_cast<std::int64_t>(whole)); };
  const auto rest = [second](double unit) { return std::fmod(std::fmod(second, unit) + unit, unit); };  // >= 0
  return {text(std::floor(second / kDay)), text(std::floor(rest(kDay) / kHour)), text(std::floor(rest(kHour) / 60)),
          text(std::ceil(rest(60)))};
}

}  // namespace kx::time_mgr
