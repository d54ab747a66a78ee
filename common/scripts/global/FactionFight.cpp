/*
 * Holds the scoring, revival, prize and inspiration rules of the faction war as functions without
 * state. Inspiration is kept as one running total of experience, which is split into levels on
 * demand with the `NerveBuff` table.
 */
#include "global/FactionFight.hpp"

#include <algorithm>
#include <cmath>

namespace kx::global {

using egame::FactionFightTeamType;

int FactionFight::getReviveTime(FactionFightTeamType winFightType) {
  return winFightType == FactionFightTeamType::AttkTeam ? 20 : 10;
}

double FactionFight::getBuyReviveRmb(double, double deathBuyCount, double) {
  // Rises from 5 by 5 per earlier purchase and stays at 30 from the fifth on.
  return 5 + std::clamp(deathBuyCount, 0.0, 5.0) * 5;
}

int FactionFight::getPassPoint(FactionFightTeamType winFightType) {
  return winFightType == FactionFightTeamType::AttkTeam ? 9 : 18;
}

double FactionFight::getKillPlrPoint(FactionFightTeamType winFightType, double winConKill, double loseConKill) {
  // Streaks count up to 100, which bounds the cubic below: an attacker gets at most 11 + 55 = 66
  // points, a defender 8 + 85 = 93.
  const double w = std::min(winConKill, 100.0);
  const double l = std::min(loseConKill, 100.0);
  if (winFightType == FactionFightTeamType::AttkTeam)
    return std::round(6 + 0.05 * w) + std::round(0.00002649 * l * l * l + 0.002804 * l * l + 0.005058 * l - 0.08751);
  return std::round(3 + 0.05 * w) + std::round(0.00002604 * l * l * l + 0.005848 * l * l + 0.002582 * l - 0.1277);
}

const WarPrize* FactionFight::getPrize(bool isFaction, double rank) {
  for (const WarPrize& row : isFaction ? FactionPrize : PlayerPrize)
    if (row.min <= rank && (!row.max || rank <= *row.max)) return &row;
  return nullptr;
}

FactionFight::Nerve FactionFight::getBuyNerveMoney(double moneyCount, double) {
  // The first four purchases scale with their number, the third costing 150000 for 150 experience;
  // from the fifth on the terms are fixed.
  if (moneyCount >= 4) return {500000, 500, 50};
  const double n = std::max(moneyCount, 0.0) + 1;
  return {50000 * n, 50 * n, 5 * n};
}

FactionFight::Nerve FactionFight::getBuyNerveRmb(double, double) { return {50, 500, 50}; }

double FactionFight::getNerveNeedMaxExp(double exp) {
  double whole = 0;
  for (const NerveLevel& level : NerveBuff) whole += level.needExp;
  return whole - exp;
}

FactionFight::NerveState FactionFight::getNerveLvByExp(double exp) {
  int reached = 0;
  for (const NerveLevel& next : NerveBuff) {
    // Each level's need is subtracted in turn, so 20000 gives level 2 with 2500 of 12500. Meeting
    // a need exactly reaches the level.
    if (exp < next.needExp) return {reached, exp, next.needExp};
    exp -= next.needExp;
    ++reached;
  }
  // At the top level the last need, 60000, is returned as both progress and goal, which drops any
  // surplus.
  const int last = NerveBuff[reached].needExp;
  return {reached, static_cast<double>(last), last};
}

}  // namespace kx::global
