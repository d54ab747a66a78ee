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

/// A time-limited activity run by the host. While it is open, the values that it sets override the regular ones.
struct ActInfo {
  std::optional<std::int64_t> openTime{};
  std::optional<std::int64_t> closeTime{};  // -1: no end
  // The price of one practice in silver and in premium currency, and the bonus to a purchase of energy
  std::optional<int> money{};
  std::optional<int> gold{};
  int energy = 0;
  std::optional<std::vector<global::VipMultiple>> buyMoneyRate{};
  std::optional<std::vector<global::VipMultiple>> buyPointRate{};
  // The slots of a shop; the discounted items, and the factor for their prices
  std::optional<int> num{};
  std::map<int, ActItem> items{};
  std::optional<double> discount{};
  int count = 0;                       // runs per day
  std::vector<CopyPower> powerList{};  // energy cost per run

  bool isOpen() const;
};
BOOST_DESCRIBE_STRUCT(ActInfo, (),
                      (openTime, closeTime, money, gold, energy, buyMoneyRate, buyPointRate, num, items, discount,
                       count, powerList))

/// Whether now is between the two times, inclusive. A closing time of -1 means no end, unless `strict`.
bool isActivityInTime(std::optional<std::int64_t> openTime, std::optional<std::int64_t> closeTime, bool strict = false);

}  // namespace kx::common_fun
