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

/// Draws books of kung fu. Each summon type has free single draws; the first of them always gives the same book.
Outcome summonKongfu(Player& player, const SummonKongfu& request);

}  // namespace kx::host
