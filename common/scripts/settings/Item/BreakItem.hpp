#pragma once

#include "consts/egame.hpp"

#include <vector>

namespace kx::settings {

struct ItemRow;

bool isBreakItem(const ItemRow& item);

/// The counterpart of a white break item in another quality.
constexpr int breakItemIn(egame::Quality quality, int white) { return white + 100 * (code(quality) - 1); }

/// Completes the break items, whose rows contain only a name and a line about the book, and adds a fragment for each. A
/// fragment can have a row with another name.
void completeBreakItems(std::vector<ItemRow>& items);

}  // namespace kx::settings
