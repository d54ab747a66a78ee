#pragma once

#include "host/player/player.hpp"

namespace kx::host {

/// A new item, without its count. The attributes of equipment are rolled.
BagItem newItem(int typeId);

/// The base attributes, raised by the forge level.
common_fun::EquipAttrs baseAttrsOf(const BagItem& piece);

/// Where a piece of equipment is: worn (`idx` is an `EquipPoint`), or in a slot of the item bag.
struct EquipPlace {
  egame::BagType bagType = egame::BagType::Item;
  int idx = 0;
};
BOOST_DESCRIBE_STRUCT(EquipPlace, (), (bagType, idx))

/// Puts on the equipment in this slot of the item bag, in exchange for what was worn.
Outcome wear(Player& player, int slot);
Outcome takeOff(Player& player, egame::EquipPoint point);

/// Forges a piece with the equipment in these slots of the item bag, which is consumed as far as it is needed.
Outcome forge(Player& player, const EquipPlace& at, const std::set<int>& consumed);
/// Exchanges the forge levels of two pieces. `to` must have fewer than `from`, and be able to hold them all.
Outcome inherit(Player& player, const EquipPlace& from, const EquipPlace& to);
/// Moves an extra attribute, by its position, to another piece and consumes the first. A piece can hold one attribute
/// from elsewhere.
Outcome fuse(Player& player, const EquipPlace& from, const EquipPlace& to, int position);
/// Removes the attribute that came from another piece. That piece isn't restored.
Outcome fuseBack(Player& player, const EquipPlace& at);

// Changes of a piece's extra attributes. Locked positions stay as they are.

/// Rolls the amounts again.
Outcome rollExtraAttrs(Player& player, const EquipPlace& at, const std::set<int>& locked);
/// Replaces the attributes with newly rolled ones.
Outcome recreateExtraAttrs(Player& player, const EquipPlace& at, const std::set<int>& locked);
/// Adds an attribute.
Outcome openExtraAttr(Player& player, const EquipPlace& at);

}  // namespace kx::host
