/*
 * Describes battle backdrops as a table in which a row joins a numbered picture with the
 * animations placed behind and in front of the fighters. A battle names its row by number, and the
 * row supplies the picture and both groups of decorations. All of it is constant, so what must be
 * kept is the order of the rows and the order of members in the two row types.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// An animation on a battle backdrop. Its path has no extension, its position is in the client's 640 × 960 frame.
struct Decoration {
  Path name;
  int x = 0;
  int y = 0;
  // Played by rows that stop after `y`. Rows are positional, so one that sets `scale` must name
  // its animation too, as the flag of row 8 does with "11", 0.8, 180.
  Path animation = "yaoayao";
  double scale = 1;
  int rotationy = 0;  // 180 mirrors it
};
BOOST_DESCRIBE_STRUCT(Decoration, (), (name, x, y, animation, scale, rotationy))

struct Backdrop {
  // Given as a number: 1 stands for battle_001.png.
  File<"images/icon/chapter/battle_%03d.png"> map;
  // Rows 12, 19 and 20 use all three places.
  Few<Decoration, 3> bg;  // behind the fighters
  Few<Decoration, 3> fg;
};
BOOST_DESCRIBE_STRUCT(Backdrop, (), (map, bg, fg))

/// The battle backdrops. Story levels and copies refer to `list`; the constants are its rows for other battles.
struct FightMap {
  // Rows count from 1 and a row's `map` equals its position, so add new rows at the end; inserting
  // one would shift those after it.
  static constexpr int Hero = 1;
  static constexpr int HeroHelp = 1;
  static constexpr int MenpaiFight = 10;
  static constexpr int Mine = 12;
  static constexpr int Player = 19;
  static constexpr int TopFight = 20;
  static constexpr int Arena = 21;

  // clang-format off
  static constexpr auto list = rows<Backdrop>({
      { 1, {{"images/ani/denglong2", 92, 812}}, {}},
      { 2, {{"images/ani/shuteng", 70, 846}, {"images/ani/shuteng2", 566, 838}}, {}},
      { 3, {{"images/ani/shuteng", 88, 852}, {"images/ani/shuteng2", 548, 844}}, {}},
      { 4, {{"images/ani/yezi", 320, 700}}, {}},
      { 5, {}, {}},
      { 6, {}, {{"images/ani/huaban", 320, 480}}},
      { 7, {}, {}},
      { 8, {{"images/ani/flag", 536, 640, "11", 0.8, 180}}, {}},
      { 9, {{"images/ani/star", 148, 862, "bling"}, {"images/ani/star", 452, 896, "bling2"}},
           {{"images/ani/star", 330, 806, "bling3"}}},
      {10, {{"images/ani/yezi", 320, 720}}, {}},
      {11, {{"images/ani/star", 176, 880, "bling"}, {"images/ani/star_yellow", 488, 842, "bling2"}}, {}},
      {12, {{"images/ani/star", 120, 850, "bling"}, {"images/ani/star", 318, 904, "bling2"},
            {"images/ani/star", 540, 868, "bling3"}}, {}},
      {13, {}, {}},
      {14, {}, {}},
      {15, {}, {}},
      {16, {}, {{"images/ani/huaban", 320, 500}}},
      {17, {{"images/ani/flag", 536, 640, "11", 0.8, 180}},
           {{"images/ani/luwei", 60, 130, "animation"}, {"images/ani/luwei", 588, 118, "animation"}}},
      {18, {{"images/ani/flag2", 112, 660}}, {{"images/ani/denglong", 560, 820}, {"images/ani/huaban", 320, 480}}},
      {19, {{"images/ani/denglong2", 84, 816}, {"images/ani/denglong1", 556, 816}, {"images/ani/huaban", 320, 560}},
           {}},
      {20, {{"images/ani/flagright", 574, 650}, {"images/ani/flagleft", 66, 650}, {"images/ani/yezi", 320, 700}}, {}},
      {21, {}, {}},
  });
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(FightMap, (), (Hero, HeroHelp, MenpaiFight, Mine, Player, TopFight, Arena, list))

}  // namespace kx::global
