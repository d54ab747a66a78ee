#include "settings/Host/Kongfu.hpp"

#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Art.hpp"

namespace kx::settings {

using namespace egame;

static const KongfuGrowthRow& growthOf(const ArtRow& art) {
  return KongfuGrowth[{strikes(art.attrType) ? BufferKongfuType::Body : BufferKongfuType(art.attrType), art.quality}];
}

static PlayerAttr attrOf(KongfuAttrType weapon) {
  switch (weapon) {
    case KongfuAttrType::Hand: return PlayerAttr::Hand;
    case KongfuAttrType::Knife: return PlayerAttr::Knife;
    case KongfuAttrType::Sword: return PlayerAttr::Sword;
    case KongfuAttrType::Qimen: return PlayerAttr::Qimen;
    default: return {};
  }
}

/// The number of breaks is that of the quality, and they start with white items. Only the purple light kung fu, the
/// second that a sect teaches, continues where the first one, a green one, ends. A kung fu without moves has no breaks.
static std::map<int, KongfuBreak> breaksOf(const ArtRow& art, bool hasMoves) {
  const bool goesOn = art.attrType == KongfuAttrType::Fly && art.quality == Quality::Purple;
  const int before = goesOn ? code(Quality::Green) : 0;
  const int most = hasMoves ? code(art.quality) : 0;
  std::map<int, KongfuBreak> breaks{{most, {}}};
  for (int done = 0; done < most; ++done)
    breaks[done] = KongfuBreaks[art.attrType].at(Quality(before + done + 1), art.id + done + 1);
  return breaks;
}

static KongfuRow kongfuOf(const ArtRow& art) {
  const KongfuGrowthRow& growth = growthOf(art);
  KongfuRow kongfu;
  kongfu.id = art.id;
  kongfu.name = Text(art.title);
  kongfu.attrType = art.attrType;
  kongfu.quality = art.quality;
  kongfu.powerInfo = growth.powerInfo;
  for (const auto& [lv, figures] : growth.lvList)
    for (KongfuAttr& attr : kongfu.lvList.emplace_back(figures).attrs) {
      if (attr.key == PlayerAttr{}) attr.key = attrOf(art.attrType);
      if (attr.key == PlayerAttr{}) convert::wrongValue("an attribute in KongfuGrowth.lvList needs a key");
    }
  for (int move = art.id * 10; Action.find(move) != nullptr; ++move) kongfu.action.push_back(move);
  kongfu.breakInfo = breaksOf(art, !kongfu.action.empty());
  return kongfu;
}

void KongfuRow::finish(std::vector<KongfuRow>& rows) {
  for (const ArtRow& art : Art) makeFrom(Art, art, [&] { rows.push_back(kongfuOf(art)); });
}

}  // namespace kx::settings
