/*
 * Checks the story's dialogue and fills in its defaults, first row by row and then across the
 * table. `complete` handles one row by itself; `finish` then walks through all rows and relies on
 * their being sorted by id, segment and line. Mistakes are thrown, so the first one ends the check
 * of the row or of the table.
 */
#include "settings/Story/Drama.hpp"

#include "settings/placeholders.hpp"

#include <fmt/core.h>

namespace kx::settings {

static constexpr int kExample = 9999;

static bool isDigit(char letter) { return '0' <= letter && letter <= '9'; }

/// Whether `Mark` defines the token: "1", or group 2 or 3 with an index from 1 to 5, such as "2;4".
static bool isToken(std::string_view token) {
  if (token == "1") return true;
  return token.size() == 3 && (token.starts_with("2;") || token.starts_with("3;")) && '1' <= token[2] &&
         token[2] <= '5';
}

static std::string portraitPath(const std::string& digits) {
  if (digits.size() != 3 || !std::ranges::all_of(digits, isDigit))
    convert::wrongValue("image must be three digits, not " + digits);
  return "images/icon/npc/npc_" + digits + ".png";
}

// May run only once per row: it replaces the digits in `image` with a path, which would fail the
// check for three digits the second time. With the image "016", the path ends in npc_016.png.
void DramaRow::complete() {
  const bool isPlayer = name.empty();
  if (content.empty()) convert::wrongValue("content is missing");
  if (countPlaceholders(content.shown) != param.size())
    convert::wrongValue("param needs an entry for each placeholder of \"" + content.shown + "\"");
  for (const std::string& token : param)
    if (!isToken(token)) convert::wrongValue("unknown token " + token);

  if (isPlayer && !image.empty()) convert::wrongValue("name is missing: only others than the player have an image");
  if (!image.empty()) image = portraitPath(image);
  if (pos == 0) pos = isPlayer ? 1 : 2;
  if (pos != 1 && pos != 2 && id != kExample) convert::wrongValue(fmt::format("pos must be 1 or 2, not {}", pos));
}

/// Whether the row is the next line of the segment, or the first one of the next segment or drama.
static bool follows(const DramaRow& row, const DramaRow* last) {
  if (last == nullptr || row.id != last->id) return row.segment == 1 && row.line == 1;
  if (row.segment == last->segment) return row.line == last->line + 1;
  return row.segment == 2 && row.line == 1;
}

void DramaRow::finish(const std::vector<DramaRow>& rows) {
  const DramaRow* last = nullptr;
  // 0 until the player speaks in the segment, so that he may change sides between segments.
  int playersSide = 0;
  for (const DramaRow& row : rows) {
    if (row.id == kExample) continue;
    const auto stop = [&](const char* problem) { throw RowError(Drama, row, problem); };
    if (!follows(row, last)) stop("the line before this one is missing");
    last = &row;
    if (row.line == 1) playersSide = 0;
    if (!row.name.empty()) continue;
    if (playersSide != 0 && playersSide != row.pos) stop("the player's pos must stay the same");
    playersSide = row.pos;
  }
}

}  // namespace kx::settings
