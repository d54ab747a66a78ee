#include "common_fun/bag.hpp"

#include "global/BagCount.hpp"
#include "platform/player.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"

#include <numeric>

namespace kx::common_fun {

using global::BagCount;
using global::PrizeEntry;

int getBagMaxGrid(int idx) {
  const auto* expansion = BagCount::AddCount.find(std::min(idx, BagCount::AddCount.last()));
  return BagCount::InitBagCount + (expansion ? expansion->Count : 0);
}

/// The most units that so many draws bring of one item, whose entries in the pool hold these counts.
static int mostUnits(std::span<const int> counts, int draws, bool isCopy) {
  if (isCopy) return draws * counts.front();
  const auto taken = std::min(counts.size(), static_cast<std::size_t>(draws));
  return std::accumulate(counts.begin(), counts.begin() + taken, 0);
}

int getPriceMaxGrid(const settings::PriceRow& package, const platform::Player& plr) {
  if (package.itemRate <= 0 || package.numRate.rateInfo.empty()) return 0;
  std::map<int, std::vector<int>> pool;
  for (const settings::PriceItem& entry : package.itemInfo.rateInfo) pool[entry.id].push_back(entry.count);
  const int allDraws = package.numRate.rateInfo.rbegin()->first;
  std::vector<int> most(allDraws + 1);  // by the number of draws
  for (auto& [itemId, counts] : pool) {
    std::ranges::sort(counts, std::greater());
    std::vector<int> grids;
    for (int draws = 0; draws <= allDraws; ++draws)
      grids.push_back(plr.getNeedSpace(itemId, mostUnits(counts, draws, package.isCopy)));
    for (int draws = allDraws; draws > 0; --draws)
      for (int own = 1; own <= draws; ++own) most[draws] = std::max(most[draws], most[draws - own] + grids[own]);
  }
  return most.back();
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
