#pragma once

#include "consts/egame.hpp"

namespace kx::common_fun {

/// The colour of an extra attribute of a piece of equipment. It depends on how close the value is to its maximum.
egame::Color getEquipAttrQuality(int typeId, egame::PlayerAttr key, double val);

}  // namespace kx::common_fun
