#pragma once

#include "global/setting.hpp"

#include <span>

namespace kx::platform {
class Player;
}
namespace kx::settings {
struct PriceRow;
}

namespace kx::common_fun {

/// The slots of a bag that was expanded so many times.
int getBagMaxGrid(int idx);

/// How many empty slots of the item bag a reward package can take at most.
int getPriceMaxGrid(const settings::PriceRow& package, const platform::Player& plr);

// What items fetch in kung-fu points and in golden-copy points.
double getWuxuePoint(std::span<const global::PrizeEntry> items);
double getGoldenCopiesPoint(std::span<const global::PrizeEntry> items);

}  // namespace kx::common_fun
