#pragma once

#include <fmt/core.h>

#include <random>
#include <string>

namespace kx::host {

/// A text that nobody can guess.
inline std::string newToken() {
  std::random_device random;  // the system's
  return fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
}

}  // namespace kx::host
