#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A repeatable battle with a reward. Six consecutive ids are the floors of one activity.
struct CopiesRow {
  static constexpr std::string_view kNeeded[] = {"name", "batNpc", "battleMap", "pricesId", "smpLv"};
  static constexpr std::string_view kHidden[] = {"id"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  Text name;
  std::string text;  // on the first floor of armories and trial halls: the name of the activity, untranslated
  Id<"Npc"> batNpc;
  Id<"FightMap.list"> battleMap;
  int openTerm = -1;  // a condition's type and value; -1: none
  int openValue = -1;
  Id<"Price"> pricesId;
  int smpLv = -1;  // energy for one run
  // A run costs `specialSmpLv` from the opening time until before the closing time; -1: never.
  std::int64_t specialOpenTime = -1;
  std::int64_t specialCloseTime = -1;
  int specialSmpLv = -1;

  void complete() const;
  static void finish(std::vector<CopiesRow>& rows);
};
BOOST_DESCRIBE_STRUCT(CopiesRow, (), (id, name, text, batNpc, battleMap, openTerm, openValue, pricesId, smpLv,
                                      specialOpenTime, specialCloseTime, specialSmpLv))

inline constinit Table<CopiesRow> Copies{"Activity/Copies"};

}  // namespace kx::settings
