#pragma once

#include <fmt/core.h>

#include <random>
#include <string>

namespace kx::host {

/// A random token of 128 bits.
inline std::string newToken() {
  std::random_device random;
  return fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
}

}  // namespace kx::host
