#pragma once

#include "settings/Host/Kongfu.hpp"

namespace kx::common_fun {

/// The stats of a learned kung fu.
struct KongfuInfo {
  double damage = 0;  // its power
  double mp = 0;      // cost of one use
  std::vector<settings::KongfuAttr> attrs;
};
BOOST_DESCRIBE_STRUCT(KongfuInfo, (), (damage, mp, attrs))

/// The stats by level, realm (`pwLv`) and breaks: `breakLv` of them are complete, and `breakInfo` marks the filled
/// slots of the next one. Learned moves don't count. Nothing for a break that the kung fu doesn't have, or for a break
/// item without a script. A player's power, with his needles and weapon, is the `damage` of
/// `fight::fightObjects().newKongfu`, for any level.
std::optional<KongfuInfo> getKongfuInfo(int kongfuId, int kongfuLv, int breakLv, const std::vector<bool>& breakInfo,
                                        int actionLv, int pwLv);

/// The contribution of a kung fu with `actionLv` learned moves to the displayed fighting power. `weili` is its power,
/// which counts only for the kinds that strike.
double getKongfuFight(int kongfuId, int kongfuLv, int actionLv, double weili);

/// The points refunded when a kung fu is reset to its first level.
double getResetKongfuLvPoint(int kongfuLv, egame::Quality quality);

}  // namespace kx::common_fun
