/*
 * Checks which levels unlock features, tiers and challenges. The limits are exclusive: something
 * limited to level 15 opens at 16.
 */
#include "global/YueliLvFunc.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(YueliLvFunc, FeaturesUnlockAboveTheirLevel) {
  const struct {
    const char* name;
    bool (*isOpen)(double lv);
    // The last level at which the feature is still closed.
    int above;
  } features[] = {
      {"isSmithyStrLv", &YueliLvFunc::isSmithyStrLv, 5},
      {"isMineLv", &YueliLvFunc::isMineLv, 15},
      {"isArenaLv", &YueliLvFunc::isArenaLv, YueliLvLimit::Arena},
      {"isFaction", &YueliLvFunc::isFaction, Faction::LimitLv},
      {"isFactionFight", &YueliLvFunc::isFactionFight, YueliLvLimit::FactionFight},
      {"isPracticeLv", &YueliLvFunc::isPracticeLv, 75},
  };
  for (const auto& [name, isOpen, above] : features) {
    EXPECT_FALSE(isOpen(above)) << name;
    EXPECT_TRUE(isOpen(above + 1)) << name;
  }
}

TEST(YueliLvFunc, TiersUnlockInOrder) {
  EXPECT_TRUE(YueliLvFunc::isLevelUp(1, 1));
  // tierLevels holds the last level that is too low, hence the + 1 below. Tiers 0 and 7 don't
  // exist, so no level is enough for them.
  EXPECT_FALSE(YueliLvFunc::isLevelUp(YueliLvFunc::tierLevels[2], 2));
  EXPECT_TRUE(YueliLvFunc::isLevelUp(YueliLvFunc::tierLevels[2] + 1, 2));
  EXPECT_FALSE(YueliLvFunc::isLevelUp(999, 7));
  EXPECT_FALSE(YueliLvFunc::isLevelUp(999, 0));
  EXPECT_EQ(YueliLvFunc::getLevelUp(6), YueliLvFunc::tierLevels[6] + 1);
}

TEST(YueliLvFunc, ChallengesRequireALevelFromSomeStagesOn) {
  EXPECT_TRUE(YueliLvFunc::isDekaron(9, 9, 0));
  // A level of -1 fails even a requirement of 0, so it tells stages that need a level from those
  // that need none: (3, 1) has a requirement, while (2, 9) and (3, 0) have none.
  EXPECT_FALSE(YueliLvFunc::isDekaron(3, 1, -1));
  EXPECT_TRUE(YueliLvFunc::isDekaron(2, 9, -1));
  EXPECT_TRUE(YueliLvFunc::isDekaron(3, 0, -1));
  EXPECT_EQ(YueliLvFunc::getDekaron(3, 1, 0), 0);
}

}  // namespace
}  // namespace kx::global
