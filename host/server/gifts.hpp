#pragma once

#include "host/player/player.hpp"

/// Gifts for progress and for daily sign-ins, and titles.
namespace kx::host {

struct GiftStep {
  int idx = 0;
};
BOOST_DESCRIBE_STRUCT(GiftStep, (), (idx))
/// Claims a gift for fighting power, or for an experience level. Each step can be claimed once, in any order.
Outcome takeFightGift(Player& player, const GiftStep& step);
Outcome takeLvGift(Player& player, const GiftStep& step);

/// Signs in, once per day. The n-th sign-in of a month pays the n-th entry of its calendar, whatever the date.
Outcome signIn(Player& player, const Value&);

struct EquipTitle {
  int titleId = 0;  // or 0 for none
};
BOOST_DESCRIBE_STRUCT(EquipTitle, (), (titleId))
/// Sets the title that the player wears. Opponents see it, and some titles have an effect only while worn.
Outcome equipTitle(Player& player, const EquipTitle& title);

}  // namespace kx::host
