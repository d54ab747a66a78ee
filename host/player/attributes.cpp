/*
 * Derives a player's attributes, kung fu stats and fight score from his data, and assembles what a
 * battle needs to know of him. update recomputes everything and marks it in mNews. objInfo and
 * fightInfo only read the stored results, so update has to run after a change that affects them.
 */
#include "common_fun/kongfu.hpp"
#include "common_fun/player_fight.hpp"
#include "fight/fight_objects.hpp"
#include "host/player/equipment.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/YueliLv.hpp"

/// A player's attributes, and what he brings into battle.
namespace kx::host {

using namespace egame;
using platform::AcupointBuffs;

static std::optional<WeaponType> weaponOf(const PlayerData& data) {
  const auto weapon = data.equips.find(code(EquipPoint::Weapon));
  // Empty if no weapon is worn, if the item has no row, or if its row names no weapon type.
  const settings::ItemRow* row = weapon == data.equips.end() ? nullptr : settings::Item.find(weapon->second.typeId);
  return row == nullptr ? std::nullopt : row->weaponType;
}

/// The kung fu in use, in the order in which they strike. One without a row has no effect.
static std::vector<const LearnedKongfu*> kongfuInUse(const PlayerData& data) {
  // The pointers lead into data.kongfu and are valid only as long as its entries stay. A slot in
  // use that isn't there makes at throw.
  std::vector<const LearnedKongfu*> used;
  for (const int slot : data.info.useKongfuList)
    if (const LearnedKongfu& learned = data.kongfu.at(slot); settings::Kongfu.find(learned.typeId) != nullptr)
      used.push_back(&learned);
  return used;
}

/// Flat amounts are added up first, then the sum is raised by the ratios, in per mille.
static std::map<PlayerAttr, double> attrsOf(const PlayerData& data, const AcupointBuffs& acupointBuff) {
  std::map<PlayerAttr, double> attrs, ratios;
  // Every attribute from Hp to Crit gets an entry, even if nothing raises it.
  for (int attr = code(PlayerAttr::Hp); attr <= code(PlayerAttr::Crit); ++attr) attrs[PlayerAttr(attr)] = 0;
  const auto add = [&](const auto& more) {
    for (const auto& [attr, value] : more) attrs[attr] += value;
  };

  for (const auto& [attr, value] : settings::YueliLv[data.info.yueliLv].attrs) attrs[attr] += value;
  for (const auto& [attr, value] : settings::MenPai[data.info.class_].attrs) attrs[attr] += value;
  for (const auto& [sect, tour] : data.info.studyTour.yueli)
    if (tour.lv > 0)
      for (const auto& [attr, value] : settings::StudyTourLv[tour.lv].attrs) attrs[attr] += value;
  for (const auto& [point, piece] : data.equips) {
    add(baseAttrsOf(piece));
    add(piece.addAttrs);
  }
  for (const LearnedKongfu* kongfu : kongfuInUse(data))
    if (const auto figures = common_fun::getKongfuInfo(kongfu->typeId, kongfu->lv, kongfu->breakTimes,
                                                       kongfu->breakSlots, kongfu->skillLv, kongfu->powerLv))
      add(figures->attrs);
  for (const auto& [id, amount] : acupointBuff) {
    const settings::PlasterRow* row = settings::Plaster.find(id);
    // An attrOne of 0 raises the power of kung fu instead, which CKongfuObj::strengthen takes care
    // of. Counting it here would create an attribute 0.
    if (row == nullptr || row->bufferType != BufferPlasterType::Attr || row->attrOne == 0) continue;
    (row->valType == ValType::Ratio ? ratios : attrs)[PlayerAttr(row->attrOne)] += amount;
  }
  // Ratios of one attribute are added, not multiplied: 1000 and 200 flat with ratios 50 and 100
  // give floor(1200 * 1150 / 1000) = 1380.
  for (const auto& [attr, ratio] : ratios) attrs[attr] = std::floor(attrs[attr] * (1000 + ratio) / 1000);
  return attrs;
}

/// Recomputes the stats that each kung fu has in battle. While its quality is lowered, only the breaks of that quality
/// count.
void Player::updateKongfu(const AcupointBuffs& acupointBuff) {
  const platform::FightObjects::Wielder wielder{acupointBuff, weaponOf(mData)};
  // Covers all learned kung fu, not just those in use, because the bag shows these figures too.
  for (auto& [slot, learned] : mData.kongfu) {
    // Remembers the highest number of breaks reached, so that lowering breakTimes below loses
    // nothing. With 5 reached and a row that ends at 3, 3 count; once the row allows 5 again, all
    // 5 do.
    learned.mostBreaks = std::max(learned.mostBreaks, learned.breakTimes);
    if (const settings::KongfuRow* row = settings::Kongfu.find(learned.typeId))
      learned.breakTimes = std::min(learned.mostBreaks, row->breakInfo.rbegin()->first);
    // Built by the same factory as in battle, so the stored figures include the acupoint and
    // weapon effects.
    const auto kongfu = fight::fightObjects().newKongfu(learned, &wielder);
    if (kongfu == nullptr) continue;
    const std::tuple figures(kongfu->damage, kongfu->mp, kongfu->isBuffUp);
    // Unchanged kung fu stay out of the news.
    if (std::tie(learned.damage, learned.mp, learned.isBuffUp) == figures) continue;
    std::tie(learned.damage, learned.mp, learned.isBuffUp) = figures;
    mNews.items[BagType::Kongfu].insert(slot);
  }
}

void Player::update() {
  const AcupointBuffs acupointBuff = common_fun::getMeridianBuffs(0, mData.meridianInfo);
  // Has to come first: attrsOf reads the breakTimes that this adjusts, and the fight score below
  // reads the new damage.
  updateKongfu(acupointBuff);
  PlayerInfo& info = mData.info;
  info.attrs = attrsOf(mData, acupointBuff);
  double kongfuFight = 0, practice = 0;
  // Only kung fu in use count towards the score, together with the sum of the practice levels.
  for (const LearnedKongfu* kongfu : kongfuInUse(mData))
    kongfuFight += common_fun::getKongfuFight(kongfu->typeId, kongfu->lv, kongfu->skillLv, kongfu->damage);
  for (const auto& [kind, practised] : info.practice) practice += practised.lv;
  info.fight = common_fun::getPlayerFight(info.attrs, kongfuFight, practice);
  mNews.info["attrs"] = toValue(info.attrs);
  mNews.info["fight"] = info.fight;
}

// Battle

fight::ObjInfo Player::objInfo() const {
  const PlayerInfo& info = mData.info;
  fight::ObjInfo side{.type = FightObjType::Plr, .id = info.id, .class_ = info.class_, .sex = info.sex,
                      .fight = info.fight};
  // Without a worn title, the fields keep their defaults.
  if (const auto worn = common_fun::getTitleIdLv(info.titleInfo)) {
    side.titleId = worn->titleId;
    side.titleLv = worn->titleLv;
  }
  return side;
}

fight::PlayerFightInfo Player::fightInfo() const {
  fight::PlayerFightInfo side;
  // The keys are translated by inFight, as a battle has attribute keys of its own.
  for (const auto& [attr, value] : mData.info.attrs) side.attrs[inFight(attr)] = value;
  // Numbered from 1 in striking order, without gaps: kongfuInUse has already left out those
  // without a row.
  for (const LearnedKongfu* kongfu : kongfuInUse(mData))
    side.kongfuUse[static_cast<int>(side.kongfuUse.size()) + 1] = *kongfu;
  side.meridianInfo = mData.meridianInfo;
  side.weaponType = weaponOf(mData);
  for (const auto& [kind, practised] : mData.info.practice) side.practice[kind] = practised.lv;
  side.buffList = common_fun::getTitleFightBuff(mData.info.titleInfo);
  // Appended to the buffs from titles, so it is there even if the player has none.
  side.buffList.push_back(settings::MenPai[mData.info.class_].initiation());
  side.class_ = mData.info.class_;
  return side;
}

}  // namespace kx::host
