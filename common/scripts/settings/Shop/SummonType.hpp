#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A way to draw kung fu and props, for silver or for gold.
struct SummonTypeRow {
  static constexpr std::string_view kNeeded[] = {"title", "desc"};
  static constexpr std::string_view kComputed[] = {"typeId"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  int typeId = 0;  // the same
  Text title;
  Text desc;  // with "%s" for the featured kung fu
  std::optional<Positive> oneMoney;  // silver for one draw, and for ten
  std::optional<Positive> tenMoney;
  std::optional<Positive> oneRmb;  // gold
  std::optional<Positive> tenRmb;
  int freeTimes = 0;  // free draws within a period, `freeType`, in hours
  int freeType = 0;
  Positive specialTimes;  // every how many draws one is of better quality
  int isOpen = 1;
  std::int64_t startTime = 0;
  std::optional<std::int64_t> endTime;  // inclusive
  std::vector<Id<"Kongfu">> kongfuId;   // featured
  std::string bgPng;

  void complete();
  static void finish(const std::vector<SummonTypeRow>& rows);
};
BOOST_DESCRIBE_STRUCT(SummonTypeRow, (), (id, typeId, title, desc, oneMoney, tenMoney, oneRmb, tenRmb, freeTimes,
                                          freeType, specialTimes, isOpen, startTime, endTime, kongfuId, bgPng))
inline constinit Table<SummonTypeRow> SummonType{"Shop/SummonType"};

/// The package with the books of a quality, which pays one at a time.
constexpr int bookPackage(egame::Quality quality) { return 1'000'089 + code(quality); }

}  // namespace kx::settings
