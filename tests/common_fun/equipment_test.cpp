/*
 * Checks the arithmetic of improving equipment: forging levels, the points and silver they take,
 * the price of opening, recreating or changing extra attributes, and the rating of a piece. Each
 * test fills the setting tables it needs with small rows, so the expected figures can be worked
 * out by hand. Levels, counts and equip points without a row mostly lead to an exception, which
 * the tests check beside the normal results.
 */
#include "common_fun/equipment.hpp"

#include "settings/Item/EquipChangeAttrs.hpp"
#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/ItemForge.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using namespace egame;
using settings::ItemForgeRow;
using settings::TestRows;

// Gives the same figure to all six grades, for tests in which quality doesn't matter.
settings::ByGrade all(int figure) { return {{figure, figure, figure, figure, figure, figure}}; }

// Forge levels 0 to 3. A row's `needPoint` and `money` apply to reaching that level from the one
// below, so going from 1 to 2 uses the row of level 2.
class Forge : public testing::Test {
 protected:
  TestRows<ItemForgeRow, &ItemForgeRow::lv> levels{
      settings::ItemForge,
      {{.lv = 0, .needPoint = all(0), .getPoint = {{10, 20, 60, 100, 500, 1000}}, .val = all(0)},
       {.lv = 1, .needPoint = all(50), .money = 60, .lvMoney = 5, .val = all(1000)},
       {.lv = 2, .needPoint = all(50), .money = 60, .lvMoney = 5, .val = all(2000)},
       {.lv = 3, .needPoint = all(60), .money = 70, .lvMoney = 5, .val = all(3000)}}};
};

TEST_F(Forge, RaisesEachAttributeByAtLeastTheForgeLevel) {
  const auto forged = [](int forgeLv) {
    const EquipAttrs attrs{{PlayerAttr::Hp, 100}, {PlayerAttr::Attk, 5}};
    std::vector<double> values;
    for (const auto& [key, val] : getEquipAddAttrs(forgeLv, attrs, Quality::Blue)) values.push_back(val);
    return values;
  };
  EXPECT_EQ(forged(0), (std::vector<double>{100, 5}));
  // The value 3000 means 30%: 100 gains 30, while 5 would gain only 1.5 and gets the forge level,
  // 3, instead.
  EXPECT_EQ(forged(3), (std::vector<double>{130, 8}));
  // Without a row for the level the result is empty, not an exception.
  EXPECT_EQ(forged(4), std::vector<double>());
}

TEST_F(Forge, HasAMaximumByTableAndTier) {
  // The table ends at level 3, which limits the result; a tier that isn't known throws.
  EXPECT_EQ(getEquipMaxForgeLv(Quality::Red, 6), 3);
  EXPECT_THROW(getEquipMaxForgeLv(Quality::Red, 7), Error);
}

TEST_F(Forge, PointsDependOnTheTierDifference) {
  // Red yields 1000 points at equal tiers. A lower second tier reduces this, to 80% at one step
  // and 10% at five; a higher one raises it, up to double from two steps on.
  const std::pair<int, int> cases[] = {{-5, 100}, {-4, 200}, {-1, 800}, {0, 1000}, {1, 1500}, {2, 2000}, {3, 2000}};
  for (const auto& [higher, points] : cases)
    EXPECT_EQ(getEquipFrogePoint(6, 6 + higher, 0, Quality::Red), points) << higher;
  EXPECT_THROW(getEquipFrogePoint(1, 1, 4, Quality::Blue), Error);
}

TEST_F(Forge, CostsSilverForEachPointUsed) {
  // In the first case 40 points complete level 2 at 60 each, and the other 60 reach level 3 at 70
  // each. Tier 3 adds `lvMoney` twice to the price: 60 + 2 * 5 = 70. Points beyond the last level
  // cost nothing.
  const struct {
    int lv, tier, point, nowPoint;
    double money;
  } cases[] = {
      {1, 1, 100, 10, 40 * 60 + 60 * 70}, {0, 3, 20, 0, 20 * 70},  {2, 1, 1'000'000, 0, 60 * 70}, {3, 1, 10, 0, 0},
      {0, 1, 20, 60, 20 * 60},  // already has more points than the level needs
      {1, 1, 0, 0, 0}};
  for (const auto& [lv, tier, point, nowPoint, money] : cases)
    EXPECT_EQ(getEquipFrogeMoney(lv, tier, point, nowPoint, Quality::White), money) << lv << ", " << point;
  EXPECT_THROW(getEquipFrogeMoney(0, 1, -5, 0, Quality::White), Error);
  EXPECT_THROW(getEquipFrogeMoney(-9, 1, 5, 0, Quality::White), Error);
}

TEST(ExtraAttrs, CostMoreWithEachLock) {
  using enum Quality;
  using enum EquipPoint;
  using namespace settings;
  const TestRows<EquipReCreateRow, &EquipReCreateRow::limitLv, &EquipReCreateRow::quality,
                 &EquipReCreateRow::equipPoint>
      costs(EquipReCreate,
            {{1, White, Shoes, 101, 1, 220, {{0, {100, 1, 240}}, {1, {100, 2, 480}}, {2, {100, 4, 720}}}}});
  const TestRows<EquipChangeAttrsRow, &EquipChangeAttrsRow::limitLv, &EquipChangeAttrsRow::quality,
                 &EquipChangeAttrsRow::equipPoint>
      changes(EquipChangeAttrs, {{1, White, Coat, {{0, 200}, {1, 400}}}});
  EXPECT_EQ(getEquipOpenAttrMoney(1, White, Shoes), 220);
  EXPECT_EQ(getEquipOpenAttrItem(1, White, Shoes), (NeededItem{101, 1}));
  EXPECT_EQ(getEquipReCreateMoney(1, White, Shoes, 2), 720);
  EXPECT_EQ(getEquipReCreateItem(1, White, Shoes, 2), (NeededItem{100, 4}));
  EXPECT_EQ(getEquipChangeAttrMoney(1, White, Coat, 0), 200);
  EXPECT_EQ(getEquipChangeAttrMoney(1, White, Coat, 1), 400);
  // Clients can send any count.
  for (const int lockCount : {-1, 6}) {
    // Neither count has an entry in the price lists. The kind of exception is left open.
    EXPECT_ANY_THROW(getEquipReCreateItem(1, White, Shoes, lockCount));
    EXPECT_ANY_THROW(getEquipChangeAttrMoney(1, White, Coat, lockCount));
  }
  EXPECT_THROW(getEquipOpenAttrMoney(1, White, EquipPoint::Forge), Error);
}

TEST(EquipPoint, IsAWeightedSumOfAttributes) {
  using enum PlayerAttr;
  const EquipAttrs hp{{Hp, 100}};
  EXPECT_EQ(getEquipPoint({}, {}), 0);
  EXPECT_EQ(getEquipPoint(hp, {}), 10);
  // Both lists are added up, but an attribute repeated within one list isn't, as the next line
  // shows.
  EXPECT_EQ(getEquipPoint(hp, hp), 20);
  EXPECT_EQ(getEquipPoint(EquipAttrs{{Hp, 100}, {Hp, 50}}, {}), 5);  // the last entry counts
  // 2000 / 8000 * 0.9 * 1000 = 225; 7 / 0.7 = 10; 4 * 0.75 = 3
  EXPECT_EQ(getEquipPoint(EquipAttrs{{Sword, 2000}, {Mp, 7}, {Attk, 4}}, EquipAttrs{{Fly, 1}}), 239);
}

}  // namespace
}  // namespace kx::common_fun
