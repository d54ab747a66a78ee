#include "settings/Player/YueliLv.hpp"

namespace kx::settings {

void YueliLvRow::finish(const std::vector<YueliLvRow>& rows) {
  for (std::size_t at = 1; at + 1 < rows.size(); ++at)  // the last row only marks the end
    if (rows[at].exp <= rows[at - 1].exp)
      throw RowError(YueliLv.nameOf(rows[at]), "exp must be above that of the previous level");
}

void StudyTourLvRow::finish(std::vector<StudyTourLvRow>& rows) {
  using enum egame::PlayerAttr;
  const int last = rows.empty() ? 0 : rows.back().lv - 1;  // the last row marks the end
  for (StudyTourLvRow& row : rows) {
    makeFrom(StudyTourLv, row, [&] {
      const YueliLvRow& like = YueliLv[std::min(row.lv, last)];
      row.name = like.name;
      if (row.lv < last) row.info = like.info;
    });
    for (const egame::PlayerAttr attr : {Hp, Mp, Attk, Def, Fly}) row.attrs.try_emplace(attr);
  }
}

}  // namespace kx::settings
