#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Needles are resolved into fragments, and composed of them.
struct Plaster {
  static constexpr Id<"Item"> PlasterId = 9530001;  // the fragment

  // clang-format off
  // The first number to compose is of fragments, for a new needle; the others are of needles of the quality below.
  // By the needle's quality                 1      2      3      4      5      6
  static constexpr List ResolveGetNum   {    1,     4,    16,    64,   256,  1024};
  static constexpr List ComposeNeedNum  {    3,     4,     4,     3,     3,     4};
  static constexpr List ComposeNeedMoney{15000, 20000, 20000, 15000, 15000, 20000};
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(Plaster, (), (PlasterId, ResolveGetNum, ComposeNeedNum, ComposeNeedMoney))

}  // namespace kx::global
