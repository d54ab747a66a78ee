#pragma once

#include "host/player/player.hpp"

/// A graduate of his own sect visits others. Each gives him levels of its own, paid with the experience that he gains
/// beyond his last level, and teaches him its kung fu.
namespace kx::host {

struct StudyTourIn {
  int class_ = 0;
};
BOOST_DESCRIBE_STRUCT(StudyTourIn, (), (class_))
Outcome beginTour(Player& player, const StudyTourIn& request);
Outcome endTour(Player& player, const Value&);

/// Takes the player as far as his experience and the next break allow.
Outcome changeExp(Player& player, const Value&);
/// A new tier has to be broken into: every two days, or sooner for premium currency.
Outcome breakTour(Player& player, const Value&);
/// From now on he is shown as the sect's guest, or as himself again.
Outcome changeRole(Player& player, const Value&);

}  // namespace kx::host
