#pragma once

#include "global/EquipAttr.hpp"

#include <span>
#include <vector>

/// The score of equipment, the effect and cost of forging, and the cost of changing extra attributes.
namespace kx::common_fun {

using EquipAttrs = std::vector<global::EquipAttr>;

/// The score by which players compare equipment.
double getEquipPoint(std::span<const global::EquipAttr> attrs, std::span<const global::EquipAttr> addAttrs);

/// The attributes of a forged piece: each is raised by a percentage, and at least by the forge level. Empty for an
/// unknown level.
EquipAttrs getEquipAddAttrs(int forgeLv, EquipAttrs valList, egame::Quality quality);
int getEquipMaxForgeLv(egame::Quality quality, int limitLv);
/// The forge points that a piece yields when it is consumed to forge another, of tier `souceLv`.
int getEquipFrogePoint(int souceLv, int equipLv, int equipForgeLv, egame::Quality equipQuality);
/// The silver cost of adding forge points to a piece of forge level `souceLv` and tier `souceLimit` that has `nowPoint`
/// towards its next level. Points beyond the maximum level are free.
double getEquipFrogeMoney(int souceLv, int souceLimit, int point, int nowPoint, egame::Quality quality);

struct NeededItem {
  int id;
  int count;
  friend bool operator==(const NeededItem&, const NeededItem&) = default;
};
// The costs of unlocking an extra attribute, of rerolling the attributes and of rerolling their values, by tier,
// quality and slot. `lockCount` attributes are kept.
int getEquipOpenAttrMoney(int lv, egame::Quality quality, egame::EquipPoint point);
NeededItem getEquipOpenAttrItem(int lv, egame::Quality quality, egame::EquipPoint point);
int getEquipReCreateMoney(int lv, egame::Quality quality, egame::EquipPoint point, int lockCount);
NeededItem getEquipReCreateItem(int lv, egame::Quality quality, egame::EquipPoint point, int lockCount);
int getEquipChangeAttrMoney(int lv, egame::Quality quality, egame::EquipPoint point, int lockCount);

}  // namespace kx::common_fun
