/*
 * Tells whether the faction war is on and when that changes next. The order of the tests matters:
 * a start still ahead means closed, whatever the end is.
 */
#include "common_fun/faction_fight.hpp"

#include "base/time_mgr.hpp"
#include "global/FactionFight.hpp"

namespace kx::common_fun {

static std::int64_t next(const global::WeekTime& moment, bool later = false) {
  return time_mgr::nextWeekTime(moment.wday, moment.hour, moment.min, 0, later).time;
}

FactionFightState getFactionFightIsOpen() {
  using global::FactionFight;
  const std::int64_t now = time_mgr::now();
  if (const std::int64_t start = next(FactionFight::StartTime); start > now) return {false, start};
  if (const std::int64_t end = next(FactionFight::EndTime); end > now) return {true, end};
  // Both moments have passed, so the later start is asked for.
  return {false, next(FactionFight::StartTime, true)};
}

}  // namespace kx::common_fun
