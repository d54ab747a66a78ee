#pragma once

#include "host/player/player.hpp"

namespace kx::host {

enum class Draws { One = 1, Ten = 2 };
KX_DESCRIBE_CODES(Draws, One, Ten)

struct SummonKongfu {
  int kType = 0;  // of `SummonType`
  Draws sType = Draws::One;
};
BOOST_DESCRIBE_STRUCT(SummonKongfu, (), (kType, sType))

/// Draws books of kung fu. A single draw is free as often as its kind allows; the first of these brings a known book.
Outcome summonKongfu(Player& player, const SummonKongfu& request);

}  // namespace kx::host
