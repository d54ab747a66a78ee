#pragma once

#include "common_fun/activity.hpp"

/// Practice, and purchases with premium currency.
namespace kx::common_fun {

// The price of one practice, which doubles when the player has no practice points left
int getPracticeMoney(double practicePoint, const ActInfo& actInfo = {});
int getPracticeRmb(double practicePoint, const ActInfo& actInfo = {});

struct PracticeGain {
  int exp;
  int multiple;
};
/// Draws the gain of a practice paid with silver, or else with premium currency.
PracticeGain getPracticeExp(bool isMoney);

/// The energy gained by the n-th purchase of a day.
int getBuyEnergyValue(int buyCount, const ActInfo& actInfo = {});

struct Purchase {
  double amount;
  int multiple;
};
// Draw the result of a purchase for a player of this level who has made `count` others today.
Purchase getBuyMoneyResult(int plyLvl, int count, const ActInfo& actInfo = {});
Purchase getBuyPointResult(int plyLvl, int count, const ActInfo& actInfo = {});

}  // namespace kx::common_fun
