#pragma once

#include "common_fun/title.hpp"
#include "script/base/sc_item.hpp"
#include "settings/Scene/Price.hpp"

/// What client and server alike make of an item's parameters.
namespace kx::item {

/// How many keys opening one box takes; 0 for a box without a lock.
int keysFor(const settings::BoxParams& box);

/// The reward package in a box; nothing, with an error line, where its row names none.
const settings::PriceRow* packageOf(const settings::BoxParams& box, int typeId);

/// Whether the player has reached the title's level already.
bool hasTitle(const settings::TitleParams& title, const common_fun::TitleRecord& record);

/// Only the server knows which names are taken.
sc_item::Check checkNewName(const Value& name, bool isServer);

}  // namespace kx::item
