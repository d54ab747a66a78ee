#pragma once

#include "global/GameSet.hpp"

/// The game's own days and weeks, in UTC+8. `time_mgr` has calendar days and weeks.
namespace kx::common_fun {

/// Whether two times are on the same day, if days begin at `hour`.
bool isSameDay(std::int64_t pt, std::int64_t ot, int hour = global::GameSet::NextDayHour);
/// Whether two times are in the same week, if weeks begin on weekday `day` (1 is Monday) at `hour`.
bool isSameWeek(std::int64_t pt, std::int64_t ot, int day = 1, int hour = global::GameSet::NextDayHour);
/// Whether a player who left at `ot` and returns at `pt` does so on the next day, in the machine's calendar.
bool isContinueDay(std::int64_t pt, std::int64_t ot);

}  // namespace kx::common_fun
