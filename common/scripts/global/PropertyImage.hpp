/*
 * Keeps the asset paths of three arrow pictures in one place, as compile-time constants that
 * reflection can list.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The arrows beside attributes.
struct PropertyImage {
  static constexpr Path rise = "images/widgets/arrow_up.png";
  static constexpr Path drop = "images/widgets/arrow_down.png";
  static constexpr Path sensing = "images/widgets/arrow_sensing.png";
};
BOOST_DESCRIBE_STRUCT(PropertyImage, (), (rise, drop, sensing))

}  // namespace kx::global
