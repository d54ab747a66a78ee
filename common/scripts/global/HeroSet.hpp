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
      {1000, {"屋顶上坐着一位侠客，说月亮要有人一起看。梯子我扶着！", "侠客说吃完这块月饼就走，下一块要等明年！"}},
      {1001,
       {"遇见一位大侠，问什么都不说。人多好问，快来！", "这位大侠嫌一个一个来太慢，叫大家一起上！",
        "这位大侠输了肯给东西，赢了肯扶人。都来试试！"}},
      {1002, {"侠客来了，没说从哪儿来。酒只够三碗，快！", "侠客在我这儿坐了半天，一直问还有谁。你来不来？"}},
      {1003, {"桌上多摆了一双筷子，侠客坐下了，说打完再吃！"}},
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
      "路上遇见%s，我打不过。来个人，管饭！",
      "%s站在路当中，说在等人。诸位，等的是不是你？",
      "%s说我一个人不够打，叫我再喊几位。",
      "%s让我先出手，我先出来喊人了！",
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
