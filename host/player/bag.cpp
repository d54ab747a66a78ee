/*
 * Keeps the items a player carries in numbered slots: finds, stacks, adds and removes them, and
 * builds the messages that describe slots. An emptied slot is erased from its map, so the size of
 * the map is the number of used slots. The methods that change slots note them in `mNews.items`
 * and book the change in count for the log. `addItem` gets its slots one by one from `slotFor`;
 * `getNeedSpace` predicts how many empty slots an amount takes.
 */
#include "common_fun/bag.hpp"
#include "host/player/equipment.hpp"
#include "settings/Item/Item.hpp"

#include <limits>

/// A player's bags.
namespace kx::host {

using egame::BagType;

const BagItem* Player::findItem(BagType bag, int slot) const {
  const auto& items = bag == BagType::Equip ? mData.equips : mData.items;
  const auto found = items.find(slot);
  // Kung fu is stored as another type, so that bag yields nothing here, whatever the slot.
  return bag == BagType::Kongfu || found == items.end() ? nullptr : &found->second;
}

std::optional<Player::Item> Player::getItem(BagType bag, int slot) const {
  const BagItem* item = findItem(bag, slot);
  return item == nullptr ? std::nullopt : std::optional(Item{item->typeId, item->count});
}

int Player::getItemCountByTypeId(int itemId) const {
  int count = 0;
  for (const auto& [slot, item] : mData.items)
    if (item.typeId == itemId) count += item.count;
  return count;
}

int Player::getFreeSpace() const {
  return common_fun::getBagMaxGrid(mData.info.expandBagCount) - static_cast<int>(mData.items.size());
}

// A count of 0 empties the slot. The old and the new content are booked separately under the same
// reason, so moving an item between bags adds up to 0 and `writeLog` omits it.
void Player::setItem(BagType bag, int slot, const BagItem& item, elog::LogItem why) {
  auto& items = bag == BagType::Equip ? mData.equips : mData.items;
  const BagItem before = std::exchange(items[slot], item);
  if (item.count == 0) items.erase(slot);
  mNews.items[bag].insert(slot);
  bookItem(before.typeId, -before.count, why);
  bookItem(item.typeId, item.count, why);
  if (bag == BagType::Equip) update();
}

int Player::emptySlot() const {
  if (getFreeSpace() < 1) return 0;
  int slot = 1;
  while (mData.items.contains(slot)) ++slot;
  return slot;
}

/// A slot that can take more of the item, or the first empty slot. 0 if there is none, or if `emptySlots` have to stay
/// empty.
int Player::slotFor(int itemId, int maxCount, int emptySlots) const {
  int empty = 1;
  for (const auto& [slot, item] : mData.items) {
    if (item.typeId == itemId && item.count < maxCount) return slot;
    // Relies on ascending slots: with 1, 2 and 4 in use, `empty` goes to 3 and stays there.
    if (slot == empty) ++empty;
  }
  // A new stack takes a slot itself: with 3 free and 2 to stay empty, one more may be used.
  return getFreeSpace() > emptySlots ? empty : 0;
}

/// How many of an item fit into one slot.
static int maxCountOf(int itemId) {
  const settings::ItemRow* row = settings::Item.find(itemId);
  return row != nullptr && row->maxCount > 0 ? row->maxCount : std::numeric_limits<int>::max();
}

int Player::getNeedSpace(int itemId, int count) const {
  if (isCurrency(itemId)) return 0;
  const int maxCount = maxCountOf(itemId);
  // 64 bits, since `maxCount` may be the largest int and is added below. Example: for 200 units, a
  // maximum of 99 and one stack of 90, 191 are left, which take (191 + 98) / 99 = 2 slots.
  std::int64_t left = count;
  for (const auto& [slot, item] : mData.items)
    if (item.typeId == itemId) left -= std::max(0, maxCount - item.count);
  return left <= 0 ? 0 : static_cast<int>((left + maxCount - 1) / maxCount);
}

std::map<int, int> Player::addItem(int itemId, int count, elog::LogItem why, int emptySlots) {
  const int maxCount = maxCountOf(itemId);
  std::map<int, int> added;
  int left = count;
  while (left > 0) {
    const int slot = slotFor(itemId, maxCount, emptySlots);
    if (slot == 0) break;
    BagItem& item = mData.items.try_emplace(slot, newItem(itemId)).first->second;
    // Fills the slot or uses up `left`, so no slot comes up twice and `added` needs no sum. What
    // doesn't fit is missing from the result and the log.
    const int units = std::min(left, maxCount - item.count);
    item.count += units;
    left -= units;
    added[slot] = units;
    mNews.items[BagType::Item].insert(slot);
  }
  bookItem(itemId, count - left, why);
  return added;
}

void Player::removeItemByTypeId(int itemId, int count, elog::LogItem why) {
  // Checked before anything changes; it also guarantees that the loop below finds enough before
  // the end of the map.
  if (getItemCountByTypeId(itemId) < count)
    throw Error("player " + std::to_string(mData.info.id) + " has fewer than " + std::to_string(count) + " of item " +
                std::to_string(itemId));
  int left = count;
  for (auto entry = mData.items.begin(); left > 0;) {
    auto& [slot, item] = *entry;
    const int units = item.typeId == itemId ? std::min(left, item.count) : 0;
    left -= units;
    item.count -= units;
    if (units > 0) mNews.items[BagType::Item].insert(slot);
    entry = item.count == 0 ? mData.items.erase(entry) : std::next(entry);
  }
  bookItem(itemId, -count, why);
}

// Messages

template <class Item>
static Value entryOf(const ByNumber<Item>& bag, int slot) {
  const auto found = bag.find(slot);
  // A changed slot may have been emptied, and the receiver has to learn that.
  if (found == bag.end()) return record({{"slotIndex", slot}, {"count", 0}});
  const Value entry = toValue(found->second);
  entry.record()->set("slotIndex", slot);
  for (const char* field : {"fused", "mostBreaks"}) entry.record()->set(field, {});  // known to the server only
  return entry;
}

Value Player::itemInfo(const Slots& slots) const {
  const RecordRef bags = record();
  for (const auto& [bag, changed] : slots) {
    const RecordRef entries = record();
    for (const int slot : changed)
      entries->set(slot, bag == BagType::Equip    ? entryOf(mData.equips, slot)
                         : bag == BagType::Kongfu ? entryOf(mData.kongfu, slot)
                                                  : entryOf(mData.items, slot));
    bags->set(code(bag), entries);
  }
  return bags;
}

Value Player::itemInfo() const {
  // Names the bags up front, so that an empty one still gets its record.
  Slots all{{BagType::Equip, {}}, {BagType::Item, {}}, {BagType::Kongfu, {}}};
  for (const auto& [slot, item] : mData.equips) all[BagType::Equip].insert(slot);
  for (const auto& [slot, item] : mData.items) all[BagType::Item].insert(slot);
  for (const auto& [slot, kongfu] : mData.kongfu) all[BagType::Kongfu].insert(slot);
  return itemInfo(all);
}

}  // namespace kx::host
