#pragma once

#include "global/setting.hpp"

#include <span>

namespace kx::common_fun {

/// The slots of a bag that was expanded so many times.
int getBagMaxGrid(int idx);

// What items fetch in kung-fu points and in golden-copy points.
double getWuxuePoint(std::span<const global::PrizeEntry> items);
double getGoldenCopiesPoint(std::span<const global::PrizeEntry> items);

}  // namespace kx::common_fun
