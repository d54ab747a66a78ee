/*
 * Names the pictures and the effect of the login and loading screens. Single assets are plain
 * paths, while numbered series are built from a format.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The login and loading screens.
struct UILoginImage {
  static constexpr Path bk_effect = "images/effect/login_bk.sam";
  static constexpr Path dataloading_bk = "images/state/login/dataloading_bk.png";
  static constexpr Path dataloading_progress = "images/state/login/dataloading_progress.png";
  static constexpr auto loading_bk_files = files<"images/state/login/loading_bk_%02d.png", 7>;
  // Numbers 2 and 6 are skipped, so a position isn't a file number: the second entry is
  // menpai_info_03.png.
  static constexpr List<File<"images/state/login/menpai_info_%02d.png">, 8> menpai_info_files{1, 3, 4, 5, 7, 8, 9, 10};
};
BOOST_DESCRIBE_STRUCT(UILoginImage, (),
                      (bk_effect, dataloading_bk, dataloading_progress, loading_bk_files, menpai_info_files))

}  // namespace kx::global
