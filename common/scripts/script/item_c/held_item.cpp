#include "script/item_c/held_item.hpp"

#include "base/data_mgr.hpp"

namespace kx::item_c {

static int numberIn(const Record& entry, std::string_view field) {
  const double* number = entry.get(field).number();
  return number == nullptr ? 0 : static_cast<int>(*number);
}

/// The item bag, from slot to item.
static RecordRef itemBag() {
  Record* bag = data_mgr::get("bag_infor")->get(code(BagType::Item)).record();
  return bag == nullptr ? record() : RecordRef(bag);
}

int getBagPropCount(int typeId) {
  int count = 0;
  const RecordRef bag = itemBag();
  for (const auto& [slot, item] : *bag)
    if (const Record* entry = item.record(); entry != nullptr && numberIn(*entry, "typeId") == typeId)
      count += numberIn(*entry, "count");
  return count;
}

Check HeldItem::isCanUse(int idx, const Value& /*choice*/) const {
  const RecordRef bag = itemBag();
  const Record* item = bag->get(idx).record();
  if (item == nullptr) return {eopr::UseItemLess};
  return check({numberIn(*item, "typeId"), numberIn(*item, "count")});
}

void HeldItem::sendUseItem(int idx, int count, const Value& choice) const {
  send({{"index", idx}, {"count", count}, {"args", sc_item::argsOf(choice)}});
}

}  // namespace kx::item_c
