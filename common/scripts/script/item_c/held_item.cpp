/*
 * Looks up items in the client's bag data and turns a slot into the type and count that the
 * derived script's `check` judges. Nothing here changes the bag.
 */
#include "script/item_c/held_item.hpp"

#include "base/data_mgr.hpp"

namespace kx::item_c {

using sc_item::numberOf;

/// The item bag, from slot to item.
static RecordRef itemBag() {
  Record* bag = data_mgr::get("bag_infor")->get(code(BagType::Item)).record();
  // An empty record stands in for a missing bag, so callers can dereference the result without a
  // test.
  return bag == nullptr ? record() : RecordRef(bag);
}

int getBagPropCount(int typeId) {
  int count = 0;
  const RecordRef bag = itemBag();
  // One type can fill several slots, so stacks of 5 and 3 give 8.
  for (const auto& [slot, item] : *bag)
    if (const Record* entry = item.record(); entry != nullptr && numberOf(entry->get("typeId")) == typeId)
      count += numberOf(entry->get("count"));
  return count;
}

Check HeldItem::isCanUse(int idx, const Value& /*choice*/) const {
  const RecordRef bag = itemBag();
  const Record* item = bag->get(idx).record();
  if (item == nullptr) return {eopr::UseItemLess};
  return check({numberOf(item->get("typeId")), numberOf(item->get("count"))});
}

void HeldItem::sendUseItem(int idx, int count, const Value& choice) const {
  send({{"index", idx}, {"count", count}, {"args", sc_item::argsOf(choice)}});
}

}  // namespace kx::item_c
