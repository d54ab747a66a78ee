#include "day.hpp"

namespace kx::plain {

std::int64_t getWeekByDayHour(std::int64_t t, int day, int hour) {
  const std::int64_t moved = t + 28'800 - 4 * 86'400 - (day - 1) * 86'400 - hour * 3'600;
  return moved / 604'800 - (moved % 604'800 < 0);
}

}  // namespace kx::plain
