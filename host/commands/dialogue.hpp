#pragma once

#include "consts/egame.hpp"

#include <string>

namespace kx::host {

/// The player, as those who talk to him see him.
struct Listener {
  std::string name;
  int sect = 0;
  egame::Sex sex{};
};

/// What is said before the battle of a story level (segment 1) or after it (2), to read in a terminal: a line for each,
/// behind the speaker's name. Empty where nobody says anything.
std::string dialogue(int dramaId, int segment, const Listener& player, bool isColoured);

}  // namespace kx::host
