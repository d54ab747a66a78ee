/*
 * Holds the settings of the secret shops as constants, and maps each shop type to a count of 1 or
 * 2 through a switch.
 */
#pragma once

#include "consts/egame.hpp"
#include "global/setting.hpp"

namespace kx::global {

struct SecretShop {
  static constexpr int DecompositionQuality = 5;
  static constexpr int DecompositionStateLv = 10;
  static constexpr int RefreshDay = 7;
  static constexpr WeekTime StartTime{.wday = 4, .hour = 0, .min = 0};

  static int getSecretShopCount(egame::MysteryShopType Type) {
    using enum egame::MysteryShopType;
    switch (Type) {
      case Hongwutang: return 1;
      case Hongwuguan: return 2;
      case Jinwutang: return 1;
      case Shengbaotang: return 2;
    }
    // Reached by a value without a case; leaving out `default` lets compilers warn about unhandled
    // enumerators.
    return 0;
  }
};
BOOST_DESCRIBE_STRUCT(SecretShop, (), (DecompositionQuality, DecompositionStateLv, RefreshDay, StartTime))

}  // namespace kx::global
