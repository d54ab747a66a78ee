#include "host/player/history.hpp"

#include "host/services.hpp"
#include "platform/rewards.hpp"
#include "settings/Scene/Price.hpp"

namespace kx::host {

/// The history that this thread opened last.
struct Opened {
  OpenHistory* last = nullptr;
};

OpenHistory::OpenHistory(std::int64_t playerId, Waits& waits)
    : mPlayerId(playerId), mWaits(waits), mBefore(std::exchange(state<Opened>().last, this)) {}

OpenHistory::~OpenHistory() { state<Opened>().last = mBefore; }

static std::int64_t draw(std::int64_t low, std::int64_t high) { return Layer::current().random().between(low, high); }

/// The number of draws until the next hit, for a chance of `hits` in `all`: all / hits on average, and always less than
/// twice that.
static int drawWait(std::int64_t hits, std::int64_t all) {
  return static_cast<int>(1 + (draw(0, 2 * (all - hits)) + draw(0, hits - 1)) / hits);
}

/// Draws with a chance of `hits` in `all`. `wait` is kept between draws and starts as 0.
static bool comesNow(int& wait, std::int64_t hits, std::int64_t all) {
  if (wait == 0) wait = drawWait(hits, all);
  return --wait == 0;
}

/// Each outcome has the same frequency as in independent draws, but the waits for the rarer item are more even.
static void draw(const settings::PriceRow& package, int& wait, std::map<int, int>& items) {
  const auto& [all, pool] = package.itemInfo;
  const auto [rarer, other] = std::ranges::minmax_element(pool, {}, &settings::PriceItem::rate);
  const auto& [draws, weight] = *package.numRate.rateInfo.begin();
  const std::int64_t one = draws == 1 ? weight : 0;
  const std::int64_t both = (package.numRate.allRate - one) * all;
  const std::int64_t rarerAlone = one * rarer->rate;

  const bool isDue = comesNow(wait, both + rarerAlone, std::int64_t{all} * package.numRate.allRate);
  if (isDue) items[rarer->id] += rarer->count;
  if (!isDue || draw(1, both + rarerAlone) <= both) items[other->id] += other->count;
}

class Histories : public platform::PseudoRandomManager {
  void chapterRandom(std::int64_t playerId, int priceId, std::map<int, int>& items) override {
    const OpenHistory* history = state<Opened>().last;
    if (history == nullptr || history->mPlayerId != playerId)
      throw Error("draw for player " + std::to_string(playerId) + " inside Player::change or Player::attempt only");
    draw(settings::Price[priceId], history->mWaits[priceId], items);
  }
};

std::unique_ptr<platform::PseudoRandomManager> makeHistories() { return std::make_unique<Histories>(); }

}  // namespace kx::host
