#pragma once

#include "base/i18n.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An activity that a player can enter so many times a day: six copies, floor by floor. A row names the first. An
/// armory without a name has that of its copies, and tells in its `dropText` which book it features.
struct DailyActivityRow {
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  Text name;
  Text text;  // the label of its category
  Text dropText;
  std::string bgIcon;
  Positive battleNum; // runs a day
  std::array<Id<"Copies">, 6> copiesList{};
  std::array<bool, 7> openDay{true, true, true, true, true, true, true};  // from Monday on
  std::optional<std::int64_t> openTime;  // both included; without them it is always offered
  std::optional<std::int64_t> closeTime;
  std::int64_t specialOpenTime = -1;  // -1: never
  std::int64_t specialCloseTime = -1;
  int specialNum = -1;

  void complete();
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(DailyActivityRow, (), (id, name, text, dropText, bgIcon, battleNum, copiesList, openDay, openTime,
                                             closeTime, specialOpenTime, specialCloseTime, specialNum))

inline constinit Table<DailyActivityRow> DailyActivity{"Activity/DailyActivity"};

}  // namespace kx::settings
