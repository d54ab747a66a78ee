#pragma once

#include "fight/fight.hpp"

namespace kx::retelling {

/// What came of a battle.
struct Retold {
  std::vector<fight::RoundReport> rounds;
  bool isWin = false;
  double rateHp = 0;
  double rateMp = 0;
};

/// Fights a battle as `CFight` does, from a second telling of the same rules: plain, and without regard for speed.
/// Report, outcome and random numbers are the same. Who changes a rule changes it in both, each from the rule alone.
Retold retell(fight::ObjInfo& a, fight::FightInfo fightInfoA, fight::ObjInfo& b, fight::FightInfo fightInfoB);

}  // namespace kx::retelling
