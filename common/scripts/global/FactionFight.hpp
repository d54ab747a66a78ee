#pragma once

#include "consts/egame.hpp"
#include "global/asset.hpp"

namespace kx::global {

/// An inspiration buff that a player buys for himself.
struct PlayerNerve {
  int needRmb;
  Few<Id<"Buffer">, 2> buffList;
};
BOOST_DESCRIBE_STRUCT(PlayerNerve, (), (needRmb, buffList))

/// A level of inspiration; `needExp` counts from the level before.
struct NerveLevel {
  int needExp;
  Few<Id<"Buffer">, 2> buffList;
};
BOOST_DESCRIBE_STRUCT(NerveLevel, (), (needExp, buffList))

struct AltarImages {
  Path Big;
  Path FightBg;
  Path Middle;
  Path Small;
};
BOOST_DESCRIBE_STRUCT(AltarImages, (), (Big, FightBg, Middle, Small))

/// The prize for the ranks from `min` to `max`; without `max`, for all from `min` on.
struct WarPrize {
  int min;
  std::optional<int> max;
  int point;
  Few<PrizeEntry, 4> prize;
};
BOOST_DESCRIBE_STRUCT(WarPrize, (), (min, max, point, prize))

/// The weekly war in which the factions fight for three altars.
struct FactionFight {
  static constexpr WeekTime StartTime{.wday = 6, .hour = 20, .min = 0};
  static constexpr WeekTime EndTime{.wday = 6, .hour = 20, .min = 30};

  static constexpr int DeathPoint = 1;
  static constexpr int MaxFightNum = 5;
  static constexpr int NerveMoneyMaxCount = 5;
  static constexpr int RankNum = 50;

  // clang-format off
  static constexpr auto NervePlrBuff = rows<PlayerNerve>({
      // needRmb  buffList
      {       10, {4000001, 4000002}},
      {       30, {4000003, 4000004}},
      {      100, {4000005, 4000006}},
      {      300, {4000007, 4000008}},
  });

  static constexpr auto NerveBuff = rows<NerveLevel>({
      // needExp  buffList
      {     7500, {4000009, 4000010}},
      {    10000, {4000011, 4000012}},
      {    12500, {4000013, 4000014}},
      {    15000, {4000015, 4000016}},
      {    20000, {4000017, 4000018}},
      {    25000, {4000019, 4000020}},
      {    30000, {4000021, 4000022}},
      {    40000, {4000023, 4000024}},
      {    50000, {4000025, 4000026}},
      {    60000, {4000027, 4000028}},
  });

  // By altar
  static constexpr auto AltarBuff    = rows<Map<Id<"Buffer">, 1>>({{{2, 4000030}}, {{2, 4000031}}, {{2, 4000032}}});
  static constexpr auto AltarDefBuff = rows<Few<Id<"Buffer">, 1>>({{4000029}, {4000029}, {4000029}});

  static constexpr auto AltarIcon = rows<AltarImages>({
      {"images/state/faction_fight/sundial.png",        "images/state/faction_fight/sundial_bg.png",
       "images/state/faction_fight/sundial_icon_1.png", "images/state/faction_fight/sundial_icon_2.png"},
      {"images/state/faction_fight/lunae.png",          "images/state/faction_fight/lunae_bg.png",
       "images/state/faction_fight/lunae_icon_1.png",   "images/state/faction_fight/lunae_icon_2.png"},
      {"images/state/faction_fight/stardipper.png",        "images/state/faction_fight/stardipper_bg.png",
       "images/state/faction_fight/stardipper_icon_1.png", "images/state/faction_fight/stardipper_icon_2.png"},
  });
  static constexpr Path AttkBg = "images/state/faction_fight/attk.png";
  static constexpr Path DefBg  = "images/state/faction_fight/def.png";

  // Item 100 is premium currency, 109 faction contribution.
  static constexpr std::nullopt_t none = std::nullopt;
  static constexpr auto PlayerPrize = rows<WarPrize>({
      // min  max  point  prize: each item with its count
      {    1,   1,     0, {{100, 500}, {95410048, 2}, {9540023, 2}, {9541518, 3}}},
      {    2,   2,     0, {{100, 400}, {95410048, 1}, {9540023, 1}, {9541518, 2}}},
      {    3,   3,     0, {{100, 300}, {95410047, 3}, {9540022, 3}, {9541518, 1}}},
      {    4,  10,     0, {{100, 200}, {95410047, 1}, {9540022, 1}, {9541517, 2}}},
      {   11,  50,     0, {{100, 100}, {95410018, 2}, {9540021, 1}, {9541517, 1}}},
      {   51,  80,     0, {{100,  70}, {95410018, 1}, {9540020, 1}, {9541516, 2}}},
      {   81, 100,     0, {{100,  50}, {95410017, 2}, {9540019, 1}, {9541516, 1}}},
      {  101, none,    0, {{100,  30}, {95410017, 1}, {9540018, 1}, {9541514, 1}}},
  });
  static constexpr auto FactionPrize = rows<WarPrize>({
      {    1,   1, 150000, {{109, 800}, {95405051, 3}}},
      {    2,   2, 112500, {{109, 700}, {95405051, 2}}},
      {    3,   3,  75000, {{109, 600}, {95405051, 1}}},
      {    4,   4,  60000, {{109, 500}}},
      {    5,   5,  52500, {{109, 400}}},
      {    6,   6,  45000, {{109, 300}}},
      {    7,   7,  37500, {{109, 200}}},
      {    8, none, 30000, {{109, 100}}},
  });
  // clang-format on

  static int getReviveTime(egame::FactionFightTeamType winFightType);
  /// The price of the next revival; `deathBuyCount` were bought already.
  static double getBuyReviveRmb(double deathCount, double deathBuyCount, double deathTime);

  static int getPassPoint(egame::FactionFightTeamType winFightType);
  /// The killer's points, by his team, his kill streak and that of the killed player.
  static double getKillPlrPoint(egame::FactionFightTeamType winFightType, double winConKill, double loseConKill);

  /// The prize for a rank; null for one below 1.
  static const WarPrize* getPrize(bool isFaction, double rank);

  /// A purchase of inspiration: its price, and the experience and faction points gained.
  struct Nerve {
    double price;
    double nerveExp;
    double factionPoint;
  };
  /// `moneyCount` is the number of earlier purchases with silver.
  static Nerve getBuyNerveMoney(double moneyCount, double buyCount);
  static Nerve getBuyNerveRmb(double rmbCount, double buyCount);

  /// The experience missing to the maximum level of inspiration; negative beyond it.
  static double getNerveNeedMaxExp(double exp);
  struct NerveState {
    int level;
    double exp;  // towards the next level
    int needExp;
  };
  static NerveState getNerveLvByExp(double exp);
};
BOOST_DESCRIBE_STRUCT(FactionFight, (),
                      (StartTime, EndTime, DeathPoint, MaxFightNum, NerveMoneyMaxCount, RankNum, AttkBg, DefBg,
                       NervePlrBuff, NerveBuff, AltarBuff, AltarDefBuff, AltarIcon, PlayerPrize, FactionPrize))

}  // namespace kx::global
