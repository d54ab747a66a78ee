#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A kung fu as everybody knows it. Its title, kind and moves stand here and nowhere else: the rows of `Action` and of
/// the hosts' `Kongfu` follow from it, and whatever shows the title (books, fragments, the lists of the sects) takes it
/// from here, `Text(Art[kongfuId].title)`.
struct ArtRow {
  int id = 0;  // of the kung fu
  std::string title;
  std::optional<std::string> shownAs;  // what its first move calls the kung fu, where that isn't the title
  egame::KongfuAttrType attrType{};
  egame::Quality quality{};
  /// The art that it goes back to. It has that one's title, pictures and names of moves, as far as it has none of its
  /// own.
  Id<"Art"> after;
  Id<"MoveSchedule"> schedule = 1;
  std::optional<int> count;         // of its moves, where it has fewer than the schedule
  int icon = 1;                     // the picture of the first move
  std::vector<Text> moves;          // their names; the last can do without
  std::vector<Id<"Skill">> skills;  // what the first moves bring into battle, one each

  static void finish(std::vector<ArtRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ArtRow, (), (id, title, shownAs, attrType, quality, after, schedule, count, icon, moves, skills))

inline constinit Table<ArtRow> Art{"Kongfu/Art"};

}  // namespace kx::settings
