/*
 * Checks points for kills, prizes by rank, inspiration levels and purchase prices against tables.
 * Many inputs lie on both sides of a step, such as 7499 and 7500, so that a shifted limit shows.
 * The cases share no state and need no test layer.
 */
#include "global/FactionFight.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

using enum egame::FactionFightTeamType;

TEST(FactionFight, KillsCountByBothStreaks) {
  // Attackers start from 6 points and defenders from 3. Both streaks have a limit: 100 and 500
  // kills of the killer give 11, 100 and 150 of the killed give 61.
  const struct {
    egame::FactionFightTeamType team;
    double killer, killed, points;
  } cases[] = {
      {AttkTeam, 0, 0, 6},    {AttkTeam, 10, 0, 7}, {AttkTeam, 30, 0, 8},  {AttkTeam, 100, 0, 11},
      {AttkTeam, 500, 0, 11}, {AttkTeam, 0, 20, 7}, {AttkTeam, 0, 50, 16}, {AttkTeam, 0, 100, 61},
      {AttkTeam, 0, 150, 61}, {DefTeam, 0, 0, 3},   {DefTeam, 0, 10, 4},   {DefTeam, 0, 50, 21},
      {DefTeam, 0, 100, 88},
  };
  for (const auto& [team, killer, killed, points] : cases)
    EXPECT_EQ(FactionFight::getKillPlrPoint(team, killer, killed), points) << killer << " against " << killed;
}

TEST(FactionFight, EveryRankHasItsPrize) {
  const struct {
    bool isFaction;
    double rank;
    int min;  // 0: none
  } cases[] = {{false, 1, 1},        {false, 10, 4}, {false, 11, 11}, {false, 100, 81}, {false, 101, 101},
               {false, 100000, 101}, {true, 7, 7},   {true, 9, 8},    {false, 0, 0},    {true, -1, 0}};
  for (const auto& [isFaction, rank, min] : cases) {
    // Null for ranks below 1, which the table writes as 0. Otherwise min is the first rank of the
    // group: 100 belongs to the one from 81.
    const WarPrize* prize = FactionFight::getPrize(isFaction, rank);
    EXPECT_EQ(prize ? prize->min : 0, min) << rank;
  }
}

TEST(FactionFight, InspirationClimbsLevelByLevel) {
  // For 20000, level 0 takes 7500 and level 1 takes 10000, which leaves 2500 of the 12500 for the
  // next. From 270000 on, level 10 stays full at 60000.
  const struct {
    double exp;
    int level;
    double into;
    int next;
  } cases[] = {{0, 0, 0, 7500},           {7499, 0, 7499, 7500},     {7500, 1, 0, 10000},
               {20000, 2, 2500, 12500},   {269999, 9, 59999, 60000}, {270000, 10, 60000, 60000},
               {999999, 10, 60000, 60000}};
  for (const auto& [exp, level, into, next] : cases) {
    const FactionFight::NerveState state = FactionFight::getNerveLvByExp(exp);
    EXPECT_EQ(state.level, level) << exp;
    EXPECT_EQ(state.exp, into) << exp;
    EXPECT_EQ(state.needExp, next) << exp;
  }
  EXPECT_EQ(FactionFight::getNerveNeedMaxExp(270001), -1);
}

TEST(FactionFight, PricesRiseWithEachPurchaseUpToALimit) {
  // A negative number counts as 0. Revival costs 5 more each time up to 30; inspiration jumps to
  // 500000 at 4.
  const struct {
    double bought, revival, inspiration;
  } cases[] = {{-3, 5, 50000}, {0, 5, 50000}, {3, 20, 200000}, {4, 25, 500000}, {9, 30, 500000}};
  for (const auto& [bought, revival, inspiration] : cases) {
    EXPECT_EQ(FactionFight::getBuyReviveRmb(0, bought, 0), revival) << bought;
    const FactionFight::Nerve nerve = FactionFight::getBuyNerveMoney(bought, 0);
    EXPECT_EQ(nerve.price, inspiration) << bought;
    EXPECT_EQ(nerve.nerveExp, inspiration / 1000) << bought;
    EXPECT_EQ(nerve.factionPoint, inspiration / 10000) << bought;
  }
}

}  // namespace
}  // namespace kx::global
