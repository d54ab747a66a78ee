#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct ArenaFee {
  int money;
  int rmb;
};
BOOST_DESCRIBE_STRUCT(ArenaFee, (), (money, rmb))

struct ArenaPrize {
  int money;
  int point;
  int rmb;
};
BOOST_DESCRIBE_STRUCT(ArenaPrize, (), (money, point, rmb))

/// How a battle's result changes the fighting power used for matching.
struct ArenaFightChange {
  int Lose;
  int Win;
};
BOOST_DESCRIBE_STRUCT(ArenaFightChange, (), (Lose, Win))

struct ArenaFightChanges {
  ArenaFightChange Greater{.Lose = -500, .Win = 0};  // the opponent was stronger
  ArenaFightChange Less{.Lose = 0, .Win = 500};
};
BOOST_DESCRIBE_STRUCT(ArenaFightChanges, (), (Greater, Less))

struct ArenaMatchPlayer {
  int FightTime = 5;
  int IntervalTime = 180;                                             // seconds
  List<int, 9> FightAbs{50, 100, 150, 200, 250, 300, 350, 400, 500};  // allowed differences of fighting power
  ArenaFightChanges FightValueChange{};
};
BOOST_DESCRIBE_STRUCT(ArenaMatchPlayer, (), (FightTime, IntervalTime, FightAbs, FightValueChange))

/// A range for the difference between an NPC's fighting power and the player's, and its chance per mille.
struct ArenaNpcRate {
  int MinValue;
  int MaxValue;
  int Rate;
};
BOOST_DESCRIBE_STRUCT(ArenaNpcRate, (), (MinValue, MaxValue, Rate))

struct ArenaMatchNpc {
  int FightAbs = 500;
  int MinNpcId = 700001;
  int MaxNpcId = 700639;
  List<ArenaNpcRate, 3> FightRate = rows<ArenaNpcRate>({{-10000, -5000, 150}, {-5000, 5000, 650}, {5000, 10000, 200}});
};
BOOST_DESCRIBE_STRUCT(ArenaMatchNpc, (), (FightAbs, MinNpcId, MaxNpcId, FightRate))

/// The arena, where a player is matched with an opponent of similar power. Lists are by kind of arena: 1 is played for
/// silver, 2 for premium currency.
struct Arena {
  static constexpr List FreeTimes{1, 0};  // entries per day
  static constexpr auto EnterNeed = rows<ArenaFee>({{.money = 26000, .rmb = 0}, {.money = 0, .rmb = 30}});
  static constexpr auto Prize =
      rows<ArenaPrize>({{.money = 50000, .point = 8, .rmb = 0}, {.money = 0, .point = 15, .rmb = 50}});
  static constexpr auto MaxPrize = rows<ArenaFee>({{.money = 1000000, .rmb = 0}, {.money = 0, .rmb = 500}});

  static constexpr int MatchCancelTime = 120;  // seconds
  static constexpr int MatchMaxTime = 5;
  static constexpr int MatchNpcRate = 15;
  static constexpr ArenaMatchPlayer MatchPlayer{};
  static constexpr ArenaMatchNpc MatchNpc{};
};
BOOST_DESCRIBE_STRUCT(Arena, (),
                      (FreeTimes, EnterNeed, Prize, MaxPrize, MatchCancelTime, MatchMaxTime, MatchNpcRate, MatchPlayer,
                       MatchNpc))

}  // namespace kx::global
