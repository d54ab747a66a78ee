#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A place where a character travels and fights on its own. The regular ones are 101 to 605, five per tier; those of
/// holidays start at 1000. A row has the description, the cast from the weakest to the strongest, and the best
/// equipment in the reward packages.
struct SceneRow {
  static constexpr std::string_view kNeeded[] = {"name", "desc"};
  static constexpr std::string_view kComputed[] = {"lv", "sort", "type", "allRate"};
  static constexpr std::string_view kHidden[] = {"id", "cast", "dropList"};

  int id = 0;
  int lv = 10;  // the tier
  int sort = 1;
  int type = 2;                                    // 1 regular, 2 of a holiday
  std::array<int, 4> eventRate{7808, 2000, 0, 102};  // the weight of each kind of event
  int allRate = 0;
  int rate = 200;
  bool pvp = false;
  std::string map;
  Text name;
  Text desc;
  Text drop;
  std::array<Text, 6> cast;
  std::array<Id<"Item">, 4> dropList;

  void complete();
};
BOOST_DESCRIBE_STRUCT(SceneRow, (), (id, lv, sort, type, eventRate, allRate, rate, pvp, map, name, desc, drop, cast,
                                     dropList))

inline constinit Table<SceneRow> Scene{"Scene/Scene"};

/// The opponents in all scenes of a tier.
struct CastRow {
  static constexpr std::string_view kNeeded[] = {"encounters", "heroes", "purple", "red", "purses"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;                       // the tier
  std::array<Text, 7> encounters;   // in the encounters 2001 to 2007
  std::array<Text, 3> heroes;       // white, green and blue ones
  std::array<Text, 2> purple;
  std::array<Text, 2> gold;  // by default the purple ones
  Text red;
  std::array<double, 8> purses{};  // the heroes' money on a trade run, from the first blue one to the red one
};
BOOST_DESCRIBE_STRUCT(CastRow, (), (id, encounters, heroes, purple, gold, red, purses))

inline constinit Table<CastRow> Cast{"Scene/Cast"};

}  // namespace kx::settings
