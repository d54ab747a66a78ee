/*
 * Groups sound files into lists for buttons, effects, fights and summoning. Most entries are
 * numbers that a `File` format turns into paths, so a list's order decides which sound a position
 * stands for.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

struct SummonSounds {
  Path book = "resource/sounds/summon/book.wav";
  Path fish = "resource/sounds/summon/fish.wav";
  Path fish2 = "resource/sounds/summon/fish2.wav";
  List<File<"resource/sounds/summon/book%d.wav">, 10> bookList{1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
};
BOOST_DESCRIBE_STRUCT(SummonSounds, (), (book, fish, fish2, bookList))

struct SoundEffect {
  using Effects = File<"resource/sounds/effect/effect_%03d.wav">;
  static constexpr List<Effects, 2> Button{1, 2};
  static constexpr List<Effects, 9> Effect{3, 4, 5, 6, 7, 8, 9, 10, 11};
  // The order isn't numeric: the fifth entry is fight_007.wav, and the seventh is fight_005.wav.
  static constexpr List<File<"resource/sounds/fight/fight_%03d.wav">, 7> Fight{1, 2, 3, 4, 7, 6, 5};
  static constexpr SummonSounds SummonWuxue{};
};
BOOST_DESCRIBE_STRUCT(SoundEffect, (), (Button, Effect, Fight, SummonWuxue))

}  // namespace kx::global
