/*
 * Sums the battle effects of needles and fully opened meridians, keyed by buff id. Each needle
 * counts even in an unfinished meridian, while the two meridian bonuses need further conditions,
 * checked in turn. Item rows are parsed on first use and then kept in the layer's state.
 */
#include "common_fun/meridian.hpp"

#include "base/layer.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/Meridian.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <ranges>

namespace kx::common_fun {

using settings::AcupointRow;
using settings::AcupointServer;
using settings::MeridianRow;

/// A needle's effect in an acupoint, parsed once.
struct Needle {
  std::optional<settings::NeedleParams> params;
  egame::Quality quality{};
};
// Parsed needles by item id.
struct Needles {
  static constexpr bool kIsCache = true;
  boost::unordered_flat_map<int, Needle> known;
};

// The pointer leads into a flat map, whose elements move when it grows, so use it before the next
// call. Unknown items give null and aren't stored.
static const Needle* needleOf(const OpenAcupoint& acupoint) {
  if (acupoint.typeId == 0) return nullptr;
  auto& known = state<Needles>().known;
  if (const auto found = known.find(acupoint.typeId); found != known.end()) return &found->second;
  const settings::ItemRow* item = settings::Item.find(acupoint.typeId);
  if (item == nullptr) return nullptr;
  return &(known[item->id] = {settings::paramsOf<settings::NeedleParams>(item->params), item->quality});
}

static void addNeedle(const OpenAcupoint& acupoint, platform::AcupointBuffs& buffs) {
  const Needle* needle = needleOf(acupoint);
  if (needle == nullptr || !needle->params) return;
  // A stored value wins even if it is 0. Without either value no entry is created.
  if (const auto value = acupoint.value ? acupoint.value : needle->params->Value)
    buffs[needle->params->PlasterId] += *value;
}

static bool isPassed(const MeridianRow& meridian, const OpenAcupoints& opened) {
  const std::vector<AcupointRow>& all = AcupointServer[meridian.id].acupoints;
  // `includes` needs both sides in ascending order: the map's keys are, and the acupoint rows must
  // be listed by ascending id.
  return std::ranges::includes(std::views::keys(opened), all, {}, {}, &AcupointRow::id);
}

static bool hasGoodNeedles(const MeridianRow& meridian, const OpenAcupoints& opened) {
  return std::ranges::all_of(AcupointServer[meridian.id].acupoints, [&](const AcupointRow& acupoint) {
    // `at` throws for an unopened acupoint, so `isPassed` must hold first. An empty acupoint fails
    // the test.
    const Needle* needle = needleOf(opened.at(acupoint.id));
    return needle != nullptr && needle->quality >= meridian.quality;
  });
}

platform::AcupointBuffs getMeridianBuffs(int factionLv, const MeridianInfo& meridianInfo) {
  platform::AcupointBuffs buffs;
  buffs.reserve(settings::Plaster.size());
  for (const auto& [id, opened] : meridianInfo) {
    for (const auto& [acupointId, acupoint] : opened) addNeedle(acupoint, buffs);
    const MeridianRow* meridian = settings::Meridian.find(id);
    if (meridian == nullptr || factionLv < meridian->factionLv || !isPassed(*meridian, opened)) continue;
    buffs[meridian->passBuffId1] += meridian->passVal1;
    // The second bonus comes on top of the first.
    if (hasGoodNeedles(*meridian, opened)) buffs[meridian->passBuffId2] += meridian->passVal2;
  }
  return buffs;
}

bool isPassMeridian(int id, const MeridianInfo& meridianInfo) {
  const MeridianRow* meridian = settings::Meridian.find(id);
  const auto opened = meridianInfo.find(id);
  return meridian != nullptr && opened != meridianInfo.end() && isPassed(*meridian, opened->second);
}

}  // namespace kx::common_fun
