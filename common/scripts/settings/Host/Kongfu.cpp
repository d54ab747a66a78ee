#include "settings/Host/Kongfu.hpp"

#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Art.hpp"

namespace kx::settings {

using namespace egame;

static const KongfuGrowthRow& growthOf(const ArtRow& art) {
  const bool isWeapon = art.attrType <= KongfuAttrType::Qimen;
  return KongfuGrowth[{isWeapon ? BufferKongfuType::Body : BufferKongfuType(art.attrType), art.quality}];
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

/// What has no moves can't be broken through either.
static std::vector<KongfuBreak> breaksOf(const ArtRow& art, bool hasMoves) {
  std::vector<KongfuBreak> breaks;
  if (hasMoves) breaks = KongfuBreaks[art.attrType].breakInfo;
  breaks.resize(std::min<std::size_t>(breaks.size(), code(art.quality)) + 1);
  breaks.back() = {};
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
    for (KongfuAttr& attr : kongfu.lvList.emplace_back(figures).attrs)
      if (attr.key == PlayerAttr{}) attr.key = attrOf(art.attrType);
  for (int move = art.id * 10; Action.find(move) != nullptr; ++move) kongfu.action.push_back(move);
  kongfu.breakInfo = breaksOf(art, !kongfu.action.empty());
  return kongfu;
}

void KongfuRow::finish(std::vector<KongfuRow>& rows) {
  for (const ArtRow& art : Art) makeFrom(Art, art, [&] { rows.push_back(kongfuOf(art)); });
}

}  // namespace kx::settings
