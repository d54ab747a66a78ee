#pragma once

#include <cstdint>

/// A copy of a `time_mgr` function, in a library that is compiled without support for hot reload.
namespace kx::plain {

std::int64_t getWeekByDayHour(std::int64_t t, int day, int hour);

}  // namespace kx::plain
