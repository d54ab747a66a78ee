/*
 * Works out bag sizes, the slots that reward packages can need in the worst case, and the point
 * value of items. For the packages, all entries are pooled by item, `gridsOf` tells the slots for
 * each number of draws of one item, and `getPriceMaxGrid` then divides the draws among the items.
 */
#include "common_fun/bag.hpp"

#include "global/BagCount.hpp"
#include "platform/player.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"

namespace kx::common_fun {

using global::BagCount;
using global::PrizeEntry;

int getBagMaxGrid(int idx) {
  // Beyond the last expansion, the last one applies. An `idx` without a row leaves the initial
  // size.
  const auto* expansion = BagCount::AddCount.find(std::min(idx, BagCount::AddCount.last()));
  return BagCount::InitBagCount + (expansion ? expansion->Count : 0);
}

/// The most slots that an item can take, by the number of draws that yield it. `counts` are those of its pool entries;
/// each can be drawn once, or again and again if `isCopy`.
static std::vector<int> gridsOf(int itemId, std::vector<int>& counts, int draws, bool isCopy,
                                const platform::Player& plr) {
  // The largest counts come first, so the running total is the worst case: counts of 3 and 5 give
  // 5 units after one draw and 8 after two.
  std::ranges::sort(counts, std::greater());
  const std::size_t most = isCopy ? draws : std::min<std::size_t>(draws, counts.size());
  std::vector<int> grids{0};
  for (int units = 0; grids.size() <= most;) {
    units += isCopy ? counts.front() : counts[grids.size() - 1];
    grids.push_back(plr.getNeedSpace(itemId, units));
  }
  return grids;
}

int getPriceMaxGrid(const std::vector<const settings::PriceRow*>& packages, const platform::Player& plr) {
  std::map<int, std::vector<int>> pool;
  int allDraws = 0;
  bool isCopy = false;
  for (const settings::PriceRow* package : packages) {
    if (package->itemRate <= 0 || package->numRate.rateInfo.empty()) continue;
    for (const settings::PriceItem& entry : package->itemInfo.rateInfo) pool[entry.id].push_back(entry.count);
    allDraws += package->numRate.rateInfo.rbegin()->first;
    // One package with `isCopy` makes the entries of all packages repeatable, which can only raise
    // the estimate.
    isCopy |= package->isCopy;
  }
  std::vector<int> most(allDraws + 1);  // by the number of draws
  for (auto& [itemId, counts] : pool) {
    const std::vector<int> grids = gridsOf(itemId, counts, allDraws, isCopy, plr);
    // `draws` must run downwards: `most[draws - own]` then still excludes this item, so its draws
    // aren't counted twice. Since `most` starts as zeros, each element covers up to that many
    // draws.
    for (int draws = allDraws; draws > 0; --draws)
      for (int own = std::min(draws, static_cast<int>(grids.size()) - 1); own > 0; --own)
        most[draws] = std::max(most[draws], most[draws - own] + grids[own]);
  }
  return most.back();
}

static double sumOf(std::span<const PrizeEntry> items, std::optional<int> settings::ItemRow::*worth) {
  double sum = 0;
  for (const auto& [typeId, count] : items) {
    if (count < 1) throw Error("an item's count must be positive, not " + std::to_string(count));
    // An item without such a worth adds nothing. The product is formed as a double, so large
    // counts don't overflow an int.
    sum += (settings::Item[typeId].*worth).value_or(0) * double(count);
  }
  return sum;
}

double getWuxuePoint(std::span<const PrizeEntry> items) { return sumOf(items, &settings::ItemRow::point); }

double getGoldenCopiesPoint(std::span<const PrizeEntry> items) {
  return sumOf(items, &settings::ItemRow::goldenCopiesPoint);
}

}  // namespace kx::common_fun
