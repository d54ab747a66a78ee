#pragma once

#include "consts/egame.hpp"

namespace kx::global {

/// An attribute of a piece of equipment, as stored in the bag.
struct EquipAttr {
  egame::PlayerAttr key{};
  double val = 0;
};
BOOST_DESCRIBE_STRUCT(EquipAttr, (), (key, val))

}  // namespace kx::global
