#pragma once

#include <vector>

namespace kx::settings {

struct ItemRow;

/// What can be gained somewhere is shown by placeholders: one stands for any equipment, or weapon, of a tier and
/// colour, or for any fragment of a book of a tier and kind.
void addPlaceholders(std::vector<ItemRow>& items);

}  // namespace kx::settings
