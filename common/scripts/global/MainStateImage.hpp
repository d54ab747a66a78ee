#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The navigation buttons of the main screen, normal and selected.
using NavigationButton = List<File<"images/state/main/daohang_%02d.png">, 2>;
inline constexpr auto MainStateImage =
    rows<NavigationButton>({{1, 2}, {3, 4}, {5, 6}, {7, 8}, {9, 10}, {11, 12}, {13, 14}});

}  // namespace kx::global
