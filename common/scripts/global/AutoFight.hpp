#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// The idle scenes, in which a player's character travels on its own.
struct AutoFight {
  static constexpr Id<"Scene"> InitPlayerSceneId = 101;
  static constexpr int GetEventTime = 30;     // seconds between two events
  static constexpr int MaxEventTime = 86400;  // idle seconds beyond this don't count
};
BOOST_DESCRIBE_STRUCT(AutoFight, (), (InitPlayerSceneId, GetEventTime, MaxEventTime))

}  // namespace kx::global
