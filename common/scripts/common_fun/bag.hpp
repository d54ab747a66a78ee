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

/// The slots of a bag that was expanded so many times.
int getBagMaxGrid(int idx);

/// How many empty slots of the item bag these reward packages can take at most.
int getPriceMaxGrid(const std::vector<const settings::PriceRow*>& packages, const platform::Player& plr);

// What items fetch in kung-fu points and in golden-copy points.
double getWuxuePoint(std::span<const global::PrizeEntry> items);
double getGoldenCopiesPoint(std::span<const global::PrizeEntry> items);

}  // namespace kx::common_fun
