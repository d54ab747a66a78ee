#pragma once

#include "base/i18n.hpp"
#include "settings/formula.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The kung fu that a sect teaches: sixteen per sect.
struct MenPaiKongfuRow {
  static constexpr std::string_view kNeeded[] = {"kongfuId"};
  static constexpr std::string_view kDistinct[] = {"class", "kongfuId"};  // a kung fu can be learned only once
  static constexpr std::string_view kHidden[] = {"class", "position"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int class_ = 0;  // the sect number
  int position = 0;
  Id<"Kongfu"> kongfuId;
  Tier studyLv;                             // the tier from which it can be learned
  Text kongfuName;                          // by default its title
  std::optional<Id<"Kongfu">> befKongufId;  // the kung fu that must have reached `befKongufLv` first, if any
  std::optional<FromOneTo<kHighestLv>> befKongufLv;

  void complete();
  static void finish(const std::vector<MenPaiKongfuRow>& rows);
};
BOOST_DESCRIBE_STRUCT(MenPaiKongfuRow, (), (class_, position, kongfuId, studyLv, kongfuName, befKongufId, befKongufLv))

inline constinit Table<MenPaiKongfuRow, &MenPaiKongfuRow::class_, &MenPaiKongfuRow::position> MenPaiKongfu{
    "Player/MenPaiKongfu"};

}  // namespace kx::settings
