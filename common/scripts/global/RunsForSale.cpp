/*
 * Checks purchases of extra runs against the daily VIP allowance and adds up their prices, run by
 * run.
 */
#include "global/RunsForSale.hpp"

namespace kx::global {

bool RunsForSale::canBuy(double vipLv, double count, double buyCount) {
  const int* daily = VipCount.find(vipLv);
  return daily != nullptr && isAllowed(count, *daily - buyCount);
}

/// The price of the day's n-th run.
static double runPrice(double n) { return 50 * std::ceil((n + 1) / 3) * std::floor(n / 2 + 1); }

double RunsForSale::getPrice(double count, double buyCount) {
  if (count > 1000) throw Error("nobody may buy " + numberText(count) + " runs: check with canBuy() first");
  double price = 0;
  // Numbering continues from earlier purchases: two runs after one cost 100 + 200 = 300.
  for (int run = 1; run <= count; ++run) price += runPrice(buyCount + run);
  return price;
}

}  // namespace kx::global
