#pragma once

#include "script/base/sc_item.hpp"

/// What the client checks by its own copy of the player's data, and how it asks the server for the use.
namespace kx::item_c {

using egame::BagType;
using platform::Player;
using sc_item::Check;
using sc_item::CScItem;
using sc_item::With;

/// How many of an item the item bag holds.
int getBagPropCount(int typeId);

/// The base of scripts whose items are used from their slot, as many at once as it holds.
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
