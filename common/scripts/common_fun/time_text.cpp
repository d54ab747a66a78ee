/*
 * Formats durations by integer division, dropping the units that are too small to show.
 */
#include "common_fun/time_text.hpp"

#include "base/i18n.hpp"

#include <algorithm>

namespace kx::common_fun {

std::string getDateTime(std::int64_t time) {
  if (time >= 86'400) return tr("24小时");
  // Less than a minute still counts as one. Exactly 3600 seconds show as 60 minutes, and hours
  // begin at 61 minutes.
  const std::int64_t minutes = std::max<std::int64_t>(time / 60, 1);
  if (minutes <= 60) return tr("%d分钟", minutes);
  if (minutes % 60 == 0) return tr("%d小时", minutes / 60);
  return tr("%d小时%d分钟", minutes / 60, minutes % 60);
}

std::string timeToString(std::int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

std::string getStringTime(std::int64_t time, bool istrue) {
  time = std::max<std::int64_t>(time, 0);
  // Whole hours vanish from this part: 3725 seconds give "02:05".
  const std::string minutes = timeToString(time / 60 % 60) + ":" + timeToString(time % 60);
  return istrue ? minutes : timeToString(time / 3600) + ":" + minutes;
}

}  // namespace kx::common_fun
