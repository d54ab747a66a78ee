#pragma once

#include <cstdint>

/// A function of `time_mgr` once more, in a library that has no room for new code at its entries.
namespace kx::plain {

std::int64_t getWeekByDayHour(std::int64_t t, int day, int hour);

}  // namespace kx::plain
