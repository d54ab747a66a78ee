/*
 * Composes the text that lists what a VIP level grants, one benefit per line, from the VIP,
 * faction and helper tables. Some benefits are listed at every level, some only if their count is
 * positive, and some only where they differ from the level below. The text is built anew at each
 * access, so it follows the tables.
 */
#include "common_fun/color_text.hpp"
#include "global/AcupointHelp.hpp"
#include "global/BuyDespairCount.hpp"
#include "global/Faction.hpp"
#include "global/Vip.hpp"

/// The displayed list of a VIP level's benefits.
namespace kx::global {

static std::string green(int number) { return common_fun::getColorText({0, 255, 0}, std::to_string(number)); }

std::string VipRights::operator[](int level) const {
  const VipLevel& now = Vip::levels[level];
  // Level 1 is compared with level 0, so the tables read with `level - 1` need an entry for 0 as
  // well.
  const VipLevel& below = Vip::levels[level - 1];
  std::string text = tr("累计充值%s元宝即可成为VIP%d", green(Vip::Rmb[level]), level);
  // The line break comes first, so the text doesn't end with one.
  const auto line = [&](const std::string& right) { text += "\n" + right; };

  if (level == 1)
    line(tr("取消每日聊天次数限制"));
  else
    line(tr("拥有VIP%d的全部特权", level - 1));
  line(tr("每日可免费扫荡%s次", green(now.Sweep.count)));
  line(tr("每日可购买体力%s次", green(now.BuyEnergy.count)));
  line(tr("每日可购买银两%s次", green(now.BuyMoney.count)));
  line(tr("每日可购买潜能%s次", green(now.BuyPoint.count)));
  if (now.DiffGrow.count > 0) line(tr("每个精英关卡每日可重置%s次", green(now.DiffGrow.count)));
  if (now.MenpaiFight.count > 0) line(tr("每日可购买门派比武%s次", green(now.MenpaiFight.count)));
  line(tr("每日可快速历练%s次", green(now.EventOnce.count)));
  line(tr("好友上限提升至%s人", green(now.MaxNormalFriend.count)));
  // The value is dereferenced, so a level that differs from the one below must have one.
  if (now.SkipFight != below.SkipFight) line(tr("战斗进行%s回合后可跳过", green(*now.SkipFight)));
  line(tr("争霸赛每注最多%s银两或%s元宝", green(now.TopFightMoney->max), green(now.TopFightRmb->max)));

  const FactionPay& donation = Faction::DonateMost[level];
  // A change in either currency shows both limits.
  if (donation.rmb != Faction::DonateMost[level - 1].rmb || donation.money != Faction::DonateMost[level - 1].money)
    line(tr("每日可向帮派捐献%s元宝和%s银两", green(donation.rmb), green(donation.money)));
  if (now.BuyRunBusiness.count != below.BuyRunBusiness.count)
    line(tr("每日可额外购买跑商%s次", green(now.BuyRunBusiness.count)));
  // The comparison is for any difference, so a lower number would be listed too.
  if (const int runs = BuyDespairCount::VipCount[level]; runs != BuyDespairCount::VipCount[level - 1])
    line(tr("每日可额外购买日常副本%s次", green(runs)));
  if (const int bonus = AcupointHelp::VipHelpPerSec[level][1]; bonus != AcupointHelp::VipHelpPerSec[level - 1][1])
    line(tr("协助好友冲穴的效果提高%s", green(bonus)));
  return text;
}

Value VipRights::toValue() const {
  // Level 0 has no text of its own and is left out; the texts are appended in ascending order of
  // level.
  RecordRef made = new Record;
  for (int level = 1; level <= Vip::maxLvl; ++level) made->append((*this)[level]);
  return made;
}

}  // namespace kx::global
