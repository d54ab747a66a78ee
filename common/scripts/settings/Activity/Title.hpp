/*
 * Declares the table of titles, where a row is one level of a title and is found by `titleId` and
 * `titleLv` together. A row states its condition as a counter with one or two values, and the
 * buffs that belong to it.
 */
#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A level of a title.
struct TitleRow {
  static constexpr std::string_view kNeeded[] = {"name", "conditionDesc", "needVal1", "buffId1"};
  static constexpr std::string_view kHidden[] = {"titleId", "titleLv"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int titleId = 0;
  int titleLv = 0;
  Text name;
  Text desc;
  TextFormat conditionDesc;  // for `needVal1` and `needVal2`
  egame::TitleActivateType activateType{};
  egame::TitleType conditionId{};  // the counter that is measured
  egame::TitleValueType valueType = egame::TitleValueType::Value;
  int needVal1 = 0;
  // Required for `AllPractice`, as the level of the practices. When it is set, `conditionDesc` is
  // checked for two placeholders instead of one.
  std::optional<int> needVal2;
  std::optional<Id<"Buffer">> buffId1;
  std::optional<Id<"Buffer">> buffId2;
  std::string icon;

  void complete() const;
};
BOOST_DESCRIBE_STRUCT(TitleRow, (), (titleId, titleLv, name, desc, conditionDesc, activateType, conditionId, valueType,
                                     needVal1, needVal2, buffId1, buffId2, icon))

inline constinit Table<TitleRow, &TitleRow::titleId, &TitleRow::titleLv> Title{"Activity/Title"};

}  // namespace kx::settings
