#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Needles can be broken down into fragments, and composed from them.
struct Plaster {
  static constexpr Id<"Item"> PlasterId = 9530001;  // the fragment

  // clang-format off
  // Composing a needle of quality 1 takes fragments; the others take needles of the next lower quality.
  // By the needle's quality                 1      2      3      4      5      6
  static constexpr List ResolveGetNum   {    1,     4,    16,    64,   256,  1024};
  static constexpr List ComposeNeedNum  {    3,     4,     4,     3,     3,     4};
  static constexpr List ComposeNeedMoney{15000, 20000, 20000, 15000, 15000, 20000};
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(Plaster, (), (PlasterId, ResolveGetNum, ComposeNeedNum, ComposeNeedMoney))

}  // namespace kx::global
