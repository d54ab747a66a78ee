#pragma once

#include "base/i18n.hpp"
#include "settings/read.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct PriceItem {
  Id<"Item"> id;
  int count = 1;
  int rate = 0;
};
BOOST_DESCRIBE_STRUCT(PriceItem, (), (id, count, rate))

/// A row writes items of the same count and weight together, {"id":[61000,61010],"rate":100}. The pool of a family can
/// leave places to items of the row's own: {"own":3,"rate":120}.
struct PriceItems {
  int allRate = 0;
  std::vector<PriceItem> rateInfo;

  static PriceItems from(const Json& json);
};
BOOST_DESCRIBE_STRUCT(PriceItems, (), (allRate, rateInfo))

struct PriceDraws {
  int allRate = 0;
  std::map<int, int> rateInfo;  // the weight of each number of draws

  static PriceDraws from(const Json& json);
};
BOOST_DESCRIBE_STRUCT(PriceDraws, (), (allRate, rateInfo))

/// A reward package: up to four currencies, each a range, and items that are drawn from a pool. Where an amount is
/// fixed, a row leaves the upper end of its range out.
///
/// The packages of idle scenes follow from `IdlePay`, and the first clears of elite levels from those of normal ones;
/// their rows give only what is their own.
struct PriceRow {
  int id = 0;
  Text name;  // a label for those who edit the table; what an item opens into has the item's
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
  std::vector<Id<"Item">> own;      // the items for the places that the pool leaves to them
  bool isCopy = false;        // whether an entry of the pool can be drawn again
  bool pseudoRandom = false;  // whether a player's own history decides when the rarer of two items comes

  void complete();
  static void finish(std::vector<PriceRow>& rows);
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(PriceRow, (), (id, name, money, maxMoney, point, maxPoint, yueliExp, maxYueliExp, rmb, maxRmb,
                                     itemRate, numRate, itemInfo, own, isCopy, pseudoRandom))

inline constinit Table<PriceRow> Price{"Scene/Price"};

}  // namespace kx::settings
