/*
 * Moves currency, items and experience into and out of a player's record. Spending goes through
 * `pay`, which looks at the costs before it takes them; rewards go through `give`, which asks for
 * bag space and then lets `addPrice` apply buffs and hand things out. Both reach `addCurrency` for
 * currencies, where the balance in `mData` changes, the new value is put into `mNews` and the
 * change is booked. Experience takes its own path through `addYueliExp`, because it can raise
 * levels.
 */
#include "base/format.hpp"
#include "base/layer.hpp"
#include "global/GameSet.hpp"
#include "global/YueliLvFunc.hpp"
#include "host/player/player.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Player/YueliLv.hpp"

/// A player's income and expenses.
namespace kx::host {

using egame::ItemAddType;
using elog::LogType;

// Returns a reference, so that `addCurrency` can change the balance through it, while `pay` only
// reads it.
static double& heldOf(PlayerInfo& info, LogType currency) {
  switch (currency) {
    case LogType::Rmb: return info.rmb;
    case LogType::Money: return info.money;
    case LogType::Point: return info.point;
    case LogType::Prestige: return info.prestige;
    case LogType::Energy: return info.energy;
    case LogType::SumPoint: return info.sumInfo.sumPoint;
    default: throw Error(std::string(elog::LogName(currency)) + " is no currency");
  }
}

/// Most currencies have the same name in `PlayerInfo` and in the game log.
void Player::addCurrency(LogType currency, double amount, std::string_view why) {
  double& now = heldOf(mData.info, currency);
  // The check comes before the change, so a throw leaves the balance as it was. Spending down to
  // exactly 0 is allowed.
  if (now + amount < 0)
    throw Error("player " + std::to_string(mData.info.id) + " has too little " + elog::LogName(currency));
  now += amount;
  if (currency == LogType::SumPoint)
    mNews.info["sumInfo"] = toValue(mData.info.sumInfo);
  else
    mNews.info[elog::LogName(currency)] = now;
  if (currency == LogType::Energy) mNews.info["timeEnergy"] = mData.info.timeEnergy;
  book({.stream = currency, .why = why, .change = amount, .now = now});
}

/// The currency that an item represents.
static std::optional<LogType> currencyOf(int itemId) {
  using global::GameSet;
  switch (itemId) {
    case GameSet::rmbItemId: return LogType::Rmb;
    case GameSet::moneyItemId: return LogType::Money;
    case GameSet::pointItemId: return LogType::Point;
    case GameSet::prestigeItemId: return LogType::Prestige;
    case GameSet::energyItemId: return LogType::Energy;
    case GameSet::sumpointItemId: return LogType::SumPoint;
    default: return {};
  }
}

// Checks in a first loop and takes in a second, so that a refusal at the last cost leaves the
// earlier ones untaken.
Outcome Player::pay(const std::vector<settings::ItemCost>& costs, elog::LogItem why) {
  for (const settings::ItemCost& cost : costs) {
    // A negative cost would pass the comparison below and then be paid out: a cost of -5 would add
    // 5.
    if (cost.num < 0) throw Error("a negative cost: " + std::to_string(cost.num));
    const auto currency = currencyOf(cost.id);
    const double held = currency ? heldOf(mData.info, *currency) : getItemCountByTypeId(cost.id);
    if (held < cost.num) return {results::CostLess, {settings::Item[cost.id].name, cost.num}};
  }
  for (const settings::ItemCost& cost : costs) {
    // A cost of 0 would otherwise be booked as a change of nothing.
    if (cost.num == 0) continue;
    if (const auto currency = currencyOf(cost.id))
      addCurrency(*currency, -cost.num, codeName(why));
    else
      removeItemByTypeId(cost.id, cost.num, why);
  }
  return {};
}

// Experience has an item id too, but `currencyOf` doesn't know it, since it has no balance that
// `addCurrency` could change.
bool Player::isCurrency(int itemId) { return itemId == global::GameSet::yueliItemId || currencyOf(itemId); }

// Adds the amount as it is, without the buffs that `raised` applies. For a currency, an amount of
// 0 or less is ignored; experience is passed on unchecked.
void Player::earn(int currencyItemId, double amount, elog::LogItem why) {
  if (currencyItemId == global::GameSet::yueliItemId) return addYueliExp(amount);
  const auto currency = currencyOf(currencyItemId);
  if (!currency) throw Error("item " + std::to_string(currencyItemId) + " is no currency");
  if (amount > 0) addCurrency(*currency, amount, codeName(why));
}

void Player::noteLogin() {
  // Only the first login of a day counts towards the title, so later ones must leave before the
  // time is renewed.
  if (isToday(mData.loginTime)) return;
  mData.loginTime = now();
  updateTitleInfo(egame::TitleType::LoginDay, 1);
}

int Player::getBoughtToday(int shopId) const {
  const std::map<int, int> bought = today(mData.purchases).count;
  return bought.contains(shopId) ? bought.at(shopId) : 0;
}

void Player::noteBought(int shopId, int count) {
  // Stores what `today` returns before adding to it, so that the count goes into the same record
  // that `getBoughtToday` reads.
  mData.purchases = today(mData.purchases);
  mData.purchases.count[shopId] += count;
  mNews.isStockNew = true;
}

// Ratios are in thousandths, and they are added up, not multiplied with each other. With an amount
// of 250, ratio buffs of 100 and 200 and a fixed buff of 5, the result is floor(250 * 1300 / 1000
// + 5) = 330. A buff no longer counts at its `endTime` itself.
double Player::raised(ItemAddType kind, double amount, double when) const {
  double ratio = 0, value = 0;
  for (const ItemBuff& buff : mData.itemBuffs)
    if (buff.addType == kind && when < buff.endTime)
      (buff.valueType == egame::ItemBuffType::Ratio ? ratio : value) += buff.value;
  return std::floor(amount * (1000 + ratio) / 1000 + value);
}

common_fun::PriceBlock Player::addPrice(const common_fun::PriceInfo& price, PriceReasons why) {
  common_fun::PriceBlock paid;
  // One moment for the whole price, so that a buff can't run out between two of its parts.
  const double now = host::now();
  if (price.money) {
    paid.money = raised(ItemAddType::Money, *price.money, now);
    addCurrency(LogType::Money, *paid.money, codeName(why.money));
  }
  if (price.point) {
    paid.point = raised(ItemAddType::Point, *price.point, now);
    addCurrency(LogType::Point, *paid.point, codeName(why.point));
  }
  // This part is paid without buffs, and booked under the reason for money.
  if (price.rmb) {
    paid.rmb = *price.rmb;
    addCurrency(LogType::Rmb, *paid.rmb, codeName(why.money));
  }
  if (price.yueliExp) {
    paid.yueliExp = raised(ItemAddType::Yueli, *price.yueliExp, now);
    addYueliExp(*paid.yueliExp);
  }
  for (const auto& [itemId, count] : price.item) {
    auto& units = paid.item[itemId];
    // Currency items go to the balance instead of the bag, so they are reported as received in
    // full and appear in no slot.
    if (isCurrency(itemId)) {
      earn(itemId, count, why.item);
      units.get = count;
      continue;
    }
    for (const auto& [slot, added] : addItem(itemId, count, why.item)) {
      paid.getItem[slot] += added;
      units.get += added;
    }
    // `addItem` may place fewer units than asked. If 10 are due and two slots take 4 and 3, `get`
    // is 7 and `noGet` is 3.
    units.noGet = count - units.get;
  }
  return paid;
}

// Space is checked for all items together before anything is added, so a refusal leaves the player
// unchanged.
Outcome Player::give(const common_fun::PriceInfo& price, PriceReasons why) {
  int slots = 0;
  for (const auto& [itemId, count] : price.item) slots += getNeedSpace(itemId, count);
  if (Outcome refusal = checkSpace(slots); !refusal.isOk()) return refusal;
  return Outcome::rolled({{"price", toValue(addPrice(price, why))}});  // the attributes of equipment are random
}

// The refusal carries the number of slots needed in total, not the number that is missing.
Outcome Player::checkSpace(int slots) const {
  return getFreeSpace() < slots ? Outcome{eopr::UseItemNoSpace, {slots}} : Outcome();
}

// Searches upwards from the player's level for the first one that `isOpen` accepts, so that the
// refusal can name it: at level 12, with a feature open from 20, it carries 20. `isOpen` must
// accept some level from the player's upwards, or the search doesn't end.
Outcome Player::checkLv(bool (*isOpen)(double lv)) const {
  int lv = mData.info.yueliLv;
  while (!isOpen(lv)) ++lv;
  return lv > mData.info.yueliLv ? Outcome{results::YueliLvLess, {lv}} : Outcome();
}

// A negative amount spends energy. `passTime` runs first, so the balance checked against zero is
// the one it leaves.
void Player::addEnergy(double amount, elog::LogValue why) {
  passTime();
  addCurrency(LogType::Energy, amount, codeName(why));
}

// Experience is a running total that levels don't use up, so one gain can pass several levels. If
// levels 6 and 7 need 100 and 250, a player of level 5 who reaches 260 becomes level 7.
void Player::addYueliExp(double amount) {
  PlayerInfo& info = mData.info;
  info.yueliExp += amount;
  mNews.info["yueliExp"] = info.yueliExp;
  const int lvBefore = info.yueliLv;
  // The comparison with the highest level comes first, so that no row beyond it is looked up.
  while (info.yueliLv < global::GameSet::MaxYueliLv && settings::YueliLv[info.yueliLv + 1].exp <= info.yueliExp)
    ++info.yueliLv;
  // `lv` follows from `yueliLv` by `isLevelUp`, so without a new level the rest has nothing to do.
  if (info.yueliLv == lvBefore) return;
  mNews.info["yueliLv"] = info.yueliLv;
  while (global::YueliLvFunc::isLevelUp(info.yueliLv, info.lv + 1)) mNews.info["lv"] = ++info.lv;
  log(LogType::Lv, formatText("yueliLv=%d lv=%d", info.yueliLv, info.lv));
  reachSectLv(info.class_, info.yueliLv);
  update();
}

// Stores the end as a point in time, which is what `raised` compares with; the duration is kept
// beside it.
void Player::addItemBuff(double addType, double continueTime, double valueType, double value) {
  mData.itemBuffs.push_back({fromValue<ItemAddType>(addType), fromValue<egame::ItemBuffType>(valueType), value,
                             continueTime, now() + continueTime});
}

}  // namespace kx::host
