/*
 * Checks the white items listed for a kind's breaks, and builds the slots of one break from them,
 * raised to the wanted quality.
 */
#include "settings/Host/KongfuBreaks.hpp"

#include "settings/Item/BreakItem.hpp"
#include "settings/Item/Item.hpp"

#include <fmt/core.h>

namespace kx::settings {

static constexpr std::size_t kSlots = 4;  // of a break

void KongfuBreaksRow::complete() {
  if (each.size() > kSlots || inTurn.empty())
    convert::wrongValue("each can have at most 4 items, and inTurn needs one or more");
  for (const std::vector<Id<"Item">>* items : {&each, &inTurn})
    for (const int id : *items)
      if (const ItemRow* item = Item.find(id); !item || !isBreakItem(*item) || item->quality != egame::Quality::White)
        convert::wrongValue(fmt::format("{} is no white break item", id));
}

KongfuBreak KongfuBreaksRow::at(egame::Quality quality, int turn) const {
  std::vector<Id<"Item">> items = each;
  // Each turn starts where the previous one stopped. With one item in `each` and four in `inTurn`,
  // turn 2 starts at 6 and takes the items at 2, 3 and 0.
  for (std::size_t next = turn * (kSlots - each.size()); items.size() < kSlots; ++next)
    items.push_back(inTurn[next % inTurn.size()]);
  for (Id<"Item">& item : items) item.id = breakItemIn(quality, item);
  return {items};
}

}  // namespace kx::settings
