#include "settings/Kongfu/Art.hpp"

#include <fmt/core.h>

namespace kx::settings {

static void takeFrom(const ArtRow& model, ArtRow& art) {
  if (art.title.empty()) art.title = model.title;
  art.icon = model.icon;
  for (std::size_t at = art.moves.size(); at < model.moves.size(); ++at) art.moves.push_back(model.moves[at]);
}

void ArtRow::finish(std::vector<ArtRow>& rows) {
  for (ArtRow& art : rows) {
    const auto model = std::ranges::lower_bound(rows, art.after.id, {}, &ArtRow::id);
    if (art.after == 0 || model == rows.end() || model->id != art.after) continue;
    if (model->after != 0)
      convert::wrongValue(fmt::format("{} comes after {}, which itself comes after {}", art.id, model->id, model->after.id));
    takeFrom(*model, art);
  }
}

}  // namespace kx::settings
