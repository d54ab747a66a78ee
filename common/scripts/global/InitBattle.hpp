#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// A new player's first battle.
struct InitBattle {
  static constexpr bool isOpen = true;
  static constexpr int dramaId = 0;  // a row of `Drama`; 0: none
};
BOOST_DESCRIBE_STRUCT(InitBattle, (), (isOpen, dramaId))

}  // namespace kx::global
