/*
 * Builds a twelve-entry list of battle tracks from two files, eight entries for `theme` and four
 * for `other`.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The battle music.
inline constexpr auto FightMusic = [] {
  constexpr Path theme = "resource/sounds/background/battle_back.mp3";
  constexpr Path other = "resource/sounds/background/battle_back2.mp3";
  return List{other, theme, theme, other, other, theme, theme, theme, other, theme, theme, theme};
}();

}  // namespace kx::global
