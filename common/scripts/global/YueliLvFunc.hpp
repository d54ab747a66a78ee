#pragma once

#include "global/Faction.hpp"
#include "global/YueliLvLimit.hpp"

namespace kx::global {

/// The experience level that a player needs for challenges from this story level on.
struct DekaronGate {
  int stage;
  int chapter;
  int lv;
};
BOOST_DESCRIBE_STRUCT(DekaronGate, (), (stage, chapter, lv))

/// Whether a player's experience level unlocks a feature.
struct YueliLvFunc {
  // clang-format off
  static bool isSmithyStrLv(double lv)    { return lv > 5; }   // strengthening equipment
  static bool isMenpaiFightLv(double lv)  { return lv > 10; }
  static bool isWuxueGroup(double lv)     { return lv > 10; }  // loadouts of kung fu
  static bool isMineLv(double lv)         { return lv > 15; }
  static bool isSmithyRecLv(double lv)    { return lv > 15; }  // transferring forge levels
  static bool isVip0ChatLv(double lv)     { return lv > 15; }  // chat without a VIP level
  static bool isVip0ShareFight(double lv) { return lv > 15; }  // sharing battle reports without a VIP level
  static bool isHeroFightLv(double lv)    { return lv > 20; }
  static bool isWuxueGrasp(double lv)     { return lv > 20; }  // comprehending kung fu
  static bool isWuxueState(double lv)     { return lv > 25; }  // realms of kung fu
  static bool isDespairLv(double lv)      { return lv > 30; }  // daily copies
  static bool isSmithyConLv(double lv)    { return lv > 30; }  // smelting equipment
  static bool isArenaLv(double lv)        { return lv > YueliLvLimit::Arena; }
  static bool isWuxueReset(double lv)     { return lv > 45; }
  static bool isFaction(double lv)        { return lv > Faction::LimitLv; }
  static bool isFactionFight(double lv)   { return lv > YueliLvLimit::FactionFight; }
  static bool isPracticeLv(double lv)     { return lv > 75; }

  /// The tiers of scenes and equipment unlock above these levels.
  static constexpr List tierLevels{0, 65, 85, 105, 125, 145};
  // clang-format on
  static bool isLevelUp(double lv, double lvUp) {
    const int* above = tierLevels.find(lvUp);
    return above != nullptr && lv > *above;
  }
  /// The level at which a tier unlocks.
  static int getLevelUp(double lvUp) { return tierLevels[lvUp] + 1; }

  static constexpr auto dekaronInfo = rows<DekaronGate>({{3, 1, 0}, {5, 1, 0}, {7, 1, 0}, {9, 1, 0}});
  static bool isDekaron(double stage, double chapter, double lv) { return findGate(stage, chapter, lv) == nullptr; }
  /// The experience level that a player still needs for a challenge; 0 if none.
  static int getDekaron(double stage, double chapter, double lv) {
    const DekaronGate* gate = findGate(stage, chapter, lv);
    return gate ? gate->lv : 0;
  }

 private:
  static const DekaronGate* findGate(double stage, double chapter, double lv) {
    for (const DekaronGate& gate : dekaronInfo)
      if (gate.stage <= stage && gate.chapter <= chapter && lv < gate.lv) return &gate;
    return nullptr;
  }
};
BOOST_DESCRIBE_STRUCT(YueliLvFunc, (), (tierLevels, dekaronInfo))

}  // namespace kx::global
