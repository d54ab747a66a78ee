#pragma once

#include "common_fun/title.hpp"
#include "script/base/sc_item.hpp"
#include "settings/Scene/Price.hpp"

/// Rules for items' parameters that client and server share.
namespace kx::item {

/// The number of keys needed to open one box; 0 for a box without a lock.
int keysFor(const settings::BoxParams& box);

/// The reward package in a box; null if the box's row names none, which is logged as an error.
const settings::PriceRow* packageOf(const settings::BoxParams& box, int typeId);

/// Whether the player has reached the title's level already.
bool hasTitle(const settings::TitleParams& title, const common_fun::TitleRecord& record);

/// Whether the name is taken is checked on the server only.
sc_item::Check checkNewName(const Value& name, bool isServer);

}  // namespace kx::item
