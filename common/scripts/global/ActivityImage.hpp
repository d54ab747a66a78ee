#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// A tab of the activity screen: the background of its panel, the selected and the unselected tab, its label, and the
/// panel that it opens.
struct ActivityTab {
  using Image = File<"images/state/activity/image_%02d.png">;
  Image bg;
  Image chosen;
  Image nochosen;
  Phrase name;
  Phrase state;
};
BOOST_DESCRIBE_STRUCT(ActivityTab, (), (bg, chosen, nochosen, name, state))

// clang-format off
inline constexpr auto ActivityImage = rows<ActivityTab>({
    {  3,  13,  17, "首充福利", "activity_rmb"},
    { 71,  73,  74, "活动说明", "activity_info"},
    { 47,  49,  50, "限时秘宝", "activity_mibao"},
    { 63,  61,  62, "累计充值", "activity_heaprmb"},
    { 63,  83,  84, "每日充值", "activity_heaprmb"},
    { 63, 106, 107, "累计消费", "activity_heaprmb"},
    { 63, 115, 116, "单笔充值", "activity_heaprmb"},
    {102,  98,  99, "消费兑换", "activity_heapexchange"},
    {101, 103, 104, "消费抽奖", "activity_heapraffle"},
    { 71,  95,  96, "全民VIP",  "activity_vipprize"},
    {110, 111, 112, "专属礼包", "activity_vipgift"},
    {132, 135, 136, "登峰塔",   "activity_dengfengtower"},
    { 43,  41,  42, "中秋活动", "activity_zhongqiu"},
    { 52,  53,  54, "国庆活动", "activity_guoqing"},
    { 43,  67,  68, "特别活动", "activity_zhongqiu"},
    { 43,  87,  88, "江湖盛事", "activity_zhongqiu"},
    { 21,  14,  18, "客栈用餐", "activity_eat"},
    {  3,  15,  19, "战力礼包", "activity_fight"},
    { 22,  16,  20, "阅历奖励", "activity_lv"},
});
// clang-format on

}  // namespace kx::global
