#pragma once

#include "base/i18n.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The kung fu that a sect teaches, sixteen each.
struct MenPaiKongfuRow {
  static constexpr std::string_view kNeeded[] = {"kongfuId"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int class_ = 0;  // the sect number
  int position = 0;
  Id<"Kongfu"> kongfuId;
  Tier studyLv;  // from which it can be learned
  Text kongfuName;  // its title, unless the row has a name of its own
  std::optional<Id<"Kongfu">> befKongufId;  // what has to stand at a level before; nothing for the first of a line
  std::optional<int> befKongufLv;

  void complete();
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(MenPaiKongfuRow, (), (class_, position, kongfuId, studyLv, kongfuName, befKongufId, befKongufLv))

inline constinit Table<MenPaiKongfuRow, &MenPaiKongfuRow::class_, &MenPaiKongfuRow::position> MenPaiKongfu{
    "Player/MenPaiKongfu"};

}  // namespace kx::settings
