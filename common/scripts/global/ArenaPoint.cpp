/*
 * Prices the extras of the points arena, draws opponents and computes chest prizes. Opponents come
 * from rank windows: fixed ones for ranks up to 250, and offsets from a base rank below that. The
 * functions keep no state between calls; only the draw depends on the current layer's random
 * generator.
 */
#include "global/ArenaPoint.hpp"

#include "base/layer.hpp"

#include <algorithm>

namespace kx::global {

int ArenaPoint::getRefreshRmb(double count) {
  static constexpr List kPrices{0, 10, 10, 20, 20, 40, 80, 100};
  const int* price = kPrices.find(count);
  // The list covers eight redraws, the eighth at 100; from the ninth on each costs 200.
  return price ? *price : 200;
}

std::optional<ArenaPoint::BoughtFights> ArenaPoint::getCountRmb(double count) {
  const int* rmb = buyCountRmb.find(count);
  if (rmb == nullptr) return {};
  return BoughtFights{.rmb = *rmb, .count = dayCount};
}

namespace {

struct Ranks {
  int first;
  int last;
};

/// The ranks of the opponents for players up to a rank: three for the gold chest, then three for silver and for copper.
struct Opponents {
  // Inclusive. The rows must stay in ascending order of this field for the binary search in
  // `getFightPlr`.
  int upTo;
  Ranks ranks[9];
};

// clang-format off
constexpr Opponents kOpponents[] = {
    {  5, {{ 1,   3}, {  4,  10}, { 11,  20}, { 21, 100}, {101, 250}, {251, 300}, {301, 350}, {351, 400}, {401, 450}}},
    { 10, {{ 2,   5}, {  6,  20}, { 21,  30}, { 31, 100}, {101, 250}, {251, 300}, {301, 350}, {351, 400}, {401, 450}}},
    { 20, {{ 5,  10}, { 11,  30}, { 31,  50}, { 51, 130}, {131, 250}, {251, 300}, {301, 350}, {351, 400}, {401, 450}}},
    { 50, {{11,  20}, { 21,  40}, { 41,  60}, { 61, 170}, {171, 250}, {251, 300}, {301, 350}, {351, 400}, {401, 450}}},
    {100, {{21,  50}, { 51,  80}, { 81, 100}, {101, 170}, {171, 250}, {251, 300}, {301, 350}, {351, 400}, {401, 450}}},
    {250, {{51, 100}, {101, 120}, {121, 150}, {151, 200}, {201, 250}, {251, 300}, {301, 350}, {351, 400}, {401, 450}}},
};
/// For lower ranks: offsets from the player's rank.
constexpr Ranks kDistances[] = {
    {-249, -200}, {-199, -150}, {-149, -100}, {-99, -50}, {-49, 0}, {1, 50}, {51, 100}, {101, 150}, {151, 200}};
// clang-format on

}  // namespace

std::optional<std::array<int, 3>> ArenaPoint::getFightPlr(int rank, int maxRank, egame::ArenaPointPrizeType prizeType) {
  const Ranks* windows = kDistances;
  int from = rank;
  // Finds the first row whose `upTo` isn't below the rank: 10 takes the row for 10, 11 the row for
  // 20, and 251 finds none and keeps the offsets.
  if (const Opponents* fixed = std::ranges::lower_bound(kOpponents, rank, {}, &Opponents::upTo);
      fixed != std::end(kOpponents)) {
    windows = fixed->ranks;
    from = 0;
  } else if (rank <= maxRank && rank > maxRank - 300) {
    // Players among the last 300 share one base, so the largest offset, 200, ends at `maxRank` -
    // 100 and stays inside the ranking.
    from = maxRank - 300;
  }

  // Relies on the three chest types having consecutive codes in the order of the windows.
  const int chest = code(prizeType) - code(egame::ArenaPointPrizeType::GoldBox);
  if (chest < 0 || chest > 2) return {};
  std::array<int, 3> opponents{};
  for (int at = 0; at < 3; ++at) {
    const auto [first, last] = windows[chest * 3 + at];
    // Redraws when the player would meet himself. The windows of a row don't overlap, so the three
    // opponents differ without a further check.
    do opponents[at] = from + static_cast<int>(Layer::current().random().between(first, last));
    while (opponents[at] == rank);
  }
  return opponents;
}

std::optional<ArenaPoint::BoxPrize> ArenaPoint::getPriceItem(double fight, egame::ArenaPointPrizeType priceType) {
  const auto prize = [&](double money, double moneyBase, double point, double pointBase, int prestige, int priceId) {
    // Both amounts level off as `fight` grows. The gold chest gives 8429 money and 3283 points at
    // 0, and approaches 23000 and 53650.
    return BoxPrize{.money = std::ceil((money * fight + moneyBase) / (fight + 700000) + 7000),
                    .point = std::ceil((point * fight + pointBase) / (fight + 383800) * 0.5),
                    .prestige = prestige,
                    .priceId = priceId};
  };
  using enum egame::ArenaPointPrizeType;
  switch (priceType) {
    case GoldBox: return prize(16000, 1000000000, 107300, 2520000000, 80, 301);
    case SilverBox: return prize(12000, 750000000, 71533, 1680000000, 40, 302);
    case CuprumBox: return prize(8000, 500000000, 53650, 1260000000, 20, 303);
  }
  return {};
}

}  // namespace kx::global
