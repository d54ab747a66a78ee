#include "common_fun/meridian.hpp"

#include "base/text.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/Meridian.hpp"

namespace kx::common_fun {

using settings::AcupointRow;
using settings::MeridianRow;

static void addNeedle(const OpenAcupoint& acupoint, platform::AcupointBuffs& buffs) {
  const settings::ItemRow* needle = settings::Item.find(acupoint.typeId);
  if (needle == nullptr) return;
  const auto effect = readNumber(needle->params[0]);
  const auto value = acupoint.value ? acupoint.value : readNumber(needle->params[1]);
  if (effect && value) buffs[static_cast<int>(*effect)] += *value;
}

static std::span<const AcupointRow> acupointsOf(const MeridianRow& meridian) {
  const std::span<const AcupointRow> acupoints = settings::AcupointServer[meridian.id];
  if (acupoints.empty()) throw Error("the meridian " + std::to_string(meridian.id) + " has no acupoints");
  return acupoints;
}

static bool isPassed(const MeridianRow& meridian, const OpenAcupoints& opened) {
  return std::ranges::all_of(acupointsOf(meridian),
                             [&](const AcupointRow& acupoint) { return opened.contains(acupoint.id); });
}

static bool hasGoodNeedles(const MeridianRow& meridian, const OpenAcupoints& opened) {
  return std::ranges::all_of(acupointsOf(meridian), [&](const AcupointRow& acupoint) {
    const settings::ItemRow* needle = settings::Item.find(opened.at(acupoint.id).typeId);
    return needle != nullptr && needle->quality >= meridian.quality;
  });
}

platform::AcupointBuffs getMeridianBuffs(int factionLv, const MeridianInfo& meridianInfo) {
  platform::AcupointBuffs buffs;
  for (const auto& [id, opened] : meridianInfo) {
    for (const auto& [acupointId, acupoint] : opened) addNeedle(acupoint, buffs);
    const MeridianRow* meridian = settings::Meridian.find(id);
    if (meridian == nullptr || factionLv < meridian->factionLv || !isPassed(*meridian, opened)) continue;
    buffs[meridian->passBuffId1] += meridian->passVal1;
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
