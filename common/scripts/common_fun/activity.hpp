#pragma once

#include "global/Vip.hpp"

namespace kx::common_fun {

struct ActItem {
  std::optional<int> num{};  // in stock
};
BOOST_DESCRIBE_STRUCT(ActItem, (), (num))

struct CopyPower {
  int typeId = 0;  // of the copy
  int powerCost = 0;
};
BOOST_DESCRIBE_STRUCT(CopyPower, (), (typeId, powerCost))

/// A time-limited activity as the host runs it. While it is open, what it names holds in place of the standing values.
struct ActInfo {
  std::optional<std::int64_t> openTime{};
  std::optional<std::int64_t> closeTime{};  // -1: it has no end
  // The price of one practice in silver and in premium currency, and what is added to a purchase of energy
  std::optional<int> money{};
  std::optional<int> gold{};
  int energy = 0;
  std::optional<std::vector<global::VipMultiple>> buyMoneyRate{};
  std::optional<std::vector<global::VipMultiple>> buyPointRate{};
  // Slots of a shop; the items with a discount, and the factor of their prices
  std::optional<int> num{};
  std::map<int, ActItem> items{};
  std::optional<double> discount{};
  int count = 0;                       // runs a day
  std::vector<CopyPower> powerList{};  // energy of one run

  /// Now.
  bool isOpen() const;
};
BOOST_DESCRIBE_STRUCT(ActInfo, (),
                      (openTime, closeTime, money, gold, energy, buyMoneyRate, buyPointRate, num, items, discount,
                       count, powerList))

/// Whether now lies between the two times, both included. A closing time of -1 is no end, unless `strict`.
bool isActivityInTime(std::optional<std::int64_t> openTime, std::optional<std::int64_t> closeTime, bool strict = false);

}  // namespace kx::common_fun
