#pragma once

#include "base/convert.hpp"

#include <cstdint>

namespace kx::settings {

/// An error for a time that never comes, because its end doesn't lie after its beginning. From -1 on means never.
inline void checkWindow(std::int64_t begin, std::int64_t end) {
  if (begin != -1 && end <= begin) convert::wrongValue("the end time must be after the start time");
}

}  // namespace kx::settings
