#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The screen of the idle scenes.
struct GuaJiImage {
  static constexpr Path vein = "images/state/guaji/vein.png";
};
BOOST_DESCRIBE_STRUCT(GuaJiImage, (), (vein))

}  // namespace kx::global
