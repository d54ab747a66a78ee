/*
 * Prices shop refreshes: one by formula, the other from the player's faction level, which counts
 * as 0 when it is missing.
 */
#include "global/ShopUpdate.hpp"

#include "base/data_mgr.hpp"
#include "global/Faction.hpp"

namespace kx::global {

double RmbShop::Rmb(double count) {
  // The second term starts to count after 8: 9 gives 250 + 100 = 350.
  return count > 0 ? 50 * std::ceil(count / 2) + 100 * std::floor(count / 8) * (count - 8) : 50;
}

double FactionShopUpdate::FactionPoint(double count) {
  const double* level = data_mgr::get("faction_info")->get("lv").number();
  return Faction::getUpdateShopNeed(level ? *level : 0, egame::FactionUpdateShopType::Self, count).value();
}

}  // namespace kx::global
