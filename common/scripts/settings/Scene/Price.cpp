#include "settings/Scene/Price.hpp"

#include "settings/Item/Item.hpp"

namespace kx::settings {

static void closeRange(const char* name, std::optional<int> low, std::optional<int>& high) {
  if (!high) high = low;
  if (high && (!low || *low > *high)) convert::wrongValue(std::string(name) + " has no lower end, or a higher one");
}

void PriceRow::complete() {
  closeRange("money", money, maxMoney);
  closeRange("point", point, maxPoint);
  closeRange("yueliExp", yueliExp, maxYueliExp);
  closeRange("rmb", rmb, maxRmb);
  for (const PriceItem& item : itemInfo.rateInfo)
    if (item.count < 1 || item.rate < 1) convert::wrongValue(fmt::format("item {} has no count or weight", item.id.id));
}

/// A package that an item opens into bears the item's name.
void PriceRow::finish(std::vector<PriceRow>& rows) {
  for (const ItemRow& item : Item)
    item.eachName([&](std::string_view, std::string_view table, int id) {
      if (table != Price.name()) return;
      const auto package = std::ranges::lower_bound(rows, id, {}, &PriceRow::id);
      if (package != rows.end() && package->id == id && package->name.empty()) package->name.shown = item.name;
    });
}

}  // namespace kx::settings
