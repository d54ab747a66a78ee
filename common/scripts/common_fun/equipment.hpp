#pragma once

#include "global/EquipAttr.hpp"

#include <span>
#include <vector>

/// What equipment is worth, what forging makes of it and what changes of its extra attributes cost.
namespace kx::common_fun {

using EquipAttrs = std::vector<global::EquipAttr>;

/// The score that players compare pieces by.
double getEquipPoint(std::span<const global::EquipAttr> attrs, std::span<const global::EquipAttr> addAttrs);

/// The attributes of a forged piece: each grows by a share, and at least by the forge level. None for a level that
/// there isn't.
EquipAttrs getEquipAddAttrs(int forgeLv, EquipAttrs valList, egame::Quality quality);
int getEquipMaxForgeLv(egame::Quality quality, int limitLv);
/// The forge points that a piece yields when it is consumed for another, which has the tier `souceLv`.
int getEquipFrogePoint(int souceLv, int equipLv, int equipForgeLv, egame::Quality equipQuality);
/// The silver for adding forge points to a piece of forge level `souceLv` and tier `souceLimit`, which has gathered
/// `nowPoint` towards its next level. What goes beyond the highest level is free.
double getEquipFrogeMoney(int souceLv, int souceLimit, int point, int nowPoint, egame::Quality quality);

struct NeededItem {
  int id;
  int count;
  friend bool operator==(const NeededItem&, const NeededItem&) = default;
};
// By tier, quality and slot: a further extra attribute, new ones, or new values. `lockCount` of them stay as they are.
int getEquipOpenAttrMoney(int lv, egame::Quality quality, egame::EquipPoint point);
NeededItem getEquipOpenAttrItem(int lv, egame::Quality quality, egame::EquipPoint point);
int getEquipReCreateMoney(int lv, egame::Quality quality, egame::EquipPoint point, int lockCount);
NeededItem getEquipReCreateItem(int lv, egame::Quality quality, egame::EquipPoint point, int lockCount);
int getEquipChangeAttrMoney(int lv, egame::Quality quality, egame::EquipPoint point, int lockCount);

}  // namespace kx::common_fun
