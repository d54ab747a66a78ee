#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A battle that can be run again and again for a reward. Six ids in a row are the floors of one offer.
struct CopiesRow {
  static constexpr std::string_view kNeeded[] = {"name", "batNpc", "battleMap", "pricesId", "smpLv"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  Text name;
  std::string text;  // on the first floor of armories and trial halls: what the offer is called, not translated
  Id<"Npc"> batNpc;
  Id<"FightMap.list"> battleMap;
  int openTerm = -1;  // a kind of condition and its value; -1: none
  int openValue = -1;
  Id<"Price"> pricesId;
  int smpLv = -1;  // energy for one run
  // From its opening (included) to its closing (excluded), a run costs the special amount; -1: never.
  std::int64_t specialOpenTime = -1;
  std::int64_t specialCloseTime = -1;
  int specialSmpLv = -1;

  void complete() const;
  static void finish(std::vector<CopiesRow>& rows);
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(CopiesRow, (), (id, name, text, batNpc, battleMap, openTerm, openValue, pricesId, smpLv,
                                      specialOpenTime, specialCloseTime, specialSmpLv))

inline constinit Table<CopiesRow> Copies{"Activity/Copies"};

}  // namespace kx::settings
