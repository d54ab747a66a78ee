/*
 * Scores equipment and works out forging and the costs of changing extra attributes, mostly from
 * setting tables. Forging cost walks level by level up to the limit from `getEquipMaxForgeLv`,
 * while the other costs are direct lookups by tier, quality and slot.
 */
#include "common_fun/equipment.hpp"

#include "global/GameSet.hpp"
#include "settings/Item/EquipChangeAttrs.hpp"
#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/ItemForge.hpp"

namespace kx::common_fun {

using namespace egame;
using global::EquipAttr;
using settings::EquipReCreate;
using settings::ItemForge;
using settings::ItemForgeRow;

/// If an attribute is listed twice, the last entry counts.
static double valueOf(std::span<const EquipAttr> attrs, PlayerAttr key) {
  double value = 0;
  for (const EquipAttr& attr : attrs)
    if (attr.key == key) value = attr.val;
  return value;
}

double getEquipPoint(std::span<const EquipAttr> attrs, std::span<const EquipAttr> addAttrs) {
  using enum PlayerAttr;
  const auto sum = [&](PlayerAttr key) { return valueOf(attrs, key) + valueOf(addAttrs, key); };
  const double weapons = sum(Sword) + sum(Qimen) + sum(Knife) + sum(Hand);
  // The four weapon attributes have diminishing returns: a sum of 6000 gives a rate of 0.45 and
  // thus 450 points, and no sum reaches 900.
  const double rate = weapons / (weapons + 6000) * 0.9;
  return std::ceil(sum(Hp) / 10 + sum(Crit) + sum(Carom) + rate * 1000 + sum(Hit) + sum(Dodge) + sum(Def) +
                   sum(Mp) / 0.7 + (sum(HpRegeneracy) + sum(MpRegeneracy)) / 10 + sum(Fly) / 10 + sum(Attk) * 0.75);
}

EquipAttrs getEquipAddAttrs(int forgeLv, EquipAttrs valList, Quality quality) {
  const ItemForgeRow* level = ItemForge.find(forgeLv);
  if (level == nullptr) return {};
  // The table holds ten-thousandths. With 1000 at forge level 5, an attribute of 250 gains 25,
  // while one of 30 would gain 3 and so gets the minimum of 5. `valList` is the function's own
  // copy, so the caller's attributes stay as they are.
  for (EquipAttr& attr : valList)
    attr.val += std::max<double>(std::floor(attr.val * level->val[quality] / 10000), forgeLv);
  return valList;
}

int getEquipMaxForgeLv(Quality quality, int limitLv) {
  const int levels = static_cast<int>(ItemForge.size()) - 1;  // the first row is level 0
  // Whichever is lower counts: the limit for this tier and quality, or the last level in the
  // table.
  return std::min(global::GameSet::MaxForgeLv[limitLv][code(quality)], levels);
}

int getEquipFrogePoint(int souceLv, int equipLv, int equipForgeLv, Quality equipQuality) {
  const ItemForgeRow& level = ItemForge[equipForgeLv];
  const int higher = equipLv - souceLv;
  // The factor is in thousandths, and 1000 means equal tiers. A piece of a lower tier loses
  // `lToHPer` per tier, but `lToHMax` is the floor: with 100 and 500, three tiers lower gives 700
  // and ten give 500. A piece of a higher tier gains `hToLPer` per tier up to `hToLMax`.
  const int factor = higher < 0 ? std::max(1000 + higher * level.lToHPer, level.lToHMax)
                                : std::min(1000 + higher * level.hToLPer, level.hToLMax);
  return level.getPoint[equipQuality] * factor / 1000;
}

double getEquipFrogeMoney(int souceLv, int souceLimit, int point, int nowPoint, Quality quality) {
  if (point < 0) throw Error("the number of forge points is negative: " + std::to_string(point));
  const int max = getEquipMaxForgeLv(quality, souceLimit);
  double silver = 0;
  // Each point is charged at the rate of the level it goes towards. If that level needs 100 points
  // and has 30, then of 150 new points 70 are charged here and 80 at the next level's rate. The
  // bound on `lv` keeps `lv + 1` within the table.
  for (int lv = souceLv; lv < max && point > 0; ++lv) {
    const ItemForgeRow& next = ItemForge[lv + 1];
    const int taken = std::clamp(next.needPoint[quality] - nowPoint, 0, point);
    silver += (next.money + next.lvMoney * (souceLimit - 1.0)) * taken;
    point -= taken;
    // Existing progress counts towards the first level only.
    nowPoint = 0;
  }
  return silver;
}

int getEquipOpenAttrMoney(int lv, Quality quality, EquipPoint point) {
  return EquipReCreate[{lv, quality, point}].openNeedMoney;
}

NeededItem getEquipOpenAttrItem(int lv, Quality quality, EquipPoint point) {
  const settings::EquipReCreateRow& row = EquipReCreate[{lv, quality, point}];
  return {row.openNeedId, row.openNeedNum};
}

int getEquipReCreateMoney(int lv, Quality quality, EquipPoint point, int lockCount) {
  // `getEquipReCreateItem` reads the same entry, so the silver and the item belong to the same
  // number of kept attributes.
  return EquipReCreate[{lv, quality, point}].reCreateInfo.at(lockCount).needMoney;
}

NeededItem getEquipReCreateItem(int lv, Quality quality, EquipPoint point, int lockCount) {
  const settings::ReCreateCost& cost = EquipReCreate[{lv, quality, point}].reCreateInfo.at(lockCount);
  return {cost.needId, cost.needNum};
}

int getEquipChangeAttrMoney(int lv, Quality quality, EquipPoint point, int lockCount) {
  return settings::EquipChangeAttrs[{lv, quality, point}].money.at(lockCount);
}

}  // namespace kx::common_fun
