#pragma once

#include "global/names.hpp"

namespace kx::global {

/// Item ids that the rules and the hosts refer to.
struct GameSetIds {
  // Items that stand for currencies in lists of items and counts.
  static constexpr int rmbItemId = 100;         // premium currency
  static constexpr int moneyItemId = 101;       // silver
  static constexpr int pointItemId = 102;       // learning points
  static constexpr int fightPointItemId = 103;  // fight honour
  static constexpr int prestigeItemId = 104;
  static constexpr int yueliItemId = 105;  // experience
  static constexpr int energyItemId = 107;
  static constexpr int sumpointItemId = 108;      // kung-fu score
  static constexpr int factionpointItemId = 109;  // faction contribution
  static constexpr int factionexpItemId = 110;    // faction funds

  static constexpr int ItemScriptIdAddHero = 7;
  static constexpr int ItemScriptIdRename = 10;
  static constexpr int ItemScriptIdAddTitle = 11;
  static constexpr Id<"Item"> recastPropId = 9548100;  // re-creates the attributes of equipment

  // The chests of tiers 1 to 6, and the one without a tier.
  static constexpr Set<Id<"Item">, 7> GoldBox{9540012, 9540013, 9540014, 9540015, 9540016, 9540017, 9540059};
  static constexpr Set<Id<"Item">, 7> SilverBox{9540006, 9540007, 9540008, 9540009, 9540010, 9540011, 9540058};
  static constexpr Set<Id<"Item">, 7> CuprumBox{9540000, 9540001, 9540002, 9540003, 9540004, 9540005, 9540057};

  static constexpr List<Id<"Item">, 2> SummonWuxue{9520121, 9520132};  // books from summoning kung fu
};
BOOST_DESCRIBE_STRUCT(GameSetIds, (),
                      (rmbItemId, moneyItemId, pointItemId, fightPointItemId, prestigeItemId, yueliItemId, energyItemId,
                       sumpointItemId, factionpointItemId, factionexpItemId, ItemScriptIdAddHero, ItemScriptIdRename,
                       ItemScriptIdAddTitle, recastPropId, GoldBox, SilverBox, CuprumBox, SummonWuxue))

/// A part of a random name: the number of words, and the list to draw from.
struct NamePart {
  int randomTimes;
  Words randomInfo;
  Words randomInfoMale;  // if the name depends on the sex
  Words randomInfoFemale;
};
BOOST_DESCRIBE_STRUCT(NamePart, (), (randomTimes, randomInfo, randomInfoMale, randomInfoFemale))

/// The format of a generated account name: `firstNum` characters of the first list, then `secondNum` of the second.
struct RandomAccountForm {
  int firstNum = 4;
  List<const char*, 26> firstName{"A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M",
                                  "N", "O", "P", "Q", "R", "S", "T", "U", "V", "W", "X", "Y", "Z"};
  int secondNum = 4;
  List<int, 10> secondName{1, 2, 3, 4, 5, 6, 7, 8, 9, 0};
};
BOOST_DESCRIBE_STRUCT(RandomAccountForm, (), (firstNum, firstName, secondNum, secondName))

/// Seconds between two chat messages.
struct ChatDelays {
  List<int, 6> Lv{30, 10, 5, 5, 5, 5};  // without a VIP level
  int vip1 = 5;                         // from VIP level 1 on
};
BOOST_DESCRIBE_STRUCT(ChatDelays, (), (Lv, vip1))

struct SummonChances {
  List<bool, 3> pseudoRandom{false, true, true};  // by summon kind
  /// By quality: the per cent by which the chance grows with each draw until a book comes, some 14% and 1% on average.
  List<double, 6> Quality{0.0, 0.0, 0.0, 0.0, 2.82, 0.0156};
};
BOOST_DESCRIBE_STRUCT(SummonChances, (), (pseudoRandom, Quality))

struct GameSet : GameSetIds {
  // Points that regenerate, and the seconds per point.
  static constexpr int MaxEnergy = 120;
  static constexpr int EnergyResumeTime = 360;
  static constexpr int MaxActionPoint = 10;
  static constexpr int ActionPointResumeTime = 1800;
  static constexpr int MaxPracticePoint = 10;
  static constexpr int PracticePointResumeTime = 1800;

  static constexpr int MaxPracticeFreeCount = 10;
  static constexpr int MaxPracticeLv = 1000;
  static constexpr int PracticeMoney = 20000;  // for one practice
  static constexpr int PracticeRmb = 20;
  static constexpr int PracticeSpecialMoney = 10000;  // between the dates below
  static constexpr int PracticeSpecialRmb = 10;
  static constexpr Date PracticeSpecialOpenTime{2015, 10, 13, 0, 0, 1};
  static constexpr Date PracticeSpecialCloseTime{2015, 10, 23, 23, 59, 59};

  static constexpr Id<"YueliLv"> MaxYueliLv = 165;  // experience level
  static constexpr Id<"StudyTourLv"> MaxStudyTourLv = 165;
  static constexpr int MaxEquipAttrs = 6;  // extra attributes of a piece
  static constexpr int MaxWuxueGroup = 6;  // loadouts that a player keeps

  static constexpr int MaxMailNum = 100;
  static constexpr int MaxMailDelTime = 7;     // days
  static constexpr int MaxVip0ChatCount = 10;  // per day
  static constexpr int ChatDelayTime = 5;      // seconds
  static constexpr ChatDelays ChatDelay{};
  static constexpr int NameMinLength = 2;  // in characters
  static constexpr int NameMaxLength = 6;
  static constexpr auto RandomName = rows<NamePart>({
      {1, names::epithets, {}, {}},
      {1, names::surnames, {}, {}},
      {1, names::given, names::givenMale, names::givenFemale},
  });
  static constexpr RandomAccountForm RandomAccount{};

  // The time at which a game day begins.
  static constexpr int NextDayHour = 0;
  static constexpr int NextDayMin = 0;
  static constexpr int NextDaySec = 0;
  static constexpr int SaveDbTime = 60;  // seconds between two saves of a player

  static constexpr int BuyEnergyCount = 1;
  static constexpr int UpCalssExpendEnergy = 3;
  static constexpr double PayReturn = 1.2;
  static constexpr int Retroactive = 200;

  // clang-format off
  /// The maximum forge level: a row for each tier, a column for each quality.
  static constexpr List MaxForgeLv{
      List{ 5, 10,  20,  30,  40,  50},
      List{10, 20,  40,  60,  80, 100},
      List{15, 30,  60,  90, 120, 150},
      List{20, 40,  80, 120, 160, 200},
      List{25, 50, 100, 160, 200, 250},
      List{30, 60, 120, 200, 250, 300}};
  // clang-format on

  static constexpr int SummonWuxueTime = 1;
  static constexpr SummonChances SummonPseudoRandomLimit{};
  /// By summon kind (2 and 3), then by key (2 and 3), then by quality.
  using SummonCounts = List<List<int, 6>, 2, 2>;
  static constexpr SummonCounts eachKind{List{0, 4, 4, 2, 1, 1}, List{0, 0, 0, 0, 1, 1}};
  static constexpr List<SummonCounts, 2, 2> SummonLimit{eachKind, eachKind};
};
BOOST_DESCRIBE_STRUCT(GameSet, (GameSetIds),
                      (MaxEnergy, EnergyResumeTime, MaxActionPoint, ActionPointResumeTime, MaxPracticePoint,
                       PracticePointResumeTime, MaxPracticeFreeCount, MaxPracticeLv, PracticeMoney, PracticeRmb,
                       PracticeSpecialMoney, PracticeSpecialRmb, PracticeSpecialOpenTime, PracticeSpecialCloseTime,
                       MaxYueliLv, MaxStudyTourLv, MaxEquipAttrs, MaxWuxueGroup, MaxMailNum, MaxMailDelTime,
                       MaxVip0ChatCount, ChatDelayTime, ChatDelay, NameMinLength, NameMaxLength, RandomName,
                       RandomAccount, NextDayHour, NextDayMin, NextDaySec, SaveDbTime, BuyEnergyCount,
                       UpCalssExpendEnergy, PayReturn, Retroactive, MaxForgeLv, SummonWuxueTime,
                       SummonPseudoRandomLimit, SummonLimit))

}  // namespace kx::global
