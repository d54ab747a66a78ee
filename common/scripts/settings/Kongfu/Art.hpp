#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The title, kind and moves of a kung fu. This is the only place for them: the rows of `Action` and of the hosts'
/// `Kongfu` are generated from it, and books, fragments and the lists of the sects take the title from here,
/// `Text(Art[kongfuId].title)`.
struct ArtRow {
  int id = 0;  // of the kung fu
  std::string title;
  std::optional<std::string> shownAs;  // the kung fu's name on its first move, if it isn't the title
  egame::KongfuAttrType attrType{};
  egame::Quality quality{};
  /// The art that this one is based on. It provides the title, the pictures and the names of moves if missing here.
  Id<"Art"> after;
  Id<"MoveSchedule"> schedule = 1;
  std::optional<int> count;         // of moves, if fewer than in the schedule; further names and skills are dropped
  int icon = 0;                     // the picture of the first move, by default 1
  std::vector<Text> moves;          // their names; the last ones can be nameless
  std::vector<Id<"Skill">> skills;  // of the first moves, one each

  static void finish(std::vector<ArtRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ArtRow, (), (id, title, shownAs, attrType, quality, after, schedule, count, icon, moves, skills))

inline constinit Table<ArtRow> Art{"Kongfu/Art"};

}  // namespace kx::settings
