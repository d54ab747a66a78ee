#include "settings/Host/KongfuBreaks.hpp"

#include "settings/Item/BreakItem.hpp"

namespace kx::settings {

static constexpr std::size_t kSlots = 4;  // of a break

void KongfuBreaksRow::complete() {
  if (each.size() > kSlots || inTurn.empty())
    convert::wrongValue("each can have at most 4 items, and inTurn needs one or more");
}

KongfuBreak KongfuBreaksRow::at(egame::Quality quality, int turn) const {
  std::vector<Id<"Item">> items = each;
  for (std::size_t next = turn * (kSlots - each.size()); items.size() < kSlots; ++next)
    items.push_back(inTurn[next % inTurn.size()]);
  for (Id<"Item">& item : items) item.id = breakItemIn(quality, item);
  return {items};
}

}  // namespace kx::settings
