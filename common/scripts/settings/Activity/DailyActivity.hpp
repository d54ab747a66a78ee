#pragma once

#include "base/i18n.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An activity with a limited number of runs per day: six copies, one per floor. A row lists only the first. An armory
/// without a name takes that of its copies, and its `dropText` names the book that it features.
struct DailyActivityRow {
  static constexpr std::string_view kHidden[] = {"id"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  Text name;
  Text text;  // the label of its category
  Text dropText;
  std::string bgIcon;
  Positive battleNum;  // runs per day
  std::array<Id<"Copies">, 6> copiesList{};
  std::array<bool, 7> openDay{true, true, true, true, true, true, true};  // from Monday on
  std::optional<std::int64_t> openTime;                                   // inclusive; without them, always open
  std::optional<std::int64_t> closeTime;
  // From the opening time until before the closing time, there are `specialNum` runs per day; -1: no special number.
  std::int64_t specialOpenTime = -1;
  std::int64_t specialCloseTime = -1;
  int specialNum = -1;

  void complete();
};
BOOST_DESCRIBE_STRUCT(DailyActivityRow, (), (id, name, text, dropText, bgIcon, battleNum, copiesList, openDay, openTime,
                                             closeTime, specialOpenTime, specialCloseTime, specialNum))

inline constinit Table<DailyActivityRow> DailyActivity{"Activity/DailyActivity"};

}  // namespace kx::settings
