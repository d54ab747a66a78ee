/*
 * Names the image files for frames, backgrounds, class marks and icons, mostly as numbered sets of
 * six.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// Frames and small icons.
struct FrameImage {
  static constexpr Path noEquip = "images/widgets/frame_no_equip.png";
  static constexpr Path noFrame = "images/widgets/frame_none.png";

  // By quality.
  static constexpr auto frame = files<"images/widgets/frame_%02d.png", 6>;
  static constexpr auto frameKongfu1 = files<"images/widgets/frame_kongfu_a_%02d.png", 6>;
  static constexpr auto frameKongfu2 = files<"images/widgets/frame_kongfu_b_%02d.png", 6>;
  static constexpr auto npcFrame = files<"images/widgets/frame_npc_%02d.png", 6>;

  static constexpr auto attr_bg = files<"images/widgets/attr_bg_%02d.png", 6>;
  // The trailing underscore is needed because `class` is a keyword.
  static constexpr auto class_ = files<"images/widgets/class_%02d.png", 6>;

  // The order differs from the file numbers: the first entry is shangbiao_03.png and the eighth is
  // shangbiao_01.png.
  static constexpr List<File<"images/widgets/shangbiao_%02d.png">, 9> kongFuType{3, 4, 5, 6, 8, 9, 7, 1, 2};
  // Unlike the other patterns, this one has no leading zero.
  static constexpr auto plasterType = files<"images/state/meridian/icon_%d.png", 6>;
};
BOOST_DESCRIBE_STRUCT(FrameImage, (),
                      (noEquip, noFrame, frame, frameKongfu1, frameKongfu2, npcFrame, attr_bg, class_, kongFuType,
                       plasterType))

}  // namespace kx::global
