#pragma once

#include "host/player/player.hpp"

namespace kx::host {

/// A new item. A piece of equipment gets its attributes here.
BagItem newItem(int typeId);

}  // namespace kx::host
