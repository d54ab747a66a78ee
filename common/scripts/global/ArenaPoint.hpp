#pragma once

#include "consts/egame.hpp"
#include "global/setting.hpp"

namespace kx::global {

struct RankBuff {
  int min;  // ranks
  int max;
  int prestige;
  int rmb;
  List<Id<"Buffer">, 1> val;
};
BOOST_DESCRIBE_STRUCT(RankBuff, (), (min, max, prestige, rmb, val))

/// The points arena: a ranking in which a player chooses one of three opponents and fights for a chest.
struct ArenaPoint {
  static constexpr int dayCount = 5;           // fights per day
  static constexpr int dayHelp = 2;            // fights per day with a friend's help
  static constexpr List buyCountRmb{50, 100};  // the price of more fights, by purchase

  // clang-format off
  static constexpr auto rankBuff = rows<RankBuff>({
      // ranks  prestige  rmb  buff
      {  1,   1,     400, 200, {7000001}},
      {  2,   2,     350, 180, {7000002}},
      {  3,   3,     300, 160, {7000003}},
      {  4,   5,     270, 140, {7000004}},
      {  6,  10,     250, 120, {7000005}},
      { 11,  20,     230, 100, {7000006}},
      { 21,  50,     210,  95, {7000007}},
      { 51, 100,     180,  90, {7000008}},
      {101, 500,     150,  80, {7000009}},
  });
  // clang-format on

  /// The price of the n-th redraw of opponents; the first is free.
  static int getRefreshRmb(double count);

  struct BoughtFights {
    int rmb;
    int count;
  };
  /// The price and the number of fights of the n-th purchase; nothing if no more are sold.
  static std::optional<BoughtFights> getCountRmb(double count);

  /// Draws the ranks of three opponents for a player. They may not exist in a ranking shorter than 550.
  static std::optional<std::array<int, 3>> getFightPlr(int rank, int maxRank, egame::ArenaPointPrizeType prizeType);

  struct BoxPrize {
    double money;
    double point;
    int prestige;
    int priceId;  // a row of `Price`
  };
  static std::optional<BoxPrize> getPriceItem(double fight, egame::ArenaPointPrizeType priceType);
};
BOOST_DESCRIBE_STRUCT(ArenaPoint, (), (dayCount, dayHelp, buyCountRmb, rankBuff))

}  // namespace kx::global
