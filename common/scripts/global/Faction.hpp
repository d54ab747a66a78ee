#pragma once

#include "consts/egame.hpp"
#include "global/setting.hpp"

namespace kx::global {

struct FactionPay {
  int money;
  int rmb;
};
BOOST_DESCRIBE_STRUCT(FactionPay, (), (money, rmb))

/// In seconds. `changeTime` is by faction level.
struct FactionChangeInfo {
  int dayTime;
  int leaveTime;
  List<int, 6> changeTime;
};
BOOST_DESCRIBE_STRUCT(FactionChangeInfo, (), (dayTime, leaveTime, changeTime))

/// The player factions, whose levels are 1 to 6.
struct Faction {
  static constexpr int NameMinLength = 2;  // in characters
  static constexpr int NameMaxLength = 6;
  static constexpr int DescMinLength = 5;
  static constexpr int DescMaxLength = 40;
  static constexpr int LimitLv = 65;  // players above this experience level may join
  static constexpr int MaxLv = 6;
  static constexpr int MaxApplyCount = 10;
  static constexpr int MaxEventCount = 15;
  static constexpr FactionPay CreateNeed{.money = 1000000, .rmb = 2000};
  static constexpr FactionChangeInfo ChangeInfo{
      .dayTime = 86400, .leaveTime = 432000, .changeTime = {43200, 43200, 43200, 43200, 43200, 43200}};

  static constexpr int UpdateShopReTime = 14400;  // seconds
  static constexpr Set UpdateShopTime{12, 18};    // the hours at which the faction shop refreshes automatically
  static constexpr Phrase ShopDesc{
      "帮派管理者刷新商店后，所有成员的帮派商店都会一同更新，刷新前请先告知各位成员。"
      "帮派商店每天12:00和18:00自动刷新，每次消耗少量帮派资金；资金不足时不会刷新。"};

  // clang-format off
  // By faction level                          1         2         3          4          5          6
  static constexpr List MaxNum          {     35,       40,       45,        50,        55,        60};  // members
  static constexpr List UpgradeNeed     {1900000,  7400000, 22800000,  57000000, 133000000, 999999999};
  static constexpr List UpgradeLimitNeed{2000000,  7700000, 24000000,  60000000, 140000000, 999999999};
  static constexpr List MaxPoint        {2500000, 12000000, 45000000, 135000000, 350000000, 999999999};
  static constexpr List RunBusiness     {      3,        3,        3,         3,         3,         3};
  static constexpr List RunBusinessPoint{     50,       70,       90,       110,       135,       175};  // per run
  static constexpr List Meridian        {      2,        3,        4,         5,         6,         6};
  static constexpr List UpdateShopNum   {      6,        6,        9,         9,        12,        12};  // shop slots

  // Permissions: a row for each position, the highest first, and a column for each permission.
  static constexpr bool yes = true, no = false;
  static constexpr List Power{
      List{yes, yes, yes, yes, yes, yes, yes, yes, yes},
      List{yes, no,  yes, yes, yes, yes, no,  no,  yes},
      List{yes, no,  yes, no,  no,  yes, no,  no,  no },
      List{no,  no,  no,  no,  no,  no,  no,  no,  no }};

  // The most that a player may donate per day, by VIP level from 0.
  static constexpr auto DonateMost = rows<FactionPay, 0>({
      //  money    rmb
      {   50000,     0},
      {  100000,   100}, { 100000,  100},
      {  200000,   500}, { 200000,  500},
      {  400000,  1000}, { 400000, 1000}, {400000, 1000}, {400000, 1000}, {400000, 1000},
      {  600000,  2000},
      {  800000,  3000},
      { 1100000,  4000},
      { 1400000,  6000},
      { 1800000, 10000},
      { 2500000, 20000},
  });

  // The cost of an automatic shop refresh and of a manager's, by faction level.
  static constexpr List AutoUpdateNeed   {1000, 1800, 2700,  3700,  5000,  6300};
  static constexpr List ManagerUpdateNeed{3000, 5400, 8100, 11100, 15000, 18900};
  // clang-format on

  /// The yield of a donation: experience for the faction, faction points for the donor.
  struct Yield {
    double exp;
    double point;
  };
  static Yield getPoint(double money, double rmb);  // check with `canDonate` first

  struct DonateLimit {
    double money;  // what may still be donated today
    double rmb;
    FactionPay most;
  };
  /// `money` and `rmb` are what the player donated on the day of `time`.
  static DonateLimit getMaxPoint(double vipLv, double money, double rmb, std::int64_t time);
  /// Whether a donation is valid and within the limit. The amounts come from players and may be any numbers.
  static bool canDonate(double money, double rmb, const DonateLimit& limit);

  /// The cost of refreshing the faction shop; nothing for an unknown faction level. The cost for a member who refreshes
  /// for himself depends only on `count`, the number of his refreshes.
  static std::optional<double> getUpdateShopNeed(double factionLv, egame::FactionUpdateShopType updateType,
                                                 double count);
};
BOOST_DESCRIBE_STRUCT(Faction, (),
                      (NameMinLength, NameMaxLength, DescMinLength, DescMaxLength, LimitLv, MaxLv, MaxApplyCount,
                       MaxEventCount, CreateNeed, ChangeInfo, UpdateShopReTime, UpdateShopTime, ShopDesc, MaxNum,
                       UpgradeNeed, UpgradeLimitNeed, MaxPoint, RunBusiness, RunBusinessPoint, Meridian, UpdateShopNum,
                       Power))

}  // namespace kx::global
