#pragma once

#include "host/player/player.hpp"

namespace kx::host {

/// One of the item. Equipment is made with its attributes.
BagItem newItem(int typeId);

/// Its base attributes, raised by its forge level.
common_fun::EquipAttrs baseAttrsOf(const BagItem& piece);

/// Worn, by `EquipPoint`, or in a slot of the item bag.
struct EquipPlace {
  egame::BagType bagType = egame::BagType::Item;
  int idx = 0;
};
BOOST_DESCRIBE_STRUCT(EquipPlace, (), (bagType, idx))

/// Puts on what is in the slot of the item bag; what was worn there takes its place.
Outcome wear(Player& player, int slot);
Outcome takeOff(Player& player, egame::EquipPoint point);

/// Consumes the equipment in these slots of the item bag to forge a piece.
Outcome forge(Player& player, const EquipPlace& at, const std::set<int>& consumed);
/// Moves the forge levels of one piece to another one that can take them all, and has fewer. It gives its own for them.
Outcome inherit(Player& player, const EquipPlace& from, const EquipPlace& to);
/// Consumes a piece to give one of its extra attributes, by its position, to another piece. One stranger is all that a
/// piece takes.
Outcome fuse(Player& player, const EquipPlace& from, const EquipPlace& to, int position);
/// The stranger goes again; what he came from stays lost.
Outcome fuseBack(Player& player, const EquipPlace& at);

// The extra attributes of a piece. Those at the locked positions stay as they are.

/// Rolls their amounts again.
Outcome rollExtraAttrs(Player& player, const EquipPlace& at, const std::set<int>& locked);
/// Other attributes take their places.
Outcome recreateExtraAttrs(Player& player, const EquipPlace& at, const std::set<int>& locked);
/// One more of them.
Outcome openExtraAttr(Player& player, const EquipPlace& at);

}  // namespace kx::host
