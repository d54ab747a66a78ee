#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// What is said, by whom, and where he stands.
struct DramaLine {
  Text name;          // none: it is the player
  std::string image;  // the portrait; a row gives its three digits, "016"
  int pos = 0;        // the side, 1 or 2; left out: the player stands at 1, others at 2
  TextWithPlaces content;  // in （） a thought, or what happens
  std::vector<std::string> param;  // what fills each %s of the content, see `Mark`
  int delay = -1;
  std::string music;
};
BOOST_DESCRIBE_STRUCT(DramaLine, (), (name, image, pos, content, param, delay, music))

/// A line of the dialogue around the battle of a normal story level, which has the level's id: segment 1 comes before
/// the battle, segment 2 after it. 1999 is the opening scene; 9999 shows how a line is written, and no player sees it.
///
/// Whoever speaks is a family, with his name and portrait.
struct DramaRow : DramaLine {
  static constexpr std::string_view kSigned[] = {"segment", "line", "pos"};
  int id = 0;
  int segment = 0;
  int line = 0;

  void complete();
  static void finish(const std::vector<DramaRow>& rows);
  Value toValue() const { return kx::toValue<DramaLine>(*this); }
};
BOOST_DESCRIBE_STRUCT(DramaRow, (DramaLine), (id, segment, line))

inline constinit Table<DramaRow, &DramaRow::id, &DramaRow::segment, &DramaRow::line> Drama{"Story/Drama"};

}  // namespace kx::settings
