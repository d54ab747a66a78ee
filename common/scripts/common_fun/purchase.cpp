/*
 * Computes the prices and yields of purchases, with activities able to change them while open.
 * Yields are a base amount times a randomly drawn multiple. The rates in a multiple table are
 * cumulative upper bounds, so its rows must be in ascending order of rate.
 */
#include "common_fun/purchase.hpp"

#include "base/layer.hpp"
#include "global/GameSet.hpp"

#include <cmath>
#include <span>

namespace kx::common_fun {

using global::GameSet;
using global::Vip;
using global::VipMultiple;

static int practicePrice(int standing, std::optional<int> special, double practicePoint, const ActInfo& actInfo) {
  // A special price replaces the standing one; the doubling below applies to either.
  const int price = special && actInfo.isOpen() ? *special : standing;
  return practicePoint > 0 ? price : 2 * price;
}

int getPracticeMoney(double practicePoint, const ActInfo& actInfo) {
  return practicePrice(GameSet::PracticeMoney, actInfo.money, practicePoint, actInfo);
}

int getPracticeRmb(double practicePoint, const ActInfo& actInfo) {
  return practicePrice(GameSet::PracticeRmb, actInfo.gold, practicePoint, actInfo);
}

/// Draws from 1 to `highest` and returns the multiple of the first row whose rate isn't exceeded; 1 if all are.
static int drawMultiple(std::span<const VipMultiple> rows, int highest) {
  const auto drawn = Layer::current().random().between(1, highest);
  for (const auto& [multiple, rate] : rows)
    if (drawn <= rate) return multiple;
  return 1;
}

PracticeGain getPracticeExp(bool isMoney) {
  static constexpr VipMultiple forMoney[] = {{1, 70}, {2, 100}};
  // Draws of 1 to 70 give 1, 71 to 85 give 2, 86 to 95 give 5, and 96 to 100 give 10.
  static constexpr VipMultiple forRmb[] = {{1, 70}, {2, 85}, {5, 95}, {10, 100}};
  const int multiple = isMoney ? drawMultiple(forMoney, 100) : drawMultiple(forRmb, 100);
  return {100 * multiple, multiple};
}

int getBuyEnergyValue(int buyCount, const ActInfo& actInfo) {
  return Vip::BuyEnergyValue(buyCount) + (actInfo.isOpen() ? actInfo.energy : 0);
}

static Purchase multiplied(double amount, std::span<const VipMultiple> standing,
                           const std::optional<std::vector<VipMultiple>>& special, const ActInfo& actInfo) {
  // These tables count in thousandths, unlike the practice tables.
  const int multiple = drawMultiple(special && actInfo.isOpen() ? std::span(*special) : standing, 1000);
  return {amount * multiple, multiple};
}

// Level 0 would make `getBuyMoneyResult` divide by zero.
static void check(int plyLvl, int count) {
  if (plyLvl < 1 || count < 0)
    throw Error("a purchase needs a level from 1 and a count from 0, not level " + std::to_string(plyLvl) +
                " and count " + std::to_string(count));
}

static int bonusOf(int count) { return count == 0 ? 0 : count <= 3 ? 5000 : count <= 8 ? 10000 : 15000; }

Purchase getBuyMoneyResult(int plyLvl, int count, const ActInfo& actInfo) {
  check(plyLvl, count);
  const double above = plyLvl - 1;
  const double base = std::ceil(20000 + above * 2000 * (1 + above / plyLvl));
  // At level 2 with a count of 4: 23000 + 4 * 220 + 10000 = 33880, before the multiple.
  const double amount = base + count * (above * 20 + 200) + bonusOf(count);
  return multiplied(amount, Vip::BuyMoneyRate.values, actInfo.buyMoneyRate, actInfo);
}

Purchase getBuyPointResult(int plyLvl, int count, const ActInfo& actInfo) {
  check(plyLvl, count);
  // Grows evenly, without bonus steps: level 10 with a count of 3 gives 45300 before the multiple.
  return multiplied(25000 + plyLvl * 2000.0 + count * 100.0, Vip::BuyPointRate.values, actInfo.buyPointRate, actInfo);
}

}  // namespace kx::common_fun
