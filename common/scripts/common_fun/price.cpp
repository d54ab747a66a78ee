/*
 * Rolls reward rows into packages and merges reports of received rewards. Currencies are rolled
 * first, each on its own. Items then come either from the host's pseudo-random service or from a
 * chance roll, a drawn number of draws and a weighted pool. All rolls made here use the current
 * layer's random generator.
 */
#include "common_fun/price.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "platform/rewards.hpp"
#include "settings/Scene/Price.hpp"

#include <boost/container/small_vector.hpp>

namespace kx::common_fun {

using settings::PriceDraws;
using settings::PriceItem;
using settings::PriceRow;

void PriceBlock::add(const PriceBlock& more) {
  // An amount absent on both sides stays absent, so "nothing" remains distinct from 0.
  for (const auto amount :
       {&PriceBlock::money, &PriceBlock::rmb, &PriceBlock::point, &PriceBlock::yueliExp, &PriceBlock::energy})
    if (more.*amount) this->*amount = (this->*amount).value_or(0) + *(more.*amount);
  for (const auto& [itemId, units] : more.item) {
    item[itemId].get += units.get;
    item[itemId].noGet += units.noGet;
  }
  for (const auto& [slot, units] : more.getItem) getItem[slot] += units;
}

static int roll(int low, int high) { return static_cast<int>(Layer::current().random().between(low, high)); }

static std::optional<int> rollAmount(std::optional<int> least, std::optional<int> most) {
  // Without a minimum there is no amount, even if a maximum is set. Without a maximum the amount
  // is fixed at the minimum.
  if (!least) return {};
  return roll(*least, most.value_or(*least));
}

static int rollDraws(const PriceDraws& draws) {
  // The keys are numbers of draws and the values their weights.
  const auto drawn = Layer::current().random().pick(draws.rateInfo, draws.allRate, &std::pair<const int, int>::second);
  return drawn == draws.rateInfo.end() ? 0 : drawn->first;
}

/// Draws from the pool, without replacement unless the row has `isCopy`.
static void drawItems(const PriceRow& row, std::map<int, int>& items) {
  const auto& entries = row.itemInfo.rateInfo;
  // A copy, because drawn entries are erased.
  boost::container::small_vector<PriceItem, 80> pool(entries.begin(), entries.end());
  int total = row.itemInfo.allRate;
  for (int draws = rollDraws(row.numRate); draws > 0 && total > 0; --draws) {
    const auto drawn = Layer::current().random().pick(pool, total, &PriceItem::rate);
    items[drawn->id] += drawn->count;
    if (row.isCopy) continue;
    // The total must shrink with the pool to stay the sum of its rates: after drawing a rate of 30
    // from 50, 30 and 20, it is 70. At 0 the loop ends, even with draws left.
    total -= drawn->rate;
    pool.erase(drawn);
  }
}

PriceInfo getPriceInfo(int priceId, std::optional<std::int64_t> pseudo_playerId) {
  const PriceRow* row = settings::Price.find(priceId);
  if (row == nullptr) {
    log::error("奖励表id:%d不存在!", priceId);
    return {};
  }
  PriceInfo price;
  price.money = rollAmount(row->money, row->maxMoney);
  price.rmb = rollAmount(row->rmb, row->maxRmb);
  price.point = rollAmount(row->point, row->maxPoint);
  price.yueliExp = rollAmount(row->yueliExp, row->maxYueliExp);
  // The service replaces the whole item roll, including `itemRate`. Otherwise `itemRate` is in
  // thousandths, so 250 gives items in a quarter of the rolls.
  if (row->pseudoRandom && pseudo_playerId) {
    hostService(&Services::pseudoRandomMgr).chapterRandom(*pseudo_playerId, priceId, price.item);
  } else if (row->itemRate > 0 && row->numRate.allRate > 0 && row->itemInfo.allRate > 0 &&
             roll(1, 1000) <= row->itemRate) {
    drawItems(*row, price.item);
  }
  return price;
}

}  // namespace kx::common_fun
