#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct MenPaiRankPrize {
  int renown;
  int rmb;
};
BOOST_DESCRIBE_STRUCT(MenPaiRankPrize, (), (renown, rmb))

struct MenPaiRankBand {
  int minRank;
  int maxRank;  // -1: no end
  MenPaiRankPrize prize;
};
BOOST_DESCRIBE_STRUCT(MenPaiRankBand, (), (minRank, maxRank, prize))

struct MenPaiFightPrize {
  int renown;
};
BOOST_DESCRIBE_STRUCT(MenPaiFightPrize, (), (renown))

/// The ranking within a sect. A player challenges other members and takes the rank of those he beats. Ranks count from
/// 1.
struct MenPaiFight {
  static constexpr int Times = 6;           // challenges per day
  static constexpr int IntervalTime = 480;  // seconds between challenges
  static constexpr int ResetRmb = 50;
  static constexpr int PrizeTime = 21;          // the hour at which ranks are rewarded
  static constexpr int RefreshRankTime = 1800;  // seconds until a client refreshes the ranking
  static constexpr int SaveTime = 60;
  static constexpr Phrase RuleTilteName{"比武规则"};
  static constexpr Phrase Rule{
      "1.挑战排名高于自己的对手并获胜，双方互换排名。\n"
      "2.排行榜在服务器上实时变化，客户端每30分钟或重新登录时刷新一次。\n"
      "3.对手正在被人挑战，或正在挑战他人时，排名即将变动，此时不能向其挑战。\n"
      "4.挑战胜利获得5点声望，失败获得1点声望。\n"
      "5.每日21:00按排名发放门派奖励，包括声望和元宝。\n"
      "6.每日21:00，各门派排名前三的弟子入选争霸赛。"};

  // clang-format off
  static constexpr auto Prize = rows<MenPaiRankBand>({
      // ranks       renown  rmb
      {   1,    1,   { 400,  200}},
      {   2,    2,   { 350,  180}},
      {   3,    3,   { 300,  160}},
      {   4,    4,   { 270,  140}},
      {   5,    5,   { 250,  120}},
      {   6,    6,   { 230,  100}},
      {   7,    7,   { 210,   95}},
      {   8,    8,   { 190,   90}},
      {   9,    9,   { 170,   85}},
      {  10,   10,   { 150,   80}},
      {  11,   20,   { 130,   70}},
      {  21,  100,   { 110,   60}},
      { 101,  500,   {  90,   50}},
      { 501, 2000,   {  70,   40}},
      {2000,   -1,   {  50,   30}},
  });
  // clang-format on

  /// The prize for a challenge.
  static MenPaiFightPrize getFightPrize(bool isWin) { return {isWin ? 5 : 1}; }
  /// The daily prize for a rank; null for an invalid rank.
  static const MenPaiRankPrize* getMailPrize(int rank);
  /// The prize for a new best rank, in premium currency; negative if the rank is worse.
  static double getMaxRankPrize(int oldRank, int nowRank);
  /// Draws the three ranks that a player may challenge.
  static std::array<int, 3> getRandPlr(int rank);
};
BOOST_DESCRIBE_STRUCT(MenPaiFight, (),
                      (Times, IntervalTime, ResetRmb, PrizeTime, RefreshRankTime, SaveTime, RuleTilteName, Rule, Prize))

}  // namespace kx::global
