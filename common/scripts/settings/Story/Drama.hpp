#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A line of the dialogue of a normal story level, with the level's id: segment 1 comes before the battle, segment 2
/// after it. 1999 is the opening scene; 9999 is an example that no player sees.
///
/// Each speaker is a family, with his name and portrait.
struct DramaRow {
  static constexpr std::string_view kSigned[] = {"segment", "line", "pos"};
  static constexpr std::string_view kHidden[] = {"id", "segment", "line"};

  int id = 0;
  int segment = 0;
  int line = 0;
  Text name;                       // the speaker; empty: the player
  std::string image;               // the portrait's path; in a row, its three digits: "016"
  int pos = 0;                     // the side, 1 or 2; by default 1 for the player, 2 for others
  TextFormat content;              // （） contains thoughts or actions
  std::vector<std::string> param;  // a token for each %s of the content, see `Mark`
  int delay = -1;
  std::string music;

  void complete();
  static void finish(const std::vector<DramaRow>& rows);
};
BOOST_DESCRIBE_STRUCT(DramaRow, (), (id, segment, line, name, image, pos, content, param, delay, music))

inline constinit Table<DramaRow, &DramaRow::id, &DramaRow::segment, &DramaRow::line> Drama{"Story/Drama"};

}  // namespace kx::settings
