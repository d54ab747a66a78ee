#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// A product sold for real money. Its position in the list is its id.
struct VipProduct {
  int itemId;
  int real;  // price in real money
  int rmb;
  int give;     // 0: each purchase gives `giveRmb`; 1: the first gives `giveRmb`, later ones `giveRmb2`
  int giveRmb;  // for the two cards, the daily bonus; `give` of the month card is its number of days
  int giveRmb2;
  bool rec;                // recommended
  int sort;                // position in the client's list
  Phrase tip1;             // headline
  Phrase tip2;             // the bonus
  Phrase tip3;             // the bonus after the first purchase; for the month card, a format for the remaining days
  Phrase itemName = tip1;  // for the payment channel
  Phrase itemDesc = itemName;
};
BOOST_DESCRIBE_STRUCT(VipProduct, (),
                      (itemId, real, rmb, give, giveRmb, giveRmb2, rec, sort, tip1, tip2, tip3, itemName, itemDesc))

// What a VIP level allows, in total or per day. `rmb` is the price of purchase number `count`.
struct VipLimit {
  int count;
};
struct VipPurchase {
  int count;
  int rmb;
};
struct VipEnergyPurchase {
  int count;
  int rmb;
  int energy = 120;
};
struct VipDuelPurchase {
  int count;
  int rmb = 50;
};
struct VipRunPurchase {
  int count;
  int rmb;  // not the actual price, which is `Vip::BuyRunBusinessRmb`
  int runbusiness = 1;
};
struct VipMoneyWager {
  int max;
  int min = 10000;
};
struct VipRmbWager {
  int max;
  int min = 100;
};
BOOST_DESCRIBE_STRUCT(VipLimit, (), (count))
BOOST_DESCRIBE_STRUCT(VipPurchase, (), (count, rmb))
BOOST_DESCRIBE_STRUCT(VipEnergyPurchase, (), (count, rmb, energy))
BOOST_DESCRIBE_STRUCT(VipDuelPurchase, (), (count, rmb))
BOOST_DESCRIBE_STRUCT(VipRunPurchase, (), (count, rmb, runbusiness))
BOOST_DESCRIBE_STRUCT(VipMoneyWager, (), (min, max))
BOOST_DESCRIBE_STRUCT(VipRmbWager, (), (min, max))

struct VipLevel {
  VipEnergyPurchase BuyEnergy;
  VipLimit BuyMoney;
  VipLimit BuyPoint;
  VipPurchase EventOnce;  // including the free run
  VipLimit MaxNormalFriend;
  VipLimit Sweep;               // free sweeps
  VipDuelPurchase MenpaiFight;  // bought challenges
  VipLimit DiffGrow;            // resets of elite levels
  VipRunPurchase BuyRunBusiness;
  std::optional<int> SkipFight;  // the round after which a battle can be skipped
  std::optional<VipMoneyWager> TopFightMoney;
  std::optional<VipRmbWager> TopFightRmb;
};

/// Applies to draws, from 1 to 1000, up to `rate`.
struct VipMultiple {
  int multiple;
  int rate;
};
BOOST_DESCRIBE_STRUCT(VipMultiple, (), (multiple, rate))

/// The description of each level from 1, generated from the settings by common_fun/vip_rights.cpp.
struct VipRights {
  std::string operator[](int level) const;
  Value toValue() const;
};

/// The VIP levels 0 to 15, which depend on a player's total payments, and purchases with premium currency.
struct Vip {
  static constexpr bool enable = true;
  static constexpr int maxLvl = 15;

  // clang-format off
  static constexpr auto levels = rows<VipLevel, 0>({
      // energy  money  point  events    friend sweep  duel  reset runs     skip bets in silver, premium
      {{ 1,  50}, {  3}, {  3}, { 2,  10}, { 50}, { 10}, { 0}, { 0}, {0,   0}, {}, {}, {}},
      {{ 2,  50}, {  5}, {  5}, { 3,  20}, { 60}, { 30}, { 0}, { 0}, {0,   0}, {}, {{ 100000}}, {{  500}}},
      {{ 3, 100}, { 20}, { 10}, { 4,  20}, { 70}, { 50}, { 0}, { 1}, {0,   0}, {}, {{ 200000}}, {{  800}}},
      {{ 4, 100}, { 30}, { 15}, { 5,  40}, { 80}, { 70}, { 1}, { 2}, {0,   0}, {}, {{ 400000}}, {{ 1000}}},
      {{ 5, 100}, { 40}, { 20}, { 6,  40}, { 90}, { 90}, { 2}, { 3}, {0,   0}, {}, {{ 800000}}, {{ 2000}}},
      {{ 6, 100}, { 50}, { 25}, { 7,  80}, {100}, {110}, { 3}, { 4}, {0,   0}, 10, {{1000000}}, {{ 3000}}},
      {{ 7, 200}, { 60}, { 30}, { 8,  80}, {110}, {130}, { 4}, { 5}, {1, 100}, 10, {{1000000}}, {{ 4000}}},
      {{ 8, 200}, { 70}, { 35}, { 9, 160}, {120}, {150}, { 5}, { 6}, {1, 200}, 10, {{1000000}}, {{ 5000}}},
      {{ 9, 200}, { 80}, { 40}, {10, 160}, {130}, {170}, { 6}, { 7}, {1, 200}, 10, {{1500000}}, {{ 8000}}},
      {{10, 200}, { 90}, { 45}, {11, 160}, {140}, {190}, { 7}, { 8}, {3, 200}, 10, {{1500000}}, {{ 8000}}},
      {{11, 200}, {100}, { 50}, {12, 160}, {150}, {210}, { 8}, { 9}, {3, 200},  6, {{1500000}}, {{ 9000}}},
      {{12, 400}, {120}, { 60}, {13, 320}, {160}, {230}, { 9}, {12}, {3, 400},  6, {{2000000}}, {{10000}}},
      {{13, 400}, {150}, { 70}, {14, 320}, {170}, {250}, {10}, {15}, {5, 400},  6, {{2500000}}, {{12000}}},
      {{14, 400}, {200}, { 80}, {15, 320}, {180}, {270}, {11}, {18}, {5, 400},  6, {{3000000}}, {{15000}}},
      {{15, 400}, {250}, { 90}, {16, 320}, {190}, {290}, {12}, {21}, {5, 400},  6, {{4000000}}, {{18000}}},
      {{16, 400}, {300}, {100}, {17, 320}, {200}, {310}, {13}, {25}, {5, 400},  2, {{5000000}}, {{20000}}},
  });
  /// The total payments required for each level from 1.
  static constexpr List Rmb{10, 100, 300, 500, 1000, 2000, 3000, 5000, 7000, 10000, 15000, 20000, 40000, 80000, 150000};

  static constexpr auto Item = rows<VipProduct>({
      {1,   25,   200, 30,  150,    0, true,  1, "4700元宝(月卡)", "连续30天，每天领150元宝", "月卡生效中，剩余%d天", "月卡"},
      {2, 1998, 20000,  0, 5000,    0, true,  3, "20000元宝", "另送5000元宝", ""},
      {3,  648,  6480,  1, 6480, 1000, true,  4, "6480元宝", "另送6480元宝(限送1次)", "另送1000元宝"},
      {4,  328,  3280,  0,  600,    0, true,  5, "3280元宝", "另送600元宝", ""},
      {5,  198,  1980,  1, 1980,  240, true,  6, "1980元宝", "另送1980元宝(限送1次)", "另送240元宝"},
      {6,   98,   980,  0,   80,    0, false, 7, "980元宝", "另送80元宝", ""},
      {7,   30,   300,  1,  300,   20, true,  8, "300元宝", "另送300元宝(限送1次)", "另送20元宝"},
      {8,    6,    60,  0,    0,    0, false, 9, "60元宝", "", ""},
      {9,   68,   680,  1,  150,    0, true,  2, "永久卡", "游戏运营期间，每天领150元宝", ""},
  });
  // clang-format on
  static constexpr int MonthItemId = 1;
  static constexpr int ForeverItemId = 9;

  /// The gift for the first payment.
  static constexpr Few<PrizeEntry, 4> FirstRmb{{102, 50000}, {9520140, 1}, {9540059, 1}, {9540044, 2}};

  // By VIP level from 0.
  static constexpr auto BuyEnergy = column(levels, &VipLevel::BuyEnergy);
  static constexpr auto BuyMoney = column(levels, &VipLevel::BuyMoney);
  static constexpr auto BuyPoint = column(levels, &VipLevel::BuyPoint);
  static constexpr auto EventOnce = column(levels, &VipLevel::EventOnce);
  static constexpr auto MaxNormalFriend = column(levels, &VipLevel::MaxNormalFriend);
  static constexpr auto Sweep = column(levels, &VipLevel::Sweep);
  static constexpr auto MenpaiFight = column(levels, &VipLevel::MenpaiFight);
  static constexpr auto DiffGrow = column(levels, &VipLevel::DiffGrow);
  static constexpr auto BuyRunBusiness = column(levels, &VipLevel::BuyRunBusiness);
  static constexpr auto SkipFight = column(levels, &VipLevel::SkipFight);
  static constexpr auto TopFightMoney = column(levels, &VipLevel::TopFightMoney);
  static constexpr auto TopFightRmb = column(levels, &VipLevel::TopFightRmb);
  static constexpr VipRights Right{};

  static constexpr int BuyMoneyMultiCount = 10;  // purchases in one go
  static constexpr int BuyPointMultiCount = 10;
  static constexpr auto BuyMoneyRate = rows<VipMultiple>({{2, 70}, {3, 110}, {5, 130}, {8, 140}, {10, 145}});
  static constexpr auto BuyPointRate = rows<VipMultiple>({{2, 80}, {3, 120}, {4, 140}, {5, 150}});

  /// The level of a player who has bought this much premium currency in total.
  static int vipLvl(double vipPayRmb);
  static const VipLevel& levelOf(double vipPayRmb);

  static int EventOnceCount(double vipPayRmb) { return levelOf(vipPayRmb).EventOnce.count; }
  static int MaxNormalFriendCount(double vipPayRmb) { return levelOf(vipPayRmb).MaxNormalFriend.count; }
  static int SweepCount(double vipPayRmb) { return levelOf(vipPayRmb).Sweep.count; }
  static int MenpaiFightCount(double vipPayRmb) { return levelOf(vipPayRmb).MenpaiFight.count; }
  static int MenpaiFightRmb(double vipPayRmb) { return levelOf(vipPayRmb).MenpaiFight.rmb; }
  static int DiffGrowCount(double vipPayRmb) { return levelOf(vipPayRmb).DiffGrow.count; }

  /// The product with this price in real money; 0 if there is none.
  static int GetItemIdByReal(double amount);

  // The price and the yield of the n-th purchase of a day.
  static int BuyEnergyRmb(double count);
  static int BuyEnergyValue(double count);
  static int EventOnceRmb(double count);
  static int BuyRunBusinessRmb(double count);
  static int BuyRunBusinessValue(double /*count*/) { return 1; }
  static int DiffGrowRmb(double count);
  static double BuydengfengtowerRmb(double count);

  // The price of a purchase after `count` others on the same day.
  static int BuyMoneyRmb(double count);
  static int BuyPointRmb(double count);

  /// The price of making up for `count` missed sign-ins; nothing for an invalid count. The count comes from players.
  static std::optional<int> CmpRetroactiveRmb(double count);

  /// The number of tower runs that a VIP level may buy, if any.
  static std::optional<int> BuydengfengtowerCount(double vip);
};
BOOST_DESCRIBE_STRUCT(Vip, (),
                      (enable, maxLvl, Rmb, Item, MonthItemId, ForeverItemId, FirstRmb, BuyEnergy, BuyMoney, BuyPoint,
                       EventOnce, MaxNormalFriend, Sweep, MenpaiFight, DiffGrow, BuyRunBusiness, SkipFight,
                       TopFightMoney, TopFightRmb, Right, BuyMoneyMultiCount, BuyPointMultiCount, BuyMoneyRate,
                       BuyPointRate))

}  // namespace kx::global
