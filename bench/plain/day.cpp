#include "day.hpp"

namespace kx::plain {

constexpr std::int64_t kHour = 3'600, kDay = 24 * kHour, kWeek = 7 * kDay;

static std::int64_t floorDiv(std::int64_t a, std::int64_t b) { return a / b - (a % b < 0); }

std::int64_t getWeekByDayHour(std::int64_t t, int day, int hour) {
  return floorDiv(t + 8 * kHour - 4 * kDay - (day - 1) * kDay - hour * kHour, kWeek);
}

}  // namespace kx::plain
