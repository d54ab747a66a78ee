/*
 * Works out what a kung fu does in battle. The constructor takes its base figures from the
 * settings, lets the wielder's acupoint effects raise the damage, and selects the moves that the
 * skill level unlocks. After that, each call of isDoAction picks the next move and sorts its
 * skills by the time at which they apply.
 */
#include "host/fight/kongfu_obj.hpp"

#include "common_fun/kongfu.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Plaster.hpp"

#include <algorithm>
#include <cmath>

namespace kx::host {

using namespace egame;

CKongfuObj::CKongfuObj(const platform::KongfuRecord& record, const Wielder* player) {
  const settings::KongfuRow& row = settings::Kongfu[record.typeId];
  typeId = record.typeId;
  lv = record.lv;
  attrType = row.attrType;
  activeId = row.activeId;
  // Without figures for these levels, damage and mp keep the values they had before.
  if (const auto figures = common_fun::getKongfuInfo(typeId, lv, record.breakTimes, record.breakSlots, record.skillLv,
                                                     record.powerLv)) {
    damage = figures->damage;
    mp = figures->mp;
  }
  // Must follow the base damage, which it multiplies.
  if (player != nullptr) strengthen(*player);
  // The skill level is the number of moves learned, held between 0 and the length of the row: with
  // 5 moves, level 3 gives the first 3, and level 9 gives 5.
  mMoves = std::span(row.action).first(std::min<std::size_t>(std::max(record.skillLv, 0), row.action.size()));
}

static KongfuAttrType kindOf(WeaponType weapon) {
  switch (weapon) {
    case WeaponType::Hand: return KongfuAttrType::Hand;
    case WeaponType::Sword: return KongfuAttrType::Sword;
    case WeaponType::Knife: return KongfuAttrType::Knife;
    case WeaponType::Qimen: return KongfuAttrType::Qimen;
  }
  return {};
}

/// Acupoint effects raise the power of all kung fu, of a kind, and of a kind with its own weapon.
void CKongfuObj::strengthen(const Wielder& player) {
  const bool hasWeapon = player.weaponType && kindOf(*player.weaponType) == attrType;
  // Both sums are collected first, so the order of the effects doesn't change the result.
  double ratio = 0, value = 0;
  for (const auto& [id, amount] : player.acupointBuff) {
    const settings::PlasterRow* row = settings::Plaster.find(id);
    if (row == nullptr) continue;
    const bool isMeant = row->bufferType == BufferPlasterType::Attr           ? row->attrOne == 0
                         : row->bufferType == BufferPlasterType::KongfuAttk   ? row->attrOne == code(attrType)
                         : row->bufferType == BufferPlasterType::WeaponKongfu ? row->attrOne == code(attrType) && hasWeapon
                                                                              : false;
    if (isMeant) (row->valType == ValType::Ratio ? ratio : value) += amount;
  }
  isBuffUp = ratio > 0 || value > 0;
  // Ratios are per mille and don't touch the flat amount: damage 200 with ratio 150 and value 30
  // gives floor(200 * 1150 / 1000 + 30) = 260.
  damage = std::floor(damage * (1000 + ratio) / 1000 + value);
}

void CKongfuObj::isDoAction() {
  if (mMoves.empty()) return;
  // Starts with the last learned move and goes down, then begins again: three moves are used at 2,
  // 1, 0, 2 and so on.
  std::size_t at = mMoves.size() - 1 - mUses++ % mMoves.size();
  const settings::ActionRow* move = &settings::Action[mMoves[at]];
  // Id and damage are taken before the search below, which may turn to an earlier move for its
  // skills alone.
  actionId = move->id;
  actionDamage = move->damage;

  while (move->skills.empty() && at > 0) move = &settings::Action[mMoves[--at]];
  // The lists still hold the skills of the previous use.
  beforeSkills.clear();
  doingSkills.clear();
  continueSkills.clear();
  for (const int skillId : move->skills)
    if (const settings::SkillRow* skill = settings::Skill.find(skillId))
      (skill->type == SkillType::BeforeAttk  ? beforeSkills
       : skill->type == SkillType::AfterAttk ? doingSkills
                                             : continueSkills)
          .push_back(skillId);
}

}  // namespace kx::host
