#pragma once

#include "consts/egame.hpp"

#include <map>

namespace kx::common_fun {

/// A player's fighting power. `kongfuFight` is the part of his kung fu, `practice` his practice level.
double getPlayerFight(const std::map<egame::PlayerAttr, double>& attrs, double kongfuFight, double practice);

}  // namespace kx::common_fun
