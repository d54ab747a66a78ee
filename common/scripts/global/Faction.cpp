/*
 * Computes what a donation yields, what a player may still donate today, and what a shop refresh
 * costs. For a donation, `getMaxPoint` supplies the limit that `canDonate` checks, and `getPoint`
 * comes last. Nothing is stored here; the caller passes in the earlier amounts.
 */
#include "global/Faction.hpp"

#include "base/time_mgr.hpp"

#include <algorithm>
#include <cmath>

namespace kx::global {

Faction::Yield Faction::getPoint(double money, double rmb) {
  if (!std::isfinite(money) || !std::isfinite(rmb)) throw Error("a donation must be finite");
  money = std::max(money, 0.0);
  rmb = std::max(rmb, 0.0);
  // Only full thousands and ten thousands of silver count: 25000 with 3 rmb gives 55 experience
  // and 5 points.
  return {.exp = std::floor(money / 1000) + rmb * 10, .point = std::floor(money / 10000) + rmb};
}

Faction::DonateLimit Faction::getMaxPoint(double vipLv, double money, double rmb, std::int64_t time) {
  // Amounts from another day no longer use up today's allowance.
  if (!time_mgr::isSameDay(time, time_mgr::now())) money = rmb = 0;
  const FactionPay& most = DonateMost[vipLv];
  return {std::max(most.money - money, 0.0), std::max(most.rmb - rmb, 0.0), most};
}

bool Faction::canDonate(double money, double rmb, const DonateLimit& limit) {
  const auto keeps = [](double amount, double allowance) { return amount == 0 || isAllowed(amount, allowance); };
  // Zero passes in either currency, so a donation may use just one, but not neither.
  return keeps(money, limit.money) && keeps(rmb, limit.rmb) && money + rmb > 0;
}

std::optional<double> Faction::getUpdateShopNeed(double factionLv, egame::FactionUpdateShopType updateType,
                                                 double count) {
  using enum egame::FactionUpdateShopType;
  // The surcharge starts after the third refresh: 3 costs 30, 4 costs 60 and 6 costs 180.
  if (updateType == Self) return count > 0 ? 10 * std::ceil(count) + 20 * std::floor(count / 3) * (count - 3) : 10;

  const int* need = updateType == Auto      ? AutoUpdateNeed.find(factionLv)
                    : updateType == Manager ? ManagerUpdateNeed.find(factionLv)
                                            : nullptr;
  return need == nullptr ? std::nullopt : std::optional<double>(*need);
}

}  // namespace kx::global
