#pragma once

#include "consts/egame.hpp"
#include "global/setting.hpp"

namespace kx::global {

/// The prize for a player whose tournament ended in a round.
struct TopFightPrize {
  int fightPoint;  // fight honour
  int point;       // learning points
  Few<PrizeEntry, 1> item;
};
BOOST_DESCRIBE_STRUCT(TopFightPrize, (), (fightPoint, point, item))

/// The delay of each announcement, in seconds.
struct TopFightMarquee {
  int StartLater = 0;
  int WagerLater = 180;
  int EndLater = 0;
};
BOOST_DESCRIBE_STRUCT(TopFightMarquee, (), (StartLater, WagerLater, EndLater))

/// The tournament: the best players of each sect fight in five rounds, and others bet on their matches.
struct TopFight {
  static constexpr int MenPaiTopNum = 3;  // players of each sect
  static constexpr int StartHour = 21;

  // clang-format off
  // By round                                          1           2         3         4         5
  static constexpr List<Phrase, 5> RoundString{"三十强赛", "十五强赛", "八强赛", "四强赛", "总决赛"};
  static constexpr List WagerTime{                   720,        480,      420,      300,      300};  // seconds to bet
  static constexpr List FreePriceMoney{             5000,      10000,    20000,    40000,    80000};

  static constexpr auto Price = rows<TopFightPrize>({  // by the round that a player lost; the last is the winner's
      { 50,  6000, {{95338400, 1}}},
      { 80, 10000, {{95338400, 2}}},
      {110, 20000, {{95338400, 2}}},
      {140, 30000, {{95338400, 3}}},
      {170, 40000, {{95338500, 2}}},
      {200, 50000, {{95338500, 4}}},
  });
  // clang-format on

  static constexpr int ViewTime = 300;  // seconds
  static constexpr TopFightMarquee MarqueeSet{};
  static constexpr List<Phrase, 2> OddsString{"银两", "元宝"};  // by `TopOdds`

  /// The payout of a bet on side A, times 1000. It depends on the fighting power of both sides until the first bet,
  /// then on the total bets on each.
  static int Odds(egame::TopOdds type, double fightA, double fightB, double allA, double allB);
};
BOOST_DESCRIBE_STRUCT(TopFight, (),
                      (MenPaiTopNum, StartHour, RoundString, WagerTime, FreePriceMoney, Price, ViewTime, MarqueeSet,
                       OddsString))

}  // namespace kx::global
