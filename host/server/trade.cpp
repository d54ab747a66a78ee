/*
 * Turns a player's items and currencies into others: it sells and resolves items, composes and
 * casts needles, and runs the shops. Requests name only slots, items and amounts; prices, products
 * and currencies are looked up in the tables. Lists of slots are worked through one by one against
 * the current bag, while the proceeds are added up and handed over once after the loop. The stock
 * of a shop is not stored: `buy` notes what the player has bought today, and `buy` and `stockFor`
 * subtract that from the offer.
 */
#include "host/server/trade.hpp"

#include "base/layer.hpp"
#include "common_fun/bag.hpp"
#include "common_fun/shop.hpp"
#include "global/GameSet.hpp"
#include "global/Plaster.hpp"
#include "global/Sell.hpp"
#include "host/server/routines.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/Needle.hpp"

#include <fmt/core.h>

#include <ranges>

namespace kx::host {

using namespace egame;
using elog::LogItem;
using global::GameSet;
using settings::ItemRow;

/// The items in a slot; null if it is empty, or if they have no row any more.
static const BagItem* itemsIn(const Player& player, int slot) {
  // After a result that isn't null, callers can look up the row with `settings::Item[...]`.
  // `sellItems` doesn't use this function, so that items without a row can still be sold, for
  // nothing.
  const BagItem* held = player.findItem(BagType::Item, slot);
  return held != nullptr && settings::Item.find(held->typeId) != nullptr ? held : nullptr;
}

constexpr Player::PriceReasons kTrade{{}, {}, LogItem::Trade};

static Outcome give(Player& player, const std::map<int, int>& items) { return player.give({.item = items}, kTrade); }

// Selling and resolving

Outcome sellItems(Player& player, const std::vector<SellItem>& items) {
  double silver = 0;
  for (const SellItem& sold : items) {
    // Looked up anew for each entry, so a slot that is listed twice is tested the second time
    // against what the first sale has left.
    const BagItem* held = player.findItem(BagType::Item, sold.idx);
    if (held == nullptr) return {eopr::UseItemLess};
    if (sold.count < 1 || sold.count > held->count) return {eopr::UseItemNumLess};
    const ItemRow* row = settings::Item.find(held->typeId);
    const int price = row == nullptr ? 0 : row->price;
    // A negative price marks an item that can't be sold. `row` isn't null here, because a missing
    // row gives the price 0.
    if (price < 0) return {results::ItemNoSell, {row->name}};
    // The price of a piece also depends on its level.
    silver += global::Sell::getSellFrogeEquipPrice(price, held->lv) * sold.count;
    // `held` is read-only, so the reduced stack is made as a copy and stored in the same slot.
    BagItem left = *held;
    left.count -= sold.count;
    player.setItem(BagType::Item, sold.idx, left, LogItem::Trade);
  }
  player.earn(GameSet::moneyItemId, silver, LogItem::Trade);
  return {.more = {{"money", silver}}};
}

Outcome resolveItems(Player& player, const std::vector<int>& slots) {
  double points = 0;
  int resolved = 0, shards = 0;
  for (const int slot : slots) {
    const BagItem* held = itemsIn(player, slot);
    if (held == nullptr) return {eopr::UseItemLess};
    // Copied before `setItem` empties the slot, because `held` may not describe these items
    // afterwards.
    const int count = held->count;
    const ItemRow& row = settings::Item[held->typeId];
    player.setItem(BagType::Item, slot, {}, LogItem::Trade);
    // Needles (`Plaster`) become shards, at a rate set by their quality; other items become
    // points. 3 needles at 4 shards each give 12 shards. An item worth less than 1 point can't be
    // resolved.
    if (row.class_ == ItemType::Plaster)
      shards += count * global::Plaster::ResolveGetNum[code(row.quality)];
    else if (row.point.value_or(0) < 1)
      return {results::ItemNoResolve, {row.name}};
    else
      points += common_fun::getWuxuePoint(std::array{global::PrizeEntry{row.id, count}});
    // Counts single items, not slots.
    resolved += count;
  }
  // With no shards there is nothing to give, and an entry with the count 0 is avoided.
  if (shards > 0)
    if (Outcome given = give(player, {{global::Plaster::PlasterId, shards}}); !given.isOk()) return given;
  player.earn(GameSet::pointItemId, points, LogItem::Trade);
  return {.more = {{"getNum", resolved}, {"point", points}}};
}

// Composing and casting

/// What a needle of this quality costs: needles of the quality below it (or shards), and silver.
static std::vector<settings::ItemCost> needleCost(int of, Quality made) {
  using global::Plaster;
  // Both amounts go by the quality that is made, not by that of the material `of`. This lets
  // `cast` use the same table with shards as the material.
  return {{of, Plaster::ComposeNeedNum[code(made)]}, {GameSet::moneyItemId, Plaster::ComposeNeedMoney[code(made)]}};
}

// Each listed slot stands for one product. It only tells which item to use: the material is paid
// by type and may come from other slots.
Outcome compose(Player& player, const std::vector<int>& slots) {
  std::map<int, int> made;
  for (const int slot : slots) {
    const BagItem* held = itemsIn(player, slot);
    if (held == nullptr) return {eopr::UseItemLess};
    const ItemRow& row = settings::Item[held->typeId];
    // `comId` goes before `produceId`; 0 means that nothing can be made of the item.
    const int product = row.comId ? row.comId->id : row.produceId ? row.produceId->id : 0;
    const int needNum = row.needNum.value_or(0);
    // `needNum` is required only for the way through `produceId`. With `comId` the amount comes
    // from `needleCost`.
    if (product < 1 || (!row.comId && needNum < 1)) return {results::ItemNoCompose, {row.name}};
    // Counts the type in the whole bag. The test comes before `pay` so that the refusal can name
    // the item and the number needed.
    if (!row.comId && player.getItemCountByTypeId(row.id) < needNum)
      return {results::FragmentLess, {row.name, needNum}};
    const Outcome paid =
        player.pay(row.comId ? needleCost(row.id, settings::Item[product].quality)
                             : std::vector<settings::ItemCost>{{row.id, needNum}},
                   LogItem::Trade);
    if (!paid.isOk()) return paid;
    // Equal products are added up: two slots that lead to the same item give it with the count 2.
    ++made[product];
  }
  return give(player, made);
}

/// A needle of random kind and quality. The rates of the qualities add up to 10,000.
static int rollNeedle() {
  // `roll` includes both ends, hence the - 1.
  const int kind = roll(0, static_cast<int>(settings::Needle.size()) - 1);
  // The needles of one kind are expected to have consecutive ids, beginning with the white one.
  // The range ends before `white + code(Quality::Red)`.
  const int white = settings::Needle.begin()[kind].firstItem();
  // A needle without a rate counts as 0, so it adds nothing to the total that `pick` is given.
  const auto rateOf = [](int needle) { return settings::Item[needle].comRate.value_or(0); };
  return *Layer::current().random().pick(std::views::iota(white, white + code(Quality::Red)), 10'000, rateOf);
}

Outcome cast(Player& player, const Casting& request) {
  constexpr int kMaxUnits = 100;
  if (request.classId != ItemType::Plaster || request.count < 1) return {results::ItemNoUse};
  // A larger request is cut down, not refused: for 250 the player pays for 100 and gets 100.
  const int count = std::min(request.count, kMaxUnits);
  std::vector<settings::ItemCost> costs = needleCost(global::Plaster::PlasterId, Quality::White);
  // Each needle costs as much as a white one, whatever quality is rolled for it afterwards.
  for (settings::ItemCost& cost : costs) cost.num *= count;
  if (Outcome paid = player.pay(costs, LogItem::Trade); !paid.isOk()) return paid;
  if (Outcome refusal = player.checkSpace(count); !refusal.isOk()) return refusal;
  std::map<int, int> made;
  // Every needle is rolled on its own, so one casting can give several kinds and qualities.
  for (int left = count; left > 0; --left) ++made[rollNeedle()];
  return Outcome::rolled({{"price", toValue(player.addPrice({.item = made}, kTrade))}});
}

// Shops

int currencyOf(ShopType shop) {
  using enum ShopType;
  switch (shop) {
    case Fight: return GameSet::prestigeItemId;
    case SumPoint: return GameSet::sumpointItemId;
    case Faction: return GameSet::factionpointItemId;
    // A shop type without a case of its own sells for premium currency, which also holds for types
    // added later.
    default: return GameSet::rmbItemId;
  }
}

/// A shop's stock is per player and day.
Outcome buy(Player& player, const ShopBuy& request) {
  // The same item can be on offer in several shops, so the shop is part of the search.
  const auto row = std::ranges::find_if(settings::Shop, [&](const settings::ShopRow& offered) {
    return offered.shopType == request.shopType && offered.itemId == request.itemId;
  });
  if (row == settings::Shop.end()) return {results::ShopNone};
  const common_fun::ShopOffer offer = common_fun::getShopNumPrice(row->id);
  // With an offer of 10 and 7 bought today, 3 can be bought and 4 are refused. The count stands
  // alone on its side, so a huge one can't overflow in a sum.
  if (request.count < 1 || request.count > offer.num - player.getBoughtToday(row->id)) return {results::ShopLess};
  // Multiplied in 64 bits: 50,000 pieces at 50,000 make 2,500,000,000, which does not fit in an
  // `int`.
  const std::int64_t price = std::int64_t{offer.price} * request.count;
  // Has to come before the cast below, which would otherwise change the amount.
  if (price > std::numeric_limits<int>::max())
    return {results::CostLess, {settings::Item[currencyOf(request.shopType)].name, price}};
  Outcome paid = player.pay({{currencyOf(request.shopType), static_cast<int>(price)}}, LogItem::Trade);
  if (!paid.isOk()) return paid;
  // Noted by the row and not by the item, so each offer has a stock of its own.
  player.noteBought(row->id, request.count);
  return give(player, {{row->itemId, request.count}});
}

std::map<ShopType, RecordRef> stockFor(const Player& player) {
  std::map<ShopType, RecordRef> shops;
  for (const settings::ShopRow& row : settings::Shop) {
    // Can be negative if the offer is now smaller than what was bought earlier today; the response
    // then shows 0.
    const int left = common_fun::getShopNumPrice(row.id).num - player.getBoughtToday(row.id);
    // The first row of a shop creates its list and later rows are appended to it. A shop without
    // rows does not appear in the result.
    const auto shop = shops.try_emplace(row.shopType, record()).first;
    shop->second->append(record({{"id", row.id}, {"num", std::max(left, 0)}}));
  }
  return shops;
}

std::string stockMessageOf(ShopType shop) { return fmt::format("SC_Get{}ShopItemRet", codeName(shop)); }

void addTradeRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_SellItems", operation("SC_SellItemsRet", &sellItems, "money"));
  handler.registerMsgRoutine("CS_ShopBuy", operation("SC_ShopBuyRet", &buy, "result"));
  handler.registerMsgRoutine("CS_ResolveItem", operation("SC_ResolveItemRet", &resolveItems));
  handler.registerMsgRoutine("CS_Compose", operation("SC_ComposeRet", &compose));
  handler.registerMsgRoutine("CS_Casting", operation("SC_CastingRet", &cast));
}

}  // namespace kx::host
