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

/// A row can group items with the same count and weight: {"id":[61000,61010],"rate":100}. In a family,
/// {"own":3,"rate":120} adds three entries for the items that each row lists in its `own`.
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

/// A reward package: up to four currencies, each with a minimum and an optional maximum, and items drawn from a pool.
///
/// The packages of idle scenes are generated from `IdlePay`, and the first clears of elite levels from those of normal
/// levels. Rows for them contain only what differs.
struct PriceRow {
  static constexpr std::string_view kHidden[] = {"id", "own"};

  int id = 0;
  Text name;                 // a label for designers; by default the name of the item that contains the package
  std::optional<int> money;  // silver
  std::optional<int> maxMoney;
  std::optional<int> point;  // learning points
  std::optional<int> maxPoint;
  std::optional<int> yueliExp;  // experience
  std::optional<int> maxYueliExp;
  std::optional<int> rmb;  // premium currency
  std::optional<int> maxRmb;
  int itemRate = -1;  // per mille, the chance of getting items at all; a row without a pool can leave it out
  PriceDraws numRate;
  PriceItems itemInfo;
  std::vector<Id<"Item">> own;  // the items for the pool's entries without an id
  bool isCopy = false;          // whether items are drawn with replacement
  bool pseudoRandom = false;    // whether the rarer of two items is drawn with pseudo-random distribution

  void complete();
  static void finish(std::vector<PriceRow>& rows);
};
BOOST_DESCRIBE_STRUCT(PriceRow, (), (id, name, money, maxMoney, point, maxPoint, yueliExp, maxYueliExp, rmb, maxRmb,
                                     itemRate, numRate, itemInfo, own, isCopy, pseudoRandom))

inline constinit Table<PriceRow> Price{"Scene/Price"};

}  // namespace kx::settings
