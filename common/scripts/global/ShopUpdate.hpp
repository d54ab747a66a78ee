#pragma once

#include "global/setting.hpp"

namespace kx::global {

// A shop lists `Num` items, and a player pays to have them redrawn. Each price function is named after its currency and
// takes the number of the player's refreshes so far.

struct RmbShop {
  int Num;
  static double Rmb(double count);
};
struct FightShopUpdate {
  int Num;
  static double Prestige(double count) { return count > 0 ? 20 * std::ceil(count / 2) : 20; }
};
struct SumPointShopUpdate {
  int Num;
  static double SumPoint(double /*count*/) { return 1; }
};
struct FactionShopUpdate {
  int Num;
  /// Depends on the player's faction.
  static double FactionPoint(double count);
};
struct HongwutangShopUpdate {
  int Num;
  static double HongwutangPoint(double /*count*/) { return 1; }
};
struct HongwuguanShopUpdate {
  int Num;
  static double HongwuguanPoint(double /*count*/) { return 1; }
};
struct JinwutangShopUpdate {
  int Num;
  static double JinwutangPoint(double /*count*/) { return 1; }
};
BOOST_DESCRIBE_STRUCT(RmbShop, (), (Num))
BOOST_DESCRIBE_STRUCT(FightShopUpdate, (), (Num))
BOOST_DESCRIBE_STRUCT(SumPointShopUpdate, (), (Num))
BOOST_DESCRIBE_STRUCT(FactionShopUpdate, (), (Num))
BOOST_DESCRIBE_STRUCT(HongwutangShopUpdate, (), (Num))
BOOST_DESCRIBE_STRUCT(HongwuguanShopUpdate, (), (Num))
BOOST_DESCRIBE_STRUCT(JinwutangShopUpdate, (), (Num))

struct ShopUpdate {
  static constexpr RmbShop MysteriousShop{13};
  static constexpr RmbShop MenpaiShop{12};
  static constexpr FightShopUpdate FightShop{9};
  static constexpr SumPointShopUpdate SumPointShop{50};
  static constexpr FactionShopUpdate FactionShop{9};  // `Faction::UpdateShopNum` has the sizes by faction level
  static constexpr HongwutangShopUpdate HongwutangShop{28};
  static constexpr HongwuguanShopUpdate HongwuguanShop{1};
  static constexpr JinwutangShopUpdate JinwutangShop{25};
  static constexpr RmbShop ShengbaotangShop{13};
};
BOOST_DESCRIBE_STRUCT(ShopUpdate, (),
                      (MysteriousShop, MenpaiShop, FightShop, SumPointShop, FactionShop, HongwutangShop, HongwuguanShop,
                       JinwutangShop, ShengbaotangShop))

}  // namespace kx::global
