#pragma once

#include "global/setting.hpp"

#include <span>
#include <vector>

namespace kx::platform {
class Player;
}
namespace kx::settings {
struct PriceRow;
}

namespace kx::common_fun {

/// The number of slots of a bag that was expanded `idx` times.
int getBagMaxGrid(int idx);

/// The most empty slots of the item bag that these reward packages can take.
int getPriceMaxGrid(const std::vector<const settings::PriceRow*>& packages, const platform::Player& plr);

// The value of items in kung-fu points and in golden-copy points
double getWuxuePoint(std::span<const global::PrizeEntry> items);
double getGoldenCopiesPoint(std::span<const global::PrizeEntry> items);

}  // namespace kx::common_fun
