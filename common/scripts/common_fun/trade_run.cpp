#include "common_fun/price.hpp"
#include "global/Faction.hpp"
#include "global/FactionRunBusiness.hpp"

/// The rewards of trade runs.
namespace kx::global {

// The reward packages for a single member and for a team, at faction level 1. Those of higher levels follow.
constexpr int kAlonePrice = 21100;
constexpr int kTeamPrice = 21200;

FactionRunBusiness::Reward FactionRunBusiness::getPrice(double count, bool, bool finishTeam, double factionLv) {
  Reward reward{.factionpoint = Faction::RunBusinessPoint[factionLv], .items = {}};
  const int first = count == 1 ? kAlonePrice : kTeamPrice;
  if (finishTeam) reward.items = common_fun::getPriceInfo(first + static_cast<int>(factionLv) - 1).item;
  return reward;
}

FactionRunBusiness::Reward FactionRunBusiness::getSweepPrice(double, bool finish, bool, double factionLv) {
  return getPrice(3, finish, true, factionLv);
}

}  // namespace kx::global
