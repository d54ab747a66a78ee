#pragma once

#include "host/player/player.hpp"

/// Study tours: a player who has reached the last level of his own sect visits others. There he exchanges the
/// experience gained since then for levels, and learns their kung fu.
namespace kx::host {

struct StudyTourIn {
  int class_ = 0;
};
BOOST_DESCRIBE_STRUCT(StudyTourIn, (), (class_))
Outcome beginTour(Player& player, const StudyTourIn& request);
Outcome endTour(Player& player, const Value&);

/// Exchanges all surplus experience for levels, up to the next break.
Outcome changeExp(Player& player, const Value&);
/// Makes the break that is required to enter each new tier. Free once every two days, or else for premium currency.
Outcome breakTour(Player& player, const Value&);
/// Toggles whether the player is shown as the sect's guest. A sect that admits one sex has no portrait of the other.
Outcome changeRole(Player& player, const Value&);

}  // namespace kx::host
