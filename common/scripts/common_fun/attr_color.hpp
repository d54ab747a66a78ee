#pragma once

#include "consts/egame.hpp"

namespace kx::common_fun {

/// The colour in which an extra attribute of a piece of equipment is shown: the closer its value comes to the greatest
/// that the piece can have, the better.
egame::Color getEquipAttrQuality(int typeId, egame::PlayerAttr key, double val);

}  // namespace kx::common_fun
