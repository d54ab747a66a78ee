#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The bag screen.
struct BagImage {
  static constexpr auto attrCount = files<"images/state/bag/attr_count_%02d.png", 6>;  // by number of extra attributes
};
BOOST_DESCRIBE_STRUCT(BagImage, (), (attrCount))

}  // namespace kx::global
