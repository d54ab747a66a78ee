#pragma once

#include "script/base/sc_item.hpp"

/// Checks a use against the client's copy of the player's data, and requests it from the server.
namespace kx::item_c {

using egame::BagType;
using platform::Player;
using sc_item::Check;
using sc_item::CScItem;
using sc_item::With;

/// The number of units of an item in the item bag.
int getBagPropCount(int typeId);

/// The base of scripts whose items are used from their slot, up to the whole stack at once.
class HeldItem : public CScItem {
 public:
  using CScItem::CScItem;
  using CScItem::isCanUse;
  Check isCanUse(int idx, const Value& choice = {}) const final;
  void sendUseItem(int idx, int count, const Value& choice = {}) const override;

 protected:
  virtual Check check(const Player::Item& item) const { return {.count = item.count}; }
};

}  // namespace kx::item_c
