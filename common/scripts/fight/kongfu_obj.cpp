/*
 * Builds a kung fu for battle from its record and the settings tables, then picks the move for
 * each use. The constructor takes the base figures, adds a player's acupoint bonuses to the damage
 * and cuts the moves to those learned. Objects of the same kung fu share one cached list of moves
 * and hold just a view of it. `isDoAction` advances a counter and overwrites the action and skill
 * fields.
 */
#include "fight/kongfu_obj.hpp"

#include "base/layer.hpp"
#include "common_fun/kongfu.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Kongfu/Skill.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <algorithm>
#include <cmath>

namespace kx::fight {

using namespace egame;

/// Caches the moves of each kung fu.
struct Moves {
  static constexpr bool kIsCache = true;
  boost::unordered_flat_map<int, std::vector<Move>> ofKongfu;
};

static void addSkills(Move& move, const std::vector<Id<"Skill">>& skills) {
  for (const int skillId : skills)
    if (const settings::SkillRow* skill = settings::Skill.find(skillId)) {
      std::vector<int>& own = skill->type == SkillType::BeforeAttk  ? move.beforeSkills
                              : skill->type == SkillType::AfterAttk ? move.doingSkills
                                                                    : move.continueSkills;
      // A skill that several moves share is listed once, at its first position, so that one use
      // doesn't name it twice.
      if (std::ranges::find(own, skillId) == own.end()) own.push_back(skillId);
    }
}

static const std::vector<Move>& movesOf(const settings::KongfuRow& kongfu) {
  auto& known = state<Moves>().ofKongfu;
  if (const auto found = known.find(kongfu.id); found != known.end()) return found->second;
  std::vector<Move> moves;
  // Kept across the loop, so each move inherits the skills of those before it: if the first has
  // skill 7 and the second 9, the second holds both. Only the id and damage are replaced.
  Move next;
  for (const int id : kongfu.action) {
    const settings::ActionRow& row = settings::Action[id];
    next.id = id;
    next.damage = row.damage;
    addSkills(next, row.skills);
    moves.push_back(next);
  }
  return known[kongfu.id] = std::move(moves);
}

CKongfuObj::CKongfuObj(const platform::KongfuRecord& record, const Wielder* player) {
  const settings::KongfuRow& row = settings::Kongfu[record.typeId];
  typeId = record.typeId;
  lv = record.lv;
  attrType = row.attrType;
  activeId = row.activeId;
  if (const auto figures = common_fun::getKongfuInfo(typeId, lv, record.breakTimes, record.breakSlots, record.skillLv,
                                                     record.powerLv)) {
    damage = figures->damage;
    mp = figures->mp;
  }
  if (player != nullptr) strengthen(*player);
  const std::vector<Move>& moves = movesOf(row);
  // A level of 5 with 3 moves gives all 3, and a negative level gives none. The span points at the
  // vector's elements, which stay in place when the map grows, but it must not outlive the cache
  // entry.
  mMoves = std::span(moves).first(std::min<std::size_t>(std::max(record.skillLv, 0), moves.size()));
  // The last learned move also holds the skills of those before it, so checking it alone is
  // enough.
  isIdle = !strikes(attrType) && (mMoves.empty() || !mMoves.back().hasSkills());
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

/// Caches the acupoint effects that increase the power of kung fu.
struct PowerEffects {
  static constexpr bool kIsCache = true;
  std::vector<const settings::PlasterRow*> rows;

  PowerEffects() {
    using enum BufferPlasterType;
    for (const settings::PlasterRow& row : settings::Plaster) {
      const bool isOfAll = row.bufferType == Attr && row.attrOne == 0;
      if (isOfAll || row.bufferType == KongfuAttk || row.bufferType == WeaponKongfu) rows.push_back(&row);
    }
  }
};
BOOST_DESCRIBE_STRUCT(PowerEffects, (), (rows))

/// Applies the effects for all kung fu, for its kind, and for its kind with the matching weapon.
void CKongfuObj::strengthen(const Wielder& player) {
  const bool hasWeapon = player.weaponType && kindOf(*player.weaponType) == attrType;
  double ratio = 0, value = 0;
  for (const settings::PlasterRow* effect : state<PowerEffects>().rows) {
    if (effect->attrOne != 0 && effect->attrOne != code(attrType)) continue;
    if (effect->bufferType == BufferPlasterType::WeaponKongfu && !hasWeapon) continue;
    if (const auto found = player.acupointBuff.find(effect->id); found != player.acupointBuff.end())
      (effect->valType == ValType::Ratio ? ratio : value) += found->second;
  }
  isBuffUp = ratio > 0 || value > 0;
  // The ratio is per mille and the result is rounded down: damage 205 with ratio 150 and value 7
  // gives 235.75 + 7, so 242.
  damage = std::floor(damage * (1000 + ratio) / 1000 + value);
}

/// The moves are shown in turn, starting with the last learned. Each use starts the skills of all.
void CKongfuObj::isDoAction() {
  if (mMoves.empty()) return;
  // With 3 moves, successive uses show the indexes 2, 1, 0 and then 2 again.
  const Move& shown = mMoves[mMoves.size() - 1 - mUses++ % mMoves.size()];
  actionId = shown.id;
  actionDamage = shown.damage;
  const Move& last = mMoves.back();
  beforeSkills = last.beforeSkills;
  doingSkills = last.doingSkills;
  continueSkills = last.continueSkills;
}

}  // namespace kx::fight
