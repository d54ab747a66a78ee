#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A chain of acupoints. It gives its first bonus once all are open, and the second with a good enough needle in each.
struct MeridianRow {
  static constexpr std::string_view kNeeded[] = {"name", "passBuffId1", "passVal1", "passBuffId2", "passVal2"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  Text name;
  std::string desc;
  std::string backPic;
  Tier charLv;                    // the tier required to start it
  int factionLv = 0;              // the faction level required for the bonuses; 0: none
  Id<"Meridian"> needMeridianId;  // must be complete first
  egame::Quality quality{};       // the minimum quality of the needles
  Id<"Plaster"> passBuffId1;
  int passVal1 = 0;  // per mille
  Id<"Plaster"> passBuffId2;
  int passVal2 = 0;

  void complete() const {
    if (needMeridianId >= id) convert::wrongValue("needMeridianId must be an earlier meridian");
  }
  /// A meridian needs acupoints.
  void eachReference(const CheckReference& check) const { check("id", "Acupoint", id * 100 + 1); }
};
BOOST_DESCRIBE_STRUCT(MeridianRow, (), (id, name, desc, backPic, charLv, factionLv, needMeridianId, quality,
                                        passBuffId1, passVal1, passBuffId2, passVal2))

inline constinit Table<MeridianRow> Meridian{"Player/Meridian"};

}  // namespace kx::settings
