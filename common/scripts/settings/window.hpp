#pragma once

#include "base/convert.hpp"

#include <cstdint>

namespace kx::settings {

/// Throws if a period doesn't end after it begins. A beginning of -1 means never.
inline void checkWindow(std::int64_t begin, std::int64_t end) {
  if (begin == -1 && end != -1) convert::wrongValue("the start time is missing");
  if (begin != -1 && end <= begin) convert::wrongValue("the end time must be after the start time");
}

}  // namespace kx::settings
