#pragma once

#include "script/base/sc_item.hpp"

/// Checks a use against the player's real data, and carries it out.
namespace kx::item_s {

using elog::LogItem;
using platform::Player;
using sc_item::Check;
using sc_item::CScItem;
using sc_item::Used;
using sc_item::With;

/// The reasons logged for an item's rewards.
inline constexpr Player::PriceReasons kUseItemGet{elog::LogMoney::UseItemGet, elog::LogPoint::UseItemGet,
                                                  LogItem::UseItemGet};

/// The base of scripts that consume one unit of the item per use.
class UsedItem : public CScItem {
 public:
  using CScItem::CScItem;
  using CScItem::isCanUse;
  Check isCanUse(int idx, const Player& plr, const Value& choice = {}) const final;
  Used useItem(Player& plr, int idx, const Value& choice = {}) const final;

 protected:
  virtual Check check(const Player&, int /*typeId*/, const Value& /*choice*/) const { return {}; }
  virtual Used use(Player& plr, int typeId, const Value& choice) const = 0;
};

}  // namespace kx::item_s
