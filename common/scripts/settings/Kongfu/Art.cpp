/*
 * Fills the gaps of an art from the one it is based on, then applies defaults and limits.
 */
#include "settings/Kongfu/Art.hpp"

#include <fmt/core.h>

namespace kx::settings {

static void takeFrom(const ArtRow& model, ArtRow& art) {
  if (art.title.empty()) art.title = model.title;
  if (art.icon == 0) art.icon = model.icon;
  for (std::size_t at = art.moves.size(); at < model.moves.size(); ++at) art.moves.push_back(model.moves[at]);
}

void ArtRow::finish(std::vector<ArtRow>& rows) {
  for (ArtRow& art : rows) {
    const ArtRow* model = findRow(rows, art.after);
    if (model == nullptr) continue;
    if (model->after != 0)
      throw RowError(Art, art, fmt::format("its \"after\" names {}, which has an \"after\" itself", model->id));
    takeFrom(*model, art);
  }
  // This needs a second loop: above, an icon of 0 must still mean a missing one, and a model must
  // lend all its names before its own count cuts them.
  for (ArtRow& art : rows) {
    art.icon = std::max(art.icon, 1);
    if (!art.count) continue;
    const auto count = static_cast<std::size_t>(*art.count);
    if (art.moves.size() > count) art.moves.resize(count);
    if (art.skills.size() > count) art.skills.resize(count);
  }
}

}  // namespace kx::settings
