#include "host/commands/career.hpp"

#include "global/GameSet.hpp"
#include "global/MenpaiCopies.hpp"
#include "host/player/equipment.hpp"
#include "host/server/gifts.hpp"
#include "host/server/idle.hpp"
#include "host/server/items.hpp"
#include "host/server/kongfu.hpp"
#include "host/server/meridians.hpp"
#include "host/server/store.hpp"
#include "host/server/trade.hpp"
#include "host/services.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Gifts.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/Scene/Scene.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/core.h>

#include <future>
#include <ranges>

namespace kx::host {

using egame::BagType;
using settings::ItemRow;

/// Attempts an operation. Returns whether it succeeded.
template <class... Parts>
static bool attempt(Player& player, Outcome (*run)(Player&, const Parts&...),
                    const std::type_identity_t<Parts>&... request) {
  return player.attempt([&](Player& changed) { return run(changed, request...); }).isOk();
}

// Items

/// Wears the equipment if that makes him stronger, and moves the forge levels over to it.
void Career::tryOn(int slot, egame::EquipPoint point) {
  const EquipPlace at{BagType::Equip, code(point)};
  const BagItem* worn = mPlayer.findItem(at.bagType, at.idx);
  const auto priceOf = [](const BagItem* item) { return settings::Item[item->typeId].price; };
  if (worn != nullptr && priceOf(worn) >= priceOf(mPlayer.findItem(BagType::Item, slot))) return;
  Player tried = mPlayer;
  if (!wear(tried, slot).isOk()) return;
  attempt(tried, inherit, {BagType::Item, slot}, at);
  if (tried.info().fight > mPlayer.info().fight) mPlayer = std::move(tried);
}

/// Forges spare equipment into what he wears. What can't be forged is sold.
void Career::forgeSpares() {
  std::map<int, std::set<int>> spares;  // by what they are forged into
  auto worn = mPlayer.data().equips.begin();
  for (const auto& [slot, item] : mPlayer.data().items) {
    if (!settings::Item[item.typeId].equipPoint) continue;
    if (worn == mPlayer.data().equips.end()) worn = mPlayer.data().equips.begin();
    spares[worn++->first].insert(slot);
  }
  for (const auto& [point, slots] : spares) {
    if (attempt(mPlayer, forge, {BagType::Equip, point}, slots)) continue;
    std::vector<SellItem> sold;
    for (const int slot : slots) sold.push_back({slot, mPlayer.findItem(BagType::Item, slot)->count});
    attempt(mPlayer, sellItems, sold);
  }
}

void Career::useItems() {
  std::vector<int> knownBooks;
  const auto items = mPlayer.data().items;
  for (const auto& [slot, item] : items) {
    const ItemRow& row = settings::Item[item.typeId];
    if (row.equipPoint) {
      tryOn(slot, *row.equipPoint);
    } else if (row.produceId) {
      for (int sets = item.count / std::max(1, row.needNum.value_or(1)); sets > 0; --sets)
        attempt(mPlayer, compose, {slot});
    } else if (row.kongfuId && mPlayer.findKongfu(*row.kongfuId) != nullptr) {
      knownBooks.push_back(slot);
    } else if (row.scriptId || row.kongfuId) {
      useItem(mPlayer, {.index = slot, .count = item.count, .args = record({{1, 1}})});  // the first choice
    }
  }
  if (!knownBooks.empty()) attempt(mPlayer, resolveItems, knownBooks);
  forgeSpares();
}

// Kung fu, acupoints and gifts

/// Uses the best casting kung fu of each kind first, since casts take no time, then the best striking ones.
static void useTheBest(Player& player) {
  std::vector<int> slots, used;
  for (const auto& [slot, learned] : player.data().kongfu) slots.push_back(slot);
  std::ranges::stable_sort(slots, {}, [&](int slot) {
    const settings::KongfuRow& row = settings::Kongfu[player.getKongfu(slot)->typeId];
    return std::pair(egame::strikes(row.attrType), -code(row.quality));
  });
  for (const int slot : slots) {
    used.push_back(slot);
    if (!attempt(player, setUseKongfu, used)) used.pop_back();
  }
}

void Career::buy(int itemId, int count) {
  for (const settings::ShopRow& article : settings::Shop)
    if (article.itemId == itemId)
      while (mPlayer.getItemCountByTypeId(itemId) < count &&
             attempt(mPlayer, host::buy, {article.shopType, itemId, 1})) {}
}

void Career::learnMoves(int slot) {
  do {
    const LearnedKongfu& learned = *mPlayer.getKongfu(slot);
    const auto& moves = settings::Kongfu[learned.typeId].action;
    if (static_cast<std::size_t>(learned.skillLv) >= moves.size()) return;
    const settings::ActionRow& next = settings::Action[moves[learned.skillLv]];
    if (learned.lv < next.needLv) return;
    for (const auto& [bookId, num] : next.needInfo) buy(bookId, num);
  } while (attempt(mPlayer, comprehend, {slot}));
}

/// Trains the kung fu with the fewest moves first, because their next moves are the cheapest.
void Career::study() {
  for (const settings::MenPaiKongfuRow& taught : settings::MenPaiKongfu)
    if (taught.class_ == mPlayer.info().class_ && mPlayer.findKongfu(taught.kongfuId) == nullptr)
      attempt(mPlayer, learnFromSect, {taught.class_, taught.position});
  useTheBest(mPlayer);
  std::vector<int> used = mPlayer.info().useKongfuList;
  std::ranges::stable_sort(used, {}, [&](int slot) { return mPlayer.getKongfu(slot)->skillLv; });
  for (const int slot : used) {
    attempt(mPlayer, addKongfuLv, {slot, RaiseType::Most});
    learnMoves(slot);
    for (int at = 1; at <= 6; ++at) attempt(mPlayer, addBreachItem, {slot, at});
    attempt(mPlayer, breach, {slot});
  }
}

/// Spends the remaining silver.
void Career::raiseRealms() {
  const std::vector<int> used = mPlayer.info().useKongfuList;
  for (const int slot : used) attempt(mPlayer, raiseRealm, {slot});
}

void Career::openAcupoints() {
  for (const settings::MeridianRow& meridian : settings::Meridian) {
    attempt(mPlayer, startMeridian, {meridian.id});
    const auto started = mPlayer.data().meridianInfo.find(meridian.id);
    if (started == mPlayer.data().meridianInfo.end()) return;
    const auto& acupoints = settings::AcupointServer[meridian.id].acupoints;
    if (started->second.size() == acupoints.size()) continue;
    const int next = acupoints[started->second.size()].id;
    attempt(mPlayer, openAcupoint, {next});
    return;
  }
}

/// Buys a box of needles for the first empty acupoint. The shop has one kind for attributes, and one for the rest.
void Career::buyNeedles() {
  constexpr int kForAttributes = 1, kAttributes = 95410001, kAllSorts = 95410017;
  for (const auto& [meridian, acupoints] : mPlayer.data().meridianInfo)
    for (const auto& [id, acupoint] : acupoints)
      if (acupoint.typeId == 0) return buy(settings::Acupoint[id].type == kForAttributes ? kAttributes : kAllSorts, 1);
}

/// Puts the best needles into the acupoints, and converts the rest into shards.
void Career::placeNeedles() {
  const common_fun::MeridianInfo meridians = mPlayer.data().meridianInfo;
  for (const auto& [meridian, acupoints] : meridians)
    for (const auto& [id, acupoint] : acupoints) {
      egame::Quality best{};
      if (acupoint.typeId != 0) best = settings::Item[acupoint.typeId].quality;
      int chosen = 0;
      for (const auto& [slot, item] : mPlayer.data().items) {
        const ItemRow& needle = settings::Item[item.typeId];
        if (needle.effectType != settings::Acupoint[id].type || needle.quality <= best) continue;
        best = needle.quality;
        chosen = slot;
      }
      if (chosen != 0) useItem(mPlayer, {.index = chosen, .desIdx = id});
    }
  std::vector<int> left;
  for (const auto& [slot, item] : mPlayer.data().items)
    if (settings::Item[item.typeId].class_ == egame::ItemType::Plaster) left.push_back(slot);
  if (!left.empty()) attempt(mPlayer, resolveItems, left);
}

void Career::takeGifts() {
  const PlayerInfo& info = mPlayer.info();
  attempt(mPlayer, signIn, {});
  for (const settings::FightGiftRow& gift : settings::FightGift)
    if (info.fight >= gift.needFight && !info.fightGift.contains(gift.id)) attempt(mPlayer, takeFightGift, {gift.id});
  for (const settings::LvGiftRow& gift : settings::LvGift)
    if (info.yueliLv >= gift.needLv && !info.lvGift.contains(gift.id)) attempt(mPlayer, takeLvGift, {gift.id});
}

/// Moves to the most rewarding idle scene.
void Career::meetPeople() {
  meetEvents(mPlayer);
  for (const settings::SceneRow& scene : settings::Scene)
    if (scene.type == 1 && scene.lv == mPlayer.info().lv) return void(chooseScene(mPlayer, {scene.id}));
}

void Career::grow() {
  mPlayer.passTime();
  meetPeople();
  takeGifts();
  useItems();
  study();
  openAcupoints();
  buyNeedles();
  placeNeedles();
  raiseRealms();
}

// Battles

int Career::nextLevel(int from) const {
  int levelId = from;
  while (mPlayer.getChapter(levelId).isPass) ++levelId;
  return settings::Chapter.find(levelId) == nullptr ? 0 : levelId;
}

/// Fights a battle. Returns whether he could enter and has won.
bool Career::wins(const StartChapter& request) {
  if (!checkChapter(mPlayer, request).isOk()) return false;
  ChapterRun run;
  mPlayer.change([&](Player& changed) { run = runChapter(changed, request); });
  return run.battle.isWin;
}

/// The activities that are always open, and the trial hall of his sect, have a copy for each tier.
void Career::runCopies() {
  const int tier = mPlayer.info().lv;
  for (const settings::DailyActivityRow& activity : settings::DailyActivity)
    if (!activity.openTime)
      while (wins({.id = activity.copiesList[tier - 1], .despairId = activity.id})) {}
  const int hall = global::MenpaiCopies::Copies[mPlayer.info().class_].copies[tier];
  while (wins({.id = hall, .type = code(egame::MapType::Copy)})) {}
}

/// Fights on from a level until he has no energy left, or has lost several times in a row.
void Career::climb(int from, int before) {
  constexpr int kMaxLosses = 3;
  for (int lost = 0; lost < kMaxLosses;) {
    const int next = nextLevel(from);
    if (next == 0 || next >= before || mPlayer.info().energy < settings::Chapter[next].energy) return;
    ++mAttempts[next];
    if (wins({.id = next})) {
      lost = 0;
      grow();
    } else {
      ++lost;
    }
  }
}

void Career::climb(int before) {
  climb(1, std::min(before, settings::kLevels + 1));
  climb(settings::eliteOf(1), before);
}

/// Repeats the levels that pay the items for the next breaks of his kung fu, with at most half of his energy.
void Career::seekBreakItems() {
  const int reserve = mPlayer.info().energy / 2;
  const auto has = [&](const ItemRow& book) {
    const ItemRow* fragment = book.fuseItemId ? &settings::Item[*book.fuseItemId] : nullptr;
    return mPlayer.getItemCountByTypeId(book.id) > 0 ||
           (fragment != nullptr && mPlayer.getItemCountByTypeId(fragment->id) >= fragment->needNum);
  };
  const std::vector<int> used = mPlayer.info().useKongfuList;
  for (const int slot : used) {
    const LearnedKongfu learned = *mPlayer.getKongfu(slot);
    const auto books = breakItemsOf(learned);
    for (std::size_t at = 0; at < books.size(); ++at) {
      if (at < learned.breakSlots.size() && learned.breakSlots[at]) continue;
      const ItemRow& book = settings::Item[books[at]];
      if (book.originInfo.empty()) continue;
      const int levelId = book.originInfo.front().param1;
      while (!has(book) && mPlayer.info().energy > reserve && mPlayer.getChapter(levelId).isPass &&
             wins({.id = levelId})) {}
    }
  }
}

/// Repeats cleared levels, the highest first, because they pay most.
void Career::repeat() {
  const auto& cleared = mPlayer.data().info.chapter;
  std::vector<int> levels;
  for (const auto& [levelId, record] : cleared)
    if (record.isPass) levels.push_back(levelId);
  for (const int levelId : std::views::reverse(levels))
    while (wins({.id = levelId})) {}
}

void Career::rest() {
  seekBreakItems();
  repeat();
  mPlayer.takeNews();
  mClock.time += global::GameSet::MaxEnergy * global::GameSet::EnergyResumeTime;
  grow();
  runCopies();
  grow();
}

int Career::trialsWon(const Player& player, const settings::ChapterRow& level) {
  int won = 0;
  for (int trial = 0; trial < kTrials; ++trial) won += fightLevel(player, level).isWin;
  return won;
}

/// Rests for days until the level is open and he wins most of the trial battles. Returns how many.
int Career::prepareFor(const settings::ChapterRow& level) {
  constexpr int kMaxDays = 1000;
  for (int day = 0; day < kMaxDays; ++day) {
    const int won = checkChapter(mPlayer, {.id = level.id}).isOk() ? trialsWon(mPlayer, level) : 0;
    if (won > kTrials / 2) return won;
    rest();
    if (settings::isElite(level.id)) climb(settings::kLevels + 1);  // the story makes him strong enough
  }
  throw Error(fmt::format("the player can't win level {} within {} days", level.id, kMaxDays));
}

int Career::walkTo(const settings::ChapterRow& level) {
  const int first = settings::isElite(level.id) ? settings::eliteOf(1) : 1;
  for (int next = nextLevel(first); next != 0 && next < level.id; next = nextLevel(first)) {
    prepareFor(settings::Chapter[next]);
    if (wins({.id = next})) grow();
  }
  return prepareFor(level);
}

/// A copy of the player, whose timestamps are moved from the server's time to that of his own layer.
static Player takeAlong(const Player& player, const settings::ChapterRow& level, double now) {
  PlayerData data = player.data();
  data.info.timeEnergy = data.eventTime = now;
  const auto runs = data.info.chapter.find(level.id);
  if (runs != data.info.chapter.end()) runs->second.times.time = now;
  return Player(std::move(data));
}

/// Runs the career in a new layer, because its clock must be set forward.
static int comeToInHisLayer(Player& player, const settings::ChapterRow& level, RestingClock& clock,
                            std::uint64_t seed) {
  HostServices host;
  Store names;
  Services services = host.services();
  services.logger = nullptr;
  services.clock = &clock;
  services.names = &names;
  const Layer layer(services, seed);
  startLayer(true);

  player = takeAlong(player, level, clock.time);
  return Career(player, clock).walkTo(level);
}

int comeTo(Player& player, const settings::ChapterRow& level, RestingClock& clock) {
  const std::uint64_t seed = Layer::current().random().next();
  return std::async(std::launch::async, [&] { return comeToInHisLayer(player, level, clock, seed); }).get();
}

}  // namespace kx::host
