#pragma once

#include "fight/fight.hpp"

namespace kx::retelling {

/// The result of a battle.
struct Retold {
  std::vector<fight::RoundReport> rounds;
  bool isWin = false;
  double rateHp = 0;
  double rateMp = 0;
};

/// A second, independent implementation of `CFight`: simple and slow. Its report, outcome and random numbers must be
/// identical. Whoever changes a rule implements it in both, each from the rule alone.
Retold retell(fight::ObjInfo& a, fight::FightInfo fightInfoA, fight::ObjInfo& b, fight::FightInfo fightInfoB);

}  // namespace kx::retelling
