#include "base/format.hpp"
#include "base/layer.hpp"
#include "global/GameSet.hpp"
#include "host/player/player.hpp"
#include "settings/Player/YueliLv.hpp"

#include <boost/describe/enum_to_string.hpp>

/// What a player earns and spends.
namespace kx::host {

using boost::describe::enum_to_string;
using egame::ItemAddType;
using elog::LogType;

/// A currency has one name, in the player's record and in the game log.
void Player::addCurrency(LogType currency, double PlayerInfo::*held, double amount, std::string_view why) {
  double& now = mData.info.*held;
  if (now + amount < 0)
    throw Error("player " + std::to_string(mData.info.id) + " hasn't enough " + elog::LogName(currency));
  now += amount;
  mNews.info[elog::LogName(currency)] = now;
  log(currency, formatText("change=%+.0f now=%.0f why=%s", amount, now, why));
}

double Player::raised(ItemAddType kind, double amount) const {
  double ratio = 0, value = 0;
  for (const ItemBuff& buff : mData.itemBuffs)
    if (buff.addType == kind) (buff.valueType == egame::ItemBuffType::Ratio ? ratio : value) += buff.value;
  return std::floor(amount * (1000 + ratio) / 1000 + value);
}

common_fun::PriceBlock Player::addPrice(const common_fun::PriceInfo& price, PriceReasons why) {
  common_fun::PriceBlock paid;
  if (price.money) {
    paid.money = raised(ItemAddType::Money, *price.money);
    addCurrency(LogType::Money, &PlayerInfo::money, *paid.money, enum_to_string(why.money, ""));
  }
  if (price.point) {
    paid.point = raised(ItemAddType::Point, *price.point);
    addCurrency(LogType::Point, &PlayerInfo::point, *paid.point, enum_to_string(why.point, ""));
  }
  if (price.rmb) {
    paid.rmb = *price.rmb;
    addCurrency(LogType::Rmb, &PlayerInfo::rmb, *paid.rmb, enum_to_string(why.money, ""));
  }
  if (price.yueliExp) {
    paid.yueliExp = raised(ItemAddType::Yueli, *price.yueliExp);
    addYueliExp(*paid.yueliExp);
  }
  for (const auto& [itemId, count] : price.item) {
    auto& units = paid.item[itemId];
    for (const auto& [slot, added] : addItem(itemId, count, why.item)) {
      paid.getItem[slot] += added;
      units.get += added;
    }
    units.noGet = count - units.get;
  }
  return paid;
}

void Player::addEnergy(double amount, elog::LogValue why) {
  passTime();
  addCurrency(LogType::Energy, &PlayerInfo::energy, amount, enum_to_string(why, ""));
  mNews.info["timeEnergy"] = mData.info.timeEnergy;
}

void Player::addYueliExp(double amount) {
  PlayerInfo& info = mData.info;
  info.yueliExp += amount;
  mNews.info["yueliExp"] = info.yueliExp;
  const int lvBefore = info.yueliLv;
  while (info.yueliLv < global::GameSet::MaxYueliLv && settings::YueliLv[info.yueliLv + 1].exp <= info.yueliExp)
    ++info.yueliLv;
  if (info.yueliLv == lvBefore) return;
  mNews.info["yueliLv"] = info.yueliLv;
  log(LogType::Lv, formatText("yueliLv=%d", info.yueliLv));
  update();
}

void Player::addItemBuff(double addType, double continueTime, double valueType, double value) {
  mData.itemBuffs.push_back({fromValue<ItemAddType>(addType), fromValue<egame::ItemBuffType>(valueType), value,
                             hostService(&Services::clock).serverTime() + continueTime});
}

}  // namespace kx::host
