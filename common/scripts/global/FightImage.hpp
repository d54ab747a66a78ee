/*
 * Gives the battle screen its image paths as compile-time constants, with no state or logic. Each
 * picture has its own name, except for the backdrops, which come as a set from a numbered pattern.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The battle screen.
struct FightImage {
  // Labels shown in a replay, named after `FightValType`.
  static constexpr Path CritBomb = "images/state/fight/crit_bomb.png";
  static constexpr Path CaromBomb = "images/state/fight/carom_bomb.png";
  static constexpr Path BeachDef = "images/state/fight/beach_def.png";

  // Dialogue boxes and their name plates.
  static constexpr Path duihua_bg1 = "images/widgets/duihuakuang_01.png";
  static constexpr Path duihua_bg2 = "images/widgets/duihuakuang_02.png";
  static constexpr Path name_bg1 = "images/widgets/name_bg_01.png";
  static constexpr Path name_bg2 = "images/widgets/name_bg_02.png";

  static constexpr Path slot_bg1 = "images/state/fight/slot_bg_01.png";
  static constexpr Path slot_bg2 = "images/state/fight/slot_bg_02.png";
  static constexpr Path slot_bg3 = "images/state/fight/slot_bg_03.png";
  static constexpr Path slot_bg4 = "images/state/fight/slot_bg_04.png";

  // Inside this struct the name hides the `Map` template that other headers use. `Backdrop::map`
  // spells out the same pattern, so change both together.
  static constexpr auto Map = files<"images/icon/chapter/battle_%03d.png", 2>;
};
// A new path must be added here too, or reflection won't see it.
BOOST_DESCRIBE_STRUCT(FightImage, (),
                      (CritBomb, CaromBomb, BeachDef, duihua_bg1, duihua_bg2, name_bg1, name_bg2, slot_bg1, slot_bg2,
                       slot_bg3, slot_bg4, Map))

}  // namespace kx::global
