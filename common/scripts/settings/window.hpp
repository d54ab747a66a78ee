#pragma once

#include "base/convert.hpp"

#include <cstdint>

namespace kx::settings {

constexpr std::int64_t kLatestTime = 10'000'000'000;  // seconds: in 2286

/// Throws if a period doesn't end after it begins. A beginning of -1 means never.
inline void checkWindow(std::int64_t begin, std::int64_t end) {
  if (begin == -1 && end != -1) convert::wrongValue("the start time is missing");
  constexpr std::int64_t earliest = 1'000'000'000;  // in 2001
  for (const std::int64_t time : {begin, end})
    if (time > 0 && (time < earliest || time > kLatestTime))
      convert::wrongValue("times are in seconds since 1970: 1443628800 is 2015-10-01 in China");
  if (begin != -1 && end <= begin) convert::wrongValue("the end time must be after the start time");
}

}  // namespace kx::settings
