/*
 * Turns each kind of needle into items: one needle for each quality from white to red and, if the
 * kind can break, a broken needle that composes the white one. Descriptions come from the kind's
 * format, which `NeedleRow::complete` tries out with sample values. An effect against a sect takes
 * the sect's name before the amount, so `complete` and `describe` must agree on the arguments.
 */
#include "settings/Item/Needle.hpp"

#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Player/MenPai.hpp"

#include <fmt/core.h>

namespace kx::settings {

using namespace egame;

static std::string iconOf(const NeedleRow& kind) { return fmt::format("images/icon/plaster/qz_{:02}.png", kind.icon); }

static std::string needleName(const NeedleRow& kind) { return Text(kind.name + "银针"); }

void NeedleRow::complete() const {
  if (Plaster[effect].bufferType == BufferPlasterType::ExMenpai)
    checkFormat(desc.shown, {"少林", 1.5});
  else
    checkFormat(desc.shown, {1.5});
}

/// Amounts per mille are shown per cent.
static std::string describe(const NeedleRow& kind, int value) {
  const PlasterRow& effect = Plaster[kind.effect];
  // A ratio of 125 is shown as 12.5, a flat 125 unchanged.
  const double shown = effect.valType == ValType::Ratio ? value / 10.0 : value;
  if (effect.bufferType != BufferPlasterType::ExMenpai) return fillIn(kind.desc.shown, shown);
  return fillIn(kind.desc.shown, MenPai[effect.attrOne].name.shown, shown);
}

static ItemRow needleOf(const NeedleRow& kind, int quality) {
  constexpr int best = code(Quality::Red);
  constexpr std::array comRates{9000, 800, 190, 10};
  const auto place = static_cast<std::size_t>(quality) - 1;
  ItemRow needle;
  // Kind 123 gets the ids 1230 for white to 1235 for red. `ItemRow::followsFrom` divides by 10 to
  // get back to the kind.
  needle.id = kind.firstItem() + quality - 1;
  needle.name = needleName(kind);
  needle.desc.shown = describe(kind, kind.values.at(place));
  needle.class_ = ItemType::Plaster;
  needle.quality = static_cast<Quality>(quality);
  needle.icon = iconOf(kind);
  // Doubles with each quality, from 100 for white to 3200 for red.
  needle.price = 100 << place;
  needle.source = Text("帮派");
  setScript(needle, NeedleParams{kind.effect.id, double(kind.values.at(place))});
  needle.descId = kind.descId;
  needle.effectType = kind.effectType;
  // Red is the best quality, so it composes into nothing further.
  if (quality < best) needle.comId = needle.id + 1;
  // The four chances add up to 10000 and cover white to purple. Gold and red needles get none.
  if (place < comRates.size()) needle.comRate = comRates[place];
  return needle;
}

static ItemRow brokenNeedleOf(const NeedleRow& kind) {
  constexpr int needed = 4;
  ItemRow broken;
  broken.id = 95300000 + 10 * kind.id;
  // Stays untranslated, as the names of fragments do, while the description is translated at once.
  broken.name = kind.name + "断针";
  broken.desc.shown = tr("集齐【%s截】断针，可合成【%s】一根", needed, needleName(kind));
  broken.class_ = ItemType::Broken;
  broken.icon = iconOf(kind);
  broken.price = 10100;
  broken.source = "跑商";
  broken.point = -1;
  broken.needNum = needed;
  broken.produceId = kind.firstItem();
  return broken;
}

void addNeedles(std::vector<ItemRow>& items) {
  for (const NeedleRow& kind : Needle) {
    for (int quality = code(Quality::White); quality <= code(Quality::Red); ++quality)
      makeFrom(Needle, kind, [&] { items.push_back(needleOf(kind, quality)); });
    if (kind.canBreak) items.push_back(brokenNeedleOf(kind));
  }
}

}  // namespace kx::settings
