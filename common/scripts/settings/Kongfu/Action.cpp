/*
 * Builds the rows of moves by pairing each art with the steps of its schedule, one row a pair.
 * `Art` must be finished first, as its icons are at least 1 and its names cut to the count only
 * then.
 */
#include "settings/Kongfu/Action.hpp"

#include "settings/Kongfu/Art.hpp"
#include "settings/row_reader.hpp"

#include <fmt/core.h>

namespace kx::settings {

/// Pictures come in sets of five. After the last one of a set, its first one follows.
static std::string iconOf(const ArtRow& art, std::size_t index) {
  constexpr std::size_t set = 5;
  const std::size_t first = static_cast<std::size_t>(art.icon) - 1;
  // Picture 8 lies in the set 6 to 10: `first` is 7, so the indices 0 to 4 give 008, 009, 010, 006
  // and 007.
  return fmt::format("images/icon/skill/{:03}.png", first / set * set + (first + index) % set + 1);
}

static ActionRow moveOf(const ArtRow& art, std::size_t index, const MoveScheduleRow& step) {
  ActionRow move;
  move.id = art.id * 10 + static_cast<int>(index);
  move.icon = iconOf(art, index);
  if (index < art.moves.size()) move.name = art.moves[index];
  if (index == 0) move.desc = Text(art.shownAs.value_or(art.title));
  if (index < art.skills.size()) move.skills = {art.skills[index]};
  if (art.quality >= step.rateFrom) move.rate = step.rate;
  move.needLv = step.needLv;
  move.needMoney = step.needMoney;
  move.needInfo = step.needInfo;
  return move;
}

void ActionRow::finish(std::vector<ActionRow>& rows) {
  for (const ArtRow& art : Art) {
    const std::size_t before = rows.size();
    // Without a count, the position is compared with itself, so the whole schedule applies; a
    // count of 3 keeps the positions 1 to 3.
    for (const MoveScheduleRow& step : MoveSchedule)
      if (step.id == art.schedule && step.position <= art.count.value_or(step.position))
        rows.push_back(moveOf(art, static_cast<std::size_t>(step.position) - 1, step));
    const std::size_t moves = rows.size() - before;
    if (std::max(art.moves.size(), art.skills.size()) > moves)
      throw RowError(
          Art, art,
          fmt::format("schedule {} gives it {} moves, but it has more names or skills", art.schedule.id, moves));
  }
}

}  // namespace kx::settings
