#pragma once

#include "consts/egame.hpp"

#include <vector>

namespace kx::settings {

struct ItemRow;

bool isBreakItem(const ItemRow& item);

/// What serves the same purpose as a white break item.
constexpr int breakItemIn(egame::Quality quality, int white) { return white + 100 * (code(quality) - 1); }

/// A break item's row says its name and a line about the book; what else it shows goes by its id, its quality and its
/// effect. Each has a fragment, which is added unless a row of its own gives it another name.
void completeBreakItems(std::vector<ItemRow>& items);

}  // namespace kx::settings
