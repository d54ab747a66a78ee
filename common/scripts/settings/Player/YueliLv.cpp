#include "settings/Player/YueliLv.hpp"

namespace kx::settings {

void YueliLvRow::finish(const std::vector<YueliLvRow>& rows) {
  const auto fall = std::ranges::adjacent_find(rows, std::ranges::greater(), &YueliLvRow::exp);
  if (fall != rows.end()) throw RowError(YueliLv.nameOf(fall[1]), "exp must not be below that of the previous level");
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
