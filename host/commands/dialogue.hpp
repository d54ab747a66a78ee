#pragma once

#include "consts/egame.hpp"

#include <string>

namespace kx::host {

/// What the dialogue says about the player depends on this.
struct Listener {
  std::string name;
  int sect = 0;
  egame::Sex sex{};
};

/// The dialogue before (segment 1) or after (segment 2) the battle of a story level, formatted for a terminal with the
/// speakers' names in a column. Empty if there is none.
std::string dialogue(int dramaId, int segment, const Listener& player, bool isColoured);

}  // namespace kx::host
