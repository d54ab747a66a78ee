#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"
#include "settings/weighted.hpp"

namespace kx::settings {

struct PriceItem {
  Id<"Item"> id;
  int count = 1;
  int rate = 0;
};
BOOST_DESCRIBE_STRUCT(PriceItem, (), (id, count, rate))

struct PriceItems {
  int allRate = 0;
  std::vector<PriceItem> rateInfo;

  template <class Json>
  static PriceItems from(const Json& json) {
    return weighted<PriceItems>(json);
  }
};
BOOST_DESCRIBE_STRUCT(PriceItems, (), (allRate, rateInfo))

struct PriceDraws {
  int allRate = 0;
  std::map<int, int> rateInfo;  // the weight of each number of draws

  template <class Json>
  static PriceDraws from(const Json& json) {
    return weighted<PriceDraws>(json);
  }
};
BOOST_DESCRIBE_STRUCT(PriceDraws, (), (allRate, rateInfo))

/// A reward package: up to four currencies, each a range, and items that are drawn from a pool. Where an amount is
/// fixed, a row leaves the upper end of its range out.
struct PriceRow {
  int id = 0;
  Text name;  // a label for those who edit the table
  std::optional<int> money;  // silver
  std::optional<int> maxMoney;
  std::optional<int> point;  // learning points
  std::optional<int> maxPoint;
  std::optional<int> yueliExp;  // experience
  std::optional<int> maxYueliExp;
  std::optional<int> rmb;  // premium currency
  std::optional<int> maxRmb;
  int itemRate = 0;  // per mille, the chance that there are items at all
  PriceDraws numRate;
  PriceItems itemInfo;
  bool isCopy = false;        // whether an entry of the pool can be drawn again
  bool pseudoRandom = false;  // whether a player's own history decides on the items

  void complete();
};
BOOST_DESCRIBE_STRUCT(PriceRow, (), (id, name, money, maxMoney, point, maxPoint, yueliExp, maxYueliExp, rmb, maxRmb,
                                     itemRate, numRate, itemInfo, isCopy, pseudoRandom))

inline constinit Table<PriceRow> Price{"Scene/Price"};

}  // namespace kx::settings
