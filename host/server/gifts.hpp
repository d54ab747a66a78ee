#pragma once

#include "host/player/player.hpp"

/// What a player is given for getting so far, and for coming back.
namespace kx::host {

struct GiftStep {
  int idx = 0;
};
BOOST_DESCRIBE_STRUCT(GiftStep, (), (idx))
/// Each step once, in any order: for his power, and for his experience level.
Outcome takeFightGift(Player& player, const GiftStep& step);
Outcome takeLvGift(Player& player, const GiftStep& step);

/// Once a day. The sign-ins of a month pay its calendar from the beginning, whichever days they fall on.
Outcome signIn(Player& player, const Value&);

struct EquipTitle {
  int titleId = 0;  // 0: none any more
};
BOOST_DESCRIBE_STRUCT(EquipTitle, (), (titleId))
/// His opponents see it, and some titles strengthen only those who wear them.
Outcome equipTitle(Player& player, const EquipTitle& title);

}  // namespace kx::host
