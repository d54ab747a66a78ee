/*
 * Checks the figures of a kongfu: damage, MP cost and attributes by level, realm and break items,
 * then its share of fighting power and the points refunded on a reset. The fixture fills the item,
 * action and kongfu tables, and the scripts of the break items turn their parameters into changes
 * of the figures. Gaps in the tables are deliberate: they lead to a default, an empty result or an
 * exception, and often to a log message that the tests look for.
 */
#include "common_fun/kongfu.hpp"

#include "script/script_mgr.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Action.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using namespace egame;
using settings::KongfuLv;
using settings::KongfuPower;
using settings::TestRows;

constexpr int kSword = 1, kPower = 2, kPlain = 3;

class KongfuFigures : public testing::Test {
 protected:
  test::TestLayer layer;
  // Members are initialised in order of declaration, so the layer exists before the scripts are
  // loaded. The comma expression lets the call run as an initialiser.
  bool isLoaded = (script_mgr::init(true), true);
  // The first three add power, the fourth lowers the MP cost, the fifth isn't a break item.
  TestRows<settings::ItemRow> items{settings::Item, {{.id = 1, .scriptId = 4, .params = {"1", "10"}},
                                                     {.id = 2, .scriptId = 4, .params = {"1", "20"}},
                                                     {.id = 3, .scriptId = 4, .params = {"1", "40"}},
                                                     {.id = 4, .scriptId = 4, .params = {"2", "-60"}},
                                                     {.id = 5}}};
  // Action 99, which the sword kongfu lists third, has no row here.
  TestRows<settings::ActionRow> actions{settings::Action, {{.id = 10, .damage = 100, .rate = 1500},
                                                           {.id = 11, .damage = 50, .rate = 1000}}};
  // The sword kongfu has two levels, one realm and four breaks. Its second level has only a blank
  // attribute, and its third break holds the item without a script.
  TestRows<settings::KongfuRow> kongfu{
      settings::Kongfu,
      {{.id = kSword, .name = Text("苔深无径"), .attrType = KongfuAttrType::Sword, .quality = Quality::Gold,
        .action = {10, 11, 99},
        .lvList = {{100, 50, {{PlayerAttr::Attk, 15}, {PlayerAttr::Hp, 30}}}, {200, 55, {{}}}},
        .powerInfo = {{1, KongfuPower{.weiliType = ValType::Ratio, .weiliVal = 100,
                                      .mpType = ValType::Value, .mpVal = 5,
                                      .attrType1 = ValType::Ratio, .attrVal1 = 100, .attrType2 = ValType::Value,
                                      .attrVal2 = 7}}},
        .breakInfo = {{0, {{1, 2}}}, {1, {{3, 4}}}, {2, {{5}}}, {3, {}}}},
       {.id = kPlain, .lvList = {{100, 50, {}}}, .breakInfo = {{}}},
       {.id = kPower, .attrType = KongfuAttrType::Power, .quality = Quality::White, .action = {10, 11}}}};

  /// Power and MP cost; empty if `getKongfuInfo` returns nothing.
  static std::vector<double> figures(int lv, int breakLv, const std::vector<bool>& filled = {}, int realm = 0) {
    const auto info = getKongfuInfo(kSword, lv, breakLv, filled, 0, realm);
    return info ? std::vector{info->damage, info->mp} : std::vector<double>();
  }
  using Figures = std::vector<double>;
};

TEST_F(KongfuFigures, DependOnLevelAndRealm) {
  EXPECT_EQ(figures(1, 0), (Figures{100, 50}));
  // Realm 1 adds a tenth to the damage, as a ratio of 100 is out of 1000: 200 becomes 220. The MP
  // cost rises by a plain 5, from 55 to 60.
  EXPECT_EQ(figures(2, 0, {}, 1), (Figures{220, 60}));
  const auto info = getKongfuInfo(kSword, 1, 0, {}, 0, 1);
  // 15 plus a tenth is 16.5, which is rounded down; the second attribute gains a plain 7.
  EXPECT_EQ(info->attrs[0].val, 16);
  EXPECT_EQ(info->attrs[1].val, 37);
  // The realm's bonus must go into a copy, since the table row serves later calls too.
  EXPECT_EQ(settings::Kongfu[kSword].lvList[0].attrs[0].val, 15);
  EXPECT_THROW(figures(1, 0, {}, 2), Error);
}

TEST_F(KongfuFigures, IncludeBreakItems) {
  EXPECT_EQ(figures(1, 0, {false, true}), (Figures{120, 50}));
  // Items of earlier breaks count in full, whatever `filled` says; it applies to the current break
  // only. So 100 + 10 + 20 from break 0, and 40 from the first item of break 1.
  EXPECT_EQ(figures(1, 1, {true, false}), (Figures{170, 50}));
  EXPECT_EQ(figures(1, 1, {true, true}), (Figures{170, 0}));  // never negative
  EXPECT_EQ(figures(1, 2), (Figures{170, 0}));
  // Filling the slot of item 5, which has no script, leaves no result at all.
  EXPECT_EQ(figures(1, 2, {true}), Figures());
  EXPECT_TRUE(layer.logged("武学对应的突破装备5没有脚本ID!策划检查!"));
  EXPECT_TRUE(getKongfuInfo(kPlain, 1, 0, {}, 0, 0));
  EXPECT_FALSE(getKongfuInfo(kPlain, 1, 1, {}, 0, 0)) << "it has no such break";
}

TEST_F(KongfuFigures, HaveDefaultsForMissingRows) {
  // A missing level falls back to level 1, and a missing kongfu below to zeros; both still return
  // a result.
  EXPECT_EQ(figures(9, 0), (Figures{100, 50}));
  EXPECT_TRUE(layer.logged("武学:苔深无径没有找到武学等级9对应的等级表,暂用1级表替换!"));
  const auto none = getKongfuInfo(99, 1, 0, {}, 0, 0);
  EXPECT_EQ(none.value().damage, 0);
  EXPECT_TRUE(layer.logged("没有找到武学id对应的武学表,暂时伤害与耗蓝都用0处理!"));
  figures(2, 0, {}, 1);
  EXPECT_TRUE(layer.logged("策划配了武学1境界为1的第1个属性值,但该武学升级表中没有属性改变!"));
}

TEST_F(KongfuFigures, ContributeToFightingPower) {
  // For the sword each move adds its damage times its rate out of 1000: 100 * 1.5 = 150 and 50 * 1
  // = 50.
  const struct {
    int id, lv, moves;
    double fight;
  } cases[] = {{kSword, 1, 0, 300},
               {kSword, 1, 2, 300 + 150 + 50},
               {kPower, 10, 0, 238},
               {kPower, 10, 2, 279}};  // 238.227 * (1 + 1.5 * 0.05 + 1 * 0.1)
  for (const auto& [id, lv, moves, fight] : cases) EXPECT_EQ(getKongfuFight(id, lv, moves, 300), fight) << id << moves;
  // Must come before the calls below, whose expected messages begin with the same words.
  EXPECT_FALSE(layer.logged("没有找到武学"));

  // A huge count of moves still adds only the two that have rows.
  EXPECT_EQ(getKongfuFight(kSword, 1, 1'000'000'000, 300), 500);
  EXPECT_TRUE(layer.logged("没有找到武学[1]对应的3招式[99]表！"));
  EXPECT_TRUE(layer.logged("没有找到武学[1]对应的4招式[-1]表！"));
  EXPECT_EQ(getKongfuFight(99, 1, 1, 300), 0);
  EXPECT_TRUE(layer.logged("没有找到武学[99]对应的表内容!"));
}

TEST_F(KongfuFigures, RefundPointsByQuality) {
  EXPECT_EQ(getResetKongfuLvPoint(10, Quality::Blue), 15);
  EXPECT_EQ(getResetKongfuLvPoint(7, Quality::White), 8);
}

}  // namespace
}  // namespace kx::common_fun
