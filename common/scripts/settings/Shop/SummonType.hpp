#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A way to draw kung fu and props, for silver or for gold.
struct SummonTypeRow {
  static constexpr std::string_view kNeeded[] = {"title", "desc"};

  int id = 0;
  int typeId = 0;  // the same
  Text title;
  Text desc;  // with "%s" for the featured kung fu
  std::optional<int> oneMoney;  // silver for one draw, and for ten
  std::optional<int> tenMoney;
  std::optional<int> oneRmb;  // gold
  std::optional<int> tenRmb;
  int freeTimes = 0;  // free draws in so many hours
  int freeType = 0;
  int specialTimes = 0;
  int isOpen = 1;
  std::int64_t startTime = 0;
  std::optional<std::int64_t> endTime;  // the last second
  std::vector<Id<"Kongfu">> kongfuId;   // featured
  std::string bgPng;

  void complete();
};
BOOST_DESCRIBE_STRUCT(SummonTypeRow, (), (id, typeId, title, desc, oneMoney, tenMoney, oneRmb, tenRmb, freeTimes,
                                          freeType, specialTimes, isOpen, startTime, endTime, kongfuId, bgPng))
inline constinit Table<SummonTypeRow> SummonType{"Shop/SummonType"};

}  // namespace kx::settings
