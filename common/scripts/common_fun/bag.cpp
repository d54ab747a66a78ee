#include "common_fun/bag.hpp"

#include "global/BagCount.hpp"
#include "settings/Item/Item.hpp"

namespace kx::common_fun {

using global::BagCount;
using global::PrizeEntry;

int getBagMaxGrid(int idx) {
  const auto* expansion = BagCount::AddCount.find(std::min(idx, BagCount::AddCount.last()));
  return BagCount::InitBagCount + (expansion ? expansion->Count : 0);
}

static double sumOf(std::span<const PrizeEntry> items, std::optional<int> settings::ItemRow::*worth) {
  double sum = 0;
  for (const auto& [typeId, count] : items) {
    if (count < 1) throw Error("nobody has " + std::to_string(count) + " of an item");
    sum += (settings::Item[typeId].*worth).value_or(0) * double(count);
  }
  return sum;
}

double getWuxuePoint(std::span<const PrizeEntry> items) { return sumOf(items, &settings::ItemRow::point); }

double getGoldenCopiesPoint(std::span<const PrizeEntry> items) {
  return sumOf(items, &settings::ItemRow::goldenCopiesPoint);
}

}  // namespace kx::common_fun
