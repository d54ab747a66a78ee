#pragma once

#include "settings/Host/Kongfu.hpp"

namespace kx::common_fun {

/// The figures of a kung fu as somebody has learned it.
struct KongfuInfo {
  double damage = 0;  // its power
  double mp = 0;      // what one use costs
  std::vector<settings::KongfuAttr> attrs;
};
BOOST_DESCRIBE_STRUCT(KongfuInfo, (), (damage, mp, attrs))

/// By level, realm (`pwLv`) and breaks: so many are done, and `breakInfo` marks the slots that are filled for the next
/// one. The learned moves don't count. Nothing for a break that the kung fu doesn't have, or a break item without a
/// script.
std::optional<KongfuInfo> getKongfuInfo(int kongfuId, int kongfuLv, int breakLv, const std::vector<bool>& breakInfo,
                                        int actionLv, int pwLv);

/// What a kung fu with so many learned moves adds to the power figure that players see. `weili` is its power, which
/// counts for the kinds that strike.
double getKongfuFight(int kongfuId, int kongfuLv, int actionLv, double weili);

/// The points that come back when a kung fu is reset to its first level.
double getResetKongfuLvPoint(int kongfuLv, egame::Quality quality);

}  // namespace kx::common_fun
