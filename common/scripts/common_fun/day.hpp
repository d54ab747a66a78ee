#pragma once

#include "global/GameSet.hpp"

/// The game's own days and weeks, in UTC+8. `time_mgr` has the calendar's.
namespace kx::common_fun {

/// Whether two times lie in one day, of days that begin at that hour.
bool isSameDay(std::int64_t pt, std::int64_t ot, int hour = global::GameSet::NextDayHour);
/// Whether they lie in one week, of weeks that begin on that weekday, from 1 Monday, at that hour.
bool isSameWeek(std::int64_t pt, std::int64_t ot, int day = 1, int hour = global::GameSet::NextDayHour);
/// Whether a player who left at `ot` comes back at `pt` on the next day of the machine's calendar.
bool isContinueDay(std::int64_t pt, std::int64_t ot);

}  // namespace kx::common_fun
