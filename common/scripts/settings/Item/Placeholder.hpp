#pragma once

#include <vector>

namespace kx::settings {

struct ItemRow;

/// Adds the items that represent possible rewards: any equipment or weapon of a tier and colour, or any book fragment
/// of a tier and kind.
void addPlaceholders(std::vector<ItemRow>& items);

}  // namespace kx::settings
