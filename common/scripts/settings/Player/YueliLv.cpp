/*
 * Checks that the levels rise, and gives the study tour levels their names and infos from YueliLv,
 * whose rows must therefore be available first.
 */
#include "settings/Player/YueliLv.hpp"

namespace kx::settings {

// The last row of either table only marks the end.

template <class Row, auto... Keys>
static void checkTiers(const Table<Row, Keys...>& table, const std::vector<Row>& levels) {
  // Adding to the index, rather than subtracting from the size, keeps an empty table from wrapping
  // around.
  for (std::size_t at = 1; at + 1 < levels.size(); ++at)
    if (levels[at].playerLv < levels[at - 1].playerLv)
      throw RowError(table, levels[at], "playerLv is below that of the previous level");
}

void YueliLvRow::finish(const std::vector<YueliLvRow>& rows) {
  checkTiers(YueliLv, rows);
  for (std::size_t at = 1; at + 1 < rows.size(); ++at)
    if (rows[at].exp <= rows[at - 1].exp)
      throw RowError(YueliLv, rows[at], "exp must be above that of the previous level");
}

void StudyTourLvRow::finish(std::vector<StudyTourLvRow>& rows) {
  checkTiers(StudyTourLv, rows);
  using enum egame::PlayerAttr;
  // With eleven rows this is 10: rows 10 and 11 both take the name of level 10, and neither gets
  // an info.
  const int last = rows.empty() ? 0 : rows.back().lv - 1;
  for (StudyTourLvRow& row : rows) {
    makeFrom(StudyTourLv, row, [&] {
      const YueliLvRow& like = YueliLv[std::min(row.lv, last)];
      row.name = like.name;
      if (row.lv < last) row.info = like.info;
    });
    // Adds a zero only for attributes that the row doesn't set.
    for (const egame::PlayerAttr attr : {Hp, Mp, Attk, Def, Fly}) row.attrs.try_emplace(attr);
  }
}

}  // namespace kx::settings
