/*
 * Weighs the attributes into one sum, then raises it by practice and by `Fly`; attributes missing
 * from the map count as 0.
 */
#include "common_fun/player_fight.hpp"

#include <algorithm>
#include <cmath>

namespace kx::common_fun {

using egame::PlayerAttr;

double getPlayerFight(const std::map<PlayerAttr, double>& attrs, double kongfuFight, double practice) {
  using enum PlayerAttr;
  const auto of = [&](PlayerAttr key) {
    const auto found = attrs.find(key);
    return found == attrs.end() ? 0 : found->second;
  };
  double fight = of(Hp) * 1.01 + of(Mp) * 0.29 + of(Attk) * 3.02 + of(Def) * 5.05 + of(Hit) * 1.51 + of(Dodge) * 3.42 +
                 of(Crit) * 1.51 + of(Carom) * 5.29 + of(HpRegeneracy) * 2.07 + of(MpRegeneracy) * 0.4205 +
                 (of(Sword) + of(Hand) + of(Knife) + of(Qimen)) * 15.57 + kongfuFight / 6 * 20.38;
  // The bonus reaches its cap of 50% at a practice of 2000.
  fight = (1 + std::min(practice * 0.00025, 0.5)) * fight;
  const double fly = of(Fly);
  // The `Fly` bonus peaks at 5000 with 5000 * 8000 / 10000² = 40%.
  return std::ceil(fight + fight * fly * 8000 / ((fly + 5000) * (fly + 5000)));
}

}  // namespace kx::common_fun
