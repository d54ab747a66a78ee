#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Features unlock above these experience levels.
struct YueliLvLimit {
  static constexpr int Arena = 35;
  static constexpr int FactionFight = 65;
  static constexpr int HeroFight = 20;
};
BOOST_DESCRIBE_STRUCT(YueliLvLimit, (), (Arena, FactionFight, HeroFight))

}  // namespace kx::global
