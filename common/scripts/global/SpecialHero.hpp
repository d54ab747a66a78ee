#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct HourWindow {
  int minTime;
  int maxTime;
};
BOOST_DESCRIBE_STRUCT(HourWindow, (), (minTime, maxTime))

/// An announcement, shown when month, day and hour all match.
struct HeroMarquee {
  Phrase text{"江湖中出现了神秘的大侠，各位快去江湖历练场景寻找吧!"};
  Set<int, 1> month{10};
  Set<int, 15> day{13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27};
  List<HourWindow, 1> hour = rows<HourWindow>({{12, 16}});
};
BOOST_DESCRIBE_STRUCT(HeroMarquee, (), (text, month, day, hour))

struct SpecialHeroChance {
  int chance;  // the weight minus 1
  Id<"EventNpc.info"> heroId;
  int time;  // seconds until the hero leaves
};
BOOST_DESCRIBE_STRUCT(SpecialHeroChance, (), (chance, heroId, time))

/// A card that summons `minCount` to `maxCount` heroes, each drawn from the list.
struct HeroCard {
  int minCount;
  int maxCount;
  Few<SpecialHeroChance, 1> heroList;
};
BOOST_DESCRIBE_STRUCT(HeroCard, (), (minCount, maxCount, heroList))

/// Seasonal heroes.
struct SpecialHero {
  static constexpr int limitVip = 1;
  static constexpr int SpecialLimitVip = 5;
  static constexpr HeroMarquee marqueeInfo{};

  // clang-format off
  static constexpr auto list = rows<HeroCard>({  // by the `HeroType` of a card
      {1, 1, {{ 1, 12002, 3600}}},
      {1, 1, {{50, 12000, 1800}}},
      {1, 1, {{50, 12001, 1800}}},
      {1, 1, {{50, 12011, 1800}}},
      {1, 1, {{50, 12012, 1800}}},
      {1, 1, {{50, 12013, 1800}}},
      {1, 1, {{50, 12014, 1800}}},
      {1, 1, {{50, 12015, 1800}}},
      {1, 1, {{50, 12016, 1800}}},
      {1, 1, {{50, 12017, 1800}}},
  });
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(SpecialHero, (), (limitVip, SpecialLimitVip, marqueeInfo, list))

}  // namespace kx::global
