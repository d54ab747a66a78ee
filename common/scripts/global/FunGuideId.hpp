#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// The guides to the game's features. A player's record lists those he has seen.
inline constexpr List FunGuideId{100, 200, 300, 400, 500, 600, 700, 800, 900, 1000, 1100, 1200, 1300, 1400, 1500, 1600};

}  // namespace kx::global
