#pragma once

#include "common_fun/activity.hpp"

/// Practices, and what players buy for premium currency.
namespace kx::common_fun {

// The price of one practice. It doubles for a player who has no practice points left.
int getPracticeMoney(double practicePoint, const ActInfo& actInfo = {});
int getPracticeRmb(double practicePoint, const ActInfo& actInfo = {});

struct PracticeGain {
  int exp;
  int multiple;
};
/// Draws what a practice gives that was paid with silver, or else with premium currency.
PracticeGain getPracticeExp(bool isMoney);

/// The energy that the n-th purchase of a day brings.
int getBuyEnergyValue(int buyCount, const ActInfo& actInfo = {});

struct Purchase {
  double amount;
  int multiple;
};
// Draw what a purchase brings to a player of that level who has made `count` others today.
Purchase getBuyMoneyResult(int plyLvl, int count, const ActInfo& actInfo = {});
Purchase getBuyPointResult(int plyLvl, int count, const ActInfo& actInfo = {});

}  // namespace kx::common_fun
