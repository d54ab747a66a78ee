/*
 * Turns total payments into a VIP level and prices the purchases made with premium currency. Some
 * prices come from the level table, matched by purchase number with a fallback for numbers it
 * lacks; others follow steps or formulas.
 */
#include "global/Vip.hpp"

#include <algorithm>

namespace kx::global {

int Vip::vipLvl(double vipPayRmb) {
  // Counts the thresholds reached: 300 meets 10, 100 and 300, so the level is 3. The result stays
  // within 0 to 15, which keeps the index in `levelOf` valid.
  return static_cast<int>(std::ranges::count_if(Rmb, [&](int needed) { return needed <= vipPayRmb; }));
}

const VipLevel& Vip::levelOf(double vipPayRmb) { return levels[vipLvl(vipPayRmb)]; }

int Vip::GetItemIdByReal(double amount) {
  const auto* product = std::ranges::find(Item, amount, &VipProduct::real);
  return product == Item.end() ? 0 : product->itemId;
}

/// The row of the purchase with this number.
template <class Purchase, std::size_t N>
static const Purchase* purchase(const List<Purchase, N, 0>& rows, double number) {
  const auto* row = std::ranges::find(rows, number, &Purchase::count);
  return row == rows.end() ? nullptr : row;
}

int Vip::BuyEnergyRmb(double count) {
  const VipEnergyPurchase* row = purchase(BuyEnergy, count);
  return row ? row->rmb : 50;
}

int Vip::BuyEnergyValue(double count) {
  const VipEnergyPurchase* row = purchase(BuyEnergy, count);
  return row ? row->energy : 120;
}

int Vip::EventOnceRmb(double count) {
  const VipPurchase* row = purchase(EventOnce, count);
  // The rows start at 2 because they include the free run, so run 1 finds no row and costs 0.
  return row ? row->rmb : 0;
}

int Vip::BuyRunBusinessRmb(double count) {
  static constexpr List kPrices{50, 100, 200, 300, 500};
  const int* price = kPrices.find(count);
  return price ? *price : 500;
}

int Vip::DiffGrowRmb(double count) { return count >= 10 ? 200 : count >= 6 ? 100 : count >= 3 ? 50 : 20; }

double Vip::BuydengfengtowerRmb(double count) {
  // The first three cost 50, 150 and 300.
  return 50 * std::ceil(count / 2) + 100 * std::floor(count / 2) * (count - 1);
}

int Vip::BuyMoneyRmb(double count) {
  if (count < 0 || count > 8) return 100;
  return count == 0 ? 10 : count <= 3 ? 20 : 40;
}

int Vip::BuyPointRmb(double count) {
  if (count < 0 || count > 90) return 1000;
  // From 7 on, the price rises by 100 for every ten: 10 costs 100, and 11 costs 200.
  return count == 0 ? 10 : count <= 3 ? 20 : count <= 6 ? 50 : 100 * static_cast<int>(std::ceil(count / 10));
}

std::optional<int> Vip::CmpRetroactiveRmb(double count) {
  const int daysOfAMonth = 31;
  // Must come before the cast, since converting a double outside the range of int is undefined.
  if (!isAllowed(count, daysOfAMonth)) return {};
  return 20 * static_cast<int>(count);
}

std::optional<int> Vip::BuydengfengtowerCount(double vip) {
  if (vip < 3 || vip > maxLvl) return {};
  return vip <= 7 ? 1 : vip <= 12 ? 3 : 5;
}

}  // namespace kx::global
