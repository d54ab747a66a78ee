#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A chain of acupoints. Once all are open it gives its first bonus; with a good needle in each, its second too.
struct MeridianRow {
  static constexpr std::string_view kNeeded[] = {"name", "passBuffId1", "passVal1", "passBuffId2", "passVal2"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  Text name;
  std::string desc;
  std::string backPic;
  Tier charLv;             // that a player needs to start it
  int factionLv = 0;       // the faction's level at which the bonuses count; 0: no faction is needed
  Id<"Meridian"> needMeridianId;  // the one before it
  egame::Quality quality{};  // of a needle that is good enough
  Id<"Plaster"> passBuffId1;
  int passVal1 = 0;  // per mille
  Id<"Plaster"> passBuffId2;
  int passVal2 = 0;
};
BOOST_DESCRIBE_STRUCT(MeridianRow, (), (id, name, desc, backPic, charLv, factionLv, needMeridianId, quality,
                                        passBuffId1, passVal1, passBuffId2, passVal2))

inline constinit Table<MeridianRow> Meridian{"Player/Meridian"};

}  // namespace kx::settings
