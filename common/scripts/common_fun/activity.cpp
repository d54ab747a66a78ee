/*
 * Compares the present time with an activity's optional opening and closing times. If either is
 * missing, the activity is closed.
 */
#include "common_fun/activity.hpp"

#include "base/time_mgr.hpp"

namespace kx::common_fun {

bool isActivityInTime(std::optional<std::int64_t> openTime, std::optional<std::int64_t> closeTime, bool strict) {
  if (!openTime || !closeTime) return false;
  const std::int64_t now = time_mgr::now();
  // With `strict`, -1 is compared like any other time.
  const bool isEndless = *closeTime == -1 && !strict;
  return *openTime <= now && (isEndless || now <= *closeTime);
}

bool ActInfo::isOpen() const { return isActivityInTime(openTime, closeTime); }

}  // namespace kx::common_fun
