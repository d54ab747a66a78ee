#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// The rate, per mille, for a ratio from `Min` to below `Max`.
struct HeroRate {
  std::optional<double> Min;
  std::optional<double> Max;
  int Rate;
};
BOOST_DESCRIBE_STRUCT(HeroRate, (), (Min, Max, Rate))

/// The chat messages for sharing a hero: by holiday scene, and for all others.
struct HeroShareTexts {
  // clang-format off
  Map<Few<Phrase, 3>, 4> scenes{
      {1000, {"月圆人团圆！我在中秋之夜遇到一位侠客，邀诸位同来赏月论剑！", "中秋佳节，侠客现身，错过今宵又要再等一年！"}},
      {1001,
       {"我遇到了一位神秘的大侠，独乐乐不如众乐乐，快来一会！", "江湖路远，幸有诸位同行！这位大侠，我请大家一起挑战！",
        "这位大侠出手阔绰，胜了他必有厚礼，快来试试身手！"}},
      {1002, {"秋高气爽，正宜切磋！我请来一位侠客，欢迎各位赐教！", "金秋十月，以武会友，我的这位侠客正在恭候大驾！"}},
      {1003, {"双十一不打折，只打架！侠客已到，速来应战！"}},
  };
  // clang-format on
  Few<Phrase, 3> others = *scenes.find(1001);
};
BOOST_DESCRIBE_STRUCT(HeroShareTexts, (), (scenes, others))

/// Asking other players for help against a hero. Lists are by the hero's tier or quality.
struct HeroHelp {
  int FreeCount = 1;
  int limitVip = 1;
  int needEnergy = 1;
  int qualityTop = 4;
  int refreshTime = 600;  // seconds
  int resetRmb = 10;

  // The price of a drink with a hero, in either currency.
  List<int, 6> drinkRmb{1, 5, 15, 30, 50, 80};
  List<int, 6> drinkErrantry{1, 3, 8, 15, 25, 40};

  List<int, 6> errantry{0, 0, 0, 1, 1, 1};
  List<Id<"Price">, 6> priceId{401, 402, 403, 404, 405, 406};

  List<Phrase, 4> wordChatMsg{
      "历练途中遇到了%s，此人武功高强，哪位大侠愿助我一臂之力？",
      "%s拦住了我的去路，恳请各位英雄拔刀相助！",
      "独木难支！谁愿与我联手会一会%s？",
      "久闻%s大名，可惜我技不如人，望高手前来助阵！",
  };
  HeroShareTexts shareChatMsg{};
};
BOOST_DESCRIBE_STRUCT(HeroHelp, (),
                      (FreeCount, limitVip, needEnergy, qualityTop, refreshTime, resetRmb, drinkRmb, drinkErrantry,
                       errantry, priceId, wordChatMsg, shareChatMsg))

/// The heroes that a player meets in the idle scenes. They stay for a limited time.
struct HeroSet {
  static constexpr int MaxNum = 30;        // heroes per player
  static constexpr int PassTime = 172800;  // seconds until a hero leaves
  static constexpr int AddHeroId = 1121;   // given away by hosts
  static constexpr int Abs = 500;
  static constexpr auto Rate = rows<HeroRate>({{{}, 0.95, 800}, {0.95, 1.05, 1000}, {1.05, {}, 1200}});
  static constexpr HeroHelp Help{};
};
BOOST_DESCRIBE_STRUCT(HeroSet, (), (MaxNum, PassTime, AddHeroId, Abs, Rate, Help))

}  // namespace kx::global
