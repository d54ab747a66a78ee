#include "global/Vip.hpp"

#include "common_fun/color_text.hpp"
#include "global/AcupointHelp.hpp"
#include "global/BuyDespairCount.hpp"
#include "global/Faction.hpp"

#include <algorithm>

namespace kx::global {

int Vip::vipLvl(double vipPayRmb) {
  return static_cast<int>(std::ranges::count_if(Rmb, [&](int needed) { return needed <= vipPayRmb; }));
}

int Vip::GetItemIdByReal(double amount) {
  const auto* product = std::ranges::find(Item, amount, &VipProduct::real);
  return product == Item.end() ? 0 : product->itemId;
}

/// The row of the purchase with a number.
template <class Purchase, std::size_t N>
static const Purchase* purchase(const List<Purchase, N, 0>& rows, double number) {
  const auto* row = std::ranges::find(rows, number, &Purchase::count);
  return row == rows.end() ? nullptr : row;
}

int Vip::BuyEnergyRmb(double count) {
  const VipEnergyPurchase* row = purchase(BuyEnergy, count);
  return row ? row->rmb : 50;
}

int Vip::BuyEnergyValue(double count) {
  const VipEnergyPurchase* row = purchase(BuyEnergy, count);
  return row ? row->energy : 120;
}

int Vip::EventOnceRmb(double count) {
  const VipPurchase* row = purchase(EventOnce, count);
  return row ? row->rmb : 0;
}

int Vip::BuyRunBusinessRmb(double count) {
  static constexpr List prices{50, 100, 200, 300, 500};
  const int* price = prices.find(count);
  return price ? *price : 500;
}

int Vip::DiffGrowRmb(double count) { return count >= 10 ? 200 : count >= 6 ? 100 : count >= 3 ? 50 : 20; }

double Vip::BuydengfengtowerRmb(double count) {
  return 50 * std::ceil(count / 2) + 100 * std::floor(count / 2) * (count - 1);
}

int Vip::BuyMoneyRmb(double count) {
  if (count < 0 || count > 8) return 100;
  return count == 0 ? 10 : count <= 3 ? 20 : 40;
}

int Vip::BuyPointRmb(double count) {
  if (count < 0 || count > 90) return 1000;
  return count == 0 ? 10 : count <= 3 ? 20 : count <= 6 ? 50 : 100 * static_cast<int>(std::ceil(count / 10));
}

std::optional<int> Vip::CmpRetroactiveRmb(double count) {
  const int daysOfAMonth = 31;
  if (!isAllowed(count, daysOfAMonth)) return {};
  return 20 * static_cast<int>(count);
}

std::optional<int> Vip::BuydengfengtowerCount(double vip) {
  if (vip < 3 || vip > maxLvl) return {};
  return vip <= 7 ? 1 : vip <= 12 ? 3 : 5;
}

static std::string green(int number) { return common_fun::getColorText({0, 255, 0}, std::to_string(number)); }

std::string VipRights::operator[](int level) const {
  const VipLevel& now = Vip::levels[level];
  const VipLevel& below = Vip::levels[level - 1];
  std::string text = tr("累计充值%s元宝即可成为VIP%d", green(Vip::Rmb[level]), level);
  const auto line = [&](const std::string& right) { text += "\n" + right; };

  if (level == 1)
    line(tr("取消每日聊天次数限制"));
  else
    line(tr("拥有VIP%d的全部特权", level - 1));
  line(tr("每日可免费扫荡%s次", green(now.Sweep.count)));
  line(tr("每日可购买体力%s次", green(now.BuyEnergy.count)));
  line(tr("每日可购买银两%s次", green(now.BuyMoney.count)));
  line(tr("每日可购买潜能%s次", green(now.BuyPoint.count)));
  if (now.DiffGrow.count > 0) line(tr("每日可重置精英关卡%s次", green(now.DiffGrow.count)));
  if (now.MenpaiFight.count > 0) line(tr("每日可购买门派比武%s次", green(now.MenpaiFight.count)));
  line(tr("每日可快速历练%s次", green(now.EventOnce.count)));
  line(tr("好友上限提升至%s人", green(now.MaxNormalFriend.count)));
  if (now.SkipFight != below.SkipFight) line(tr("战斗进行%s回合后可跳过", green(*now.SkipFight)));
  line(tr("争霸赛每注最多%s银两或%s元宝", green(now.TopFightMoney->max), green(now.TopFightRmb->max)));

  const FactionPay& donation = Faction::DonateMost[level];
  if (donation.rmb != Faction::DonateMost[level - 1].rmb || donation.money != Faction::DonateMost[level - 1].money)
    line(tr("每日可向帮派捐献%s元宝和%s银两", green(donation.rmb), green(donation.money)));
  if (now.BuyRunBusiness.count != below.BuyRunBusiness.count)
    line(tr("每日可额外购买跑商%s次", green(now.BuyRunBusiness.count)));
  if (const int runs = BuyDespairCount::VipCount[level]; runs != BuyDespairCount::VipCount[level - 1])
    line(tr("每日可额外购买日常副本%s次", green(runs)));
  if (const int bonus = AcupointHelp::VipHelpPerSec[level][1]; bonus != AcupointHelp::VipHelpPerSec[level - 1][1])
    line(tr("协助好友冲穴的效果提高%s", green(bonus)));
  return text;
}

Value VipRights::toValue() const {
  RecordRef made = new Record;
  for (int level = 1; level <= Vip::maxLvl; ++level) made->append((*this)[level]);
  return made;
}

}  // namespace kx::global
