#pragma once

#include "global/setting.hpp"

#include <map>

namespace kx::global {

/// A stop of the trade run: a market, or a place on the way where teams can meet.
struct RouteStop {
  Phrase addrName;
  int time;
  int fightMax;
  bool isMarket;
  std::optional<int> marketId;
  bool isWay;
  bool isStart;
  bool isEnd;
};
BOOST_DESCRIBE_STRUCT(RouteStop, (), (addrName, time, fightMax, isMarket, marketId, isWay, isStart, isEnd))

/// The trade run: a team of one or three faction members travels the route, trades at the markets, and fights and
/// plunders other teams.
struct FactionRunBusiness {
  static constexpr int closeWindow = 3;
  static constexpr int fastRmb = 50;
  static constexpr int fastVipLevel = 6;
  static constexpr double fightItemRate = 0.1;
  static constexpr double fightMoneyRate = 0.1;
  static constexpr double fightTokenRate = 0.1;
  static constexpr int fightMinToken = 5;
  static constexpr int fightSuccessCount = 2;
  static constexpr int plunderCount = 2;
  static constexpr int itemCount = 4;
  static constexpr double moneyTarget = 2.5;
  static constexpr int refreshItemRmb = 15;
  static constexpr int refreshTeamRmb = 0;
  static constexpr int refreshTeamTime = 3;

  // A team's initial tokens and money, by faction level.
  static constexpr List token{10, 10, 10, 10, 10, 10};
  static constexpr List money{30000, 30000, 30000, 30000, 30000, 30000};

  static constexpr Map<double, 2> teamTarget{{1, 2.5}, {3, 9}};  // by team size

  // clang-format off
  static constexpr std::nullopt_t none = std::nullopt;
  static constexpr auto factionMarket = rows<RouteStop>({
      // addrName    time  fightMax  isMarket  marketId  isWay  isStart  isEnd
      {"杭州",         60,        5,     true,        1, false,    true, false},
      {"太湖",         90,        5,    false,     none,  true,   false, false},
      {"苏州",         60,        5,     true,        2, false,   false, false},
      {"瓜洲渡",       90,        5,    false,     none,  true,   false, false},
      {"扬州",         60,        5,     true,        3, false,   false, false},
      {"洪泽湖",       90,        5,    false,     none,  true,   false, false},
      {"徐州",         60,        5,     true,        4, false,   false, false},
      {"黄河渡口",     90,        5,    false,     none,  true,   false, false},
      {"汴京",         60,        5,     true,        5, false,   false,  true},
  });
  // clang-format on

  /// The terms of a fight between two teams that depend on their fighting power and on their tokens.
  static double getParamB(double atkFight, double defFight);
  static double getParamC(double atkToken, double defToken);
  /// The sum of the terms, at most 80. `A` is up to the caller.
  static double getTotal(double A, double B, double C);
  /// 1 to 6, depending on the sum; 0 for an invalid sum.
  static int getNumber(double total);

  struct Reward {
    int factionpoint = 0;
    std::map<int, int> items;  // counts
  };
  // The rewards are defined in common_fun/trade_run.cpp.

  /// A member's reward for a run with a team of `count`. Only a team that reached its target gets items.
  static Reward getPrice(double count, bool finish, bool finishTeam, double factionLv);
  /// The reward for a swept run, which always counts as that of a full team.
  static Reward getSweepPrice(double count, bool finish, bool finishTeam, double factionLv);

  /// The faction's experience for a run.
  static double getFactionExp(double count, bool finishTeam, double factionLv, double tokens);
};
BOOST_DESCRIBE_STRUCT(FactionRunBusiness::Reward, (), (factionpoint, items))
BOOST_DESCRIBE_STRUCT(FactionRunBusiness, (),
                      (closeWindow, fastRmb, fastVipLevel, fightItemRate, fightMoneyRate, fightTokenRate, fightMinToken,
                       fightSuccessCount, plunderCount, itemCount, moneyTarget, refreshItemRmb, refreshTeamRmb,
                       refreshTeamTime, token, money, teamTarget, factionMarket))

}  // namespace kx::global
