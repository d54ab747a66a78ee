#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The empty slots of the character screen, by `EquipPoint`.
inline constexpr List<File<"images/state/role/no_equip_%02d.png">, 10> RoleEquip{3, 4, 9, 5, 1, 8, 7, 2, 10, 6};

}  // namespace kx::global
