#include "host/player/equipment.hpp"

#include "base/layer.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemAttrsRate.hpp"

namespace kx::host {

static int roll(int least, int most) { return static_cast<int>(Layer::current().random().between(least, most)); }

static int rollCount(const settings::AddAttrNumRate& counts) {
  if (counts.allRate == 0) return 0;
  int left = roll(1, counts.allRate);
  for (const auto& [count, weight] : counts.rates)
    if ((left -= weight) <= 0) return count;
  return 0;
}

/// Different attributes of the pool. Each lies in the part of its range that belongs to its position.
static common_fun::EquipAttrs rollAddAttrs(const settings::ItemRow& row) {
  const auto* pool = settings::ItemAttrs.find({row.limitLv.value(), row.quality, row.equipPoint.value()});
  if (pool == nullptr) return {};
  common_fun::EquipAttrs made;
  std::vector<settings::ExtraAttr> left = pool->attrs;
  const int count = rollCount(row.addAttrNumRate);
  for (int position = 1; position <= count && !left.empty(); ++position) {
    const auto drawn = left.begin() + roll(0, static_cast<int>(left.size()) - 1);
    const settings::ItemAttrsRateRow& part = settings::ItemAttrsRate[{*row.limitLv, row.quality, position}];
    const int value = drawn->min + (drawn->max - drawn->min) * roll(part.min, part.max) / 1000;
    made.push_back({drawn->id, double(value)});
    left.erase(drawn);
  }
  return made;
}

BagItem newItem(int typeId) {
  BagItem made{.typeId = typeId};
  const settings::ItemRow* row = settings::Item.find(typeId);
  if (row == nullptr || !row->equipPoint) return made;
  for (const auto& [attr, range] : row->attrs) made.attrs.push_back({attr, double(roll(range.min, range.max))});
  made.addAttrs = rollAddAttrs(*row);
  return made;
}

}  // namespace kx::host
