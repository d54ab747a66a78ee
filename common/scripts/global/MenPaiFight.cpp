/*
 * Works out rank prizes and picks opponents. Both prize methods read tables of rank bands in
 * ascending order, one taking a single band and the other also summing over several. Opponents
 * come from fixed rules near the top and from ranges that scale with the rank below it.
 */
#include "global/MenPaiFight.hpp"

#include "base/layer.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kx::global {

const MenPaiRankPrize* MenPaiFight::getMailPrize(int rank) {
  // Rank 2000 fits two bands and takes the earlier one, so the order of the rows matters.
  for (const MenPaiRankBand& band : Prize)
    if (band.minRank <= rank && (band.maxRank == -1 || rank <= band.maxRank)) return &band.prize;
  return nullptr;
}

namespace {

/// The premium currency for each rank gained, up to `lastRank`.
struct RankRate {
  int lastRank;
  double rmb;
};
// clang-format off
constexpr RankRate kRankRates[] = {
    {1, 500}, {2, 300}, {3, 200}, {4, 100}, {10, 50}, {20, 40}, {50, 20}, {100, 10}, {500, 5}, {1000, 1}, {2000, 0.5},
    {5000, 0.1}, {std::numeric_limits<int>::max(), 0.05}};
// clang-format on

}  // namespace

double MenPaiFight::getMaxRankPrize(int oldRank, int nowRank) {
  if (oldRank < 1) return 0;
  if (nowRank >= oldRank) {
    // A drop is counted at the rate of the old rank's band: from 10 to 12 gives -2 * 50 = -100.
    const RankRate* band = std::ranges::lower_bound(kRankRates, oldRank, {}, &RankRate::lastRank);
    return std::trunc((static_cast<double>(oldRank) - nowRank) * band->rmb);
  }
  double rmb = 0;
  double next = nowRank;
  // Pays for the ranks from `nowRank` to `oldRank - 1`, band by band: from 5 to 2 gives 300 + 200
  // + 100 = 600.
  for (const RankRate& band : kRankRates) {
    const double passed = std::min(oldRank - 1, band.lastRank) - next + 1;
    if (passed <= 0) continue;
    rmb += passed * band.rmb;
    next += passed;
  }
  return std::ceil(rmb);
}

std::array<int, 3> MenPaiFight::getRandPlr(int rank) {
  Random& random = Layer::current().random();
  const auto draw = [&](int low, int high) { return static_cast<int>(random.between(low, high)); };

  if (rank <= 4) {
    std::array<int, 3> others{1, 2, 3};
    // Steps over the player's own rank: rank 2 gets 1, 3 and 4.
    for (int& other : others) other += other >= rank;
    return others;
  }
  int a, b;
  if (rank == 5) {
    a = draw(1, 2);
    b = draw(a + 1, 3);
  } else if (rank == 6) {
    a = draw(1, 2);
    b = draw(a + 1, 4);
  } else if (rank <= 90) {
    const int shift = rank / 18;
    a = draw((shift <= 1 ? 1 : 5 * rank / 9) + shift, 6 * rank / 9 + shift);
    b = draw(a + 1, 7 * rank / 9 + shift);
  } else {
    const int ninth = rank / 9;
    a = draw(7 * ninth - 5, 7 * ninth + 5);
    b = draw(8 * ninth - 5, 8 * ninth + 5);
    return {a, b, draw(rank - 5, rank - 1)};
  }
  return {a, b, draw(b + 1, rank - 1)};
}

}  // namespace kx::global
