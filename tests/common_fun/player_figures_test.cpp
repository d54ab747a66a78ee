/*
 * Checks the figures shown for a player: fighting power, bag size, the points that items are worth
 * and the position of a map. They share no state; the last two read rows filled in by their tests.
 */
#include "common_fun/bag.hpp"
#include "common_fun/map_rank.hpp"
#include "common_fun/player_fight.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/SceneCL.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {

TEST(PlayerFight, GrowsWithAttributesKongfuAndPractice) {
  using enum egame::PlayerAttr;
  // Practice multiplies the power from other sources, so alone it gives nothing.
  EXPECT_EQ(getPlayerFight({}, 0, 9999), 0);
  EXPECT_EQ(getPlayerFight({{Hp, 1000}}, 600, 0), 1010 + 2038);
  EXPECT_EQ(getPlayerFight({{Hp, 1000}}, 0, 1000), 1263);  // 1010 * 1.25, rounded up
  // The bonus grows to 50% at 2000 and stays there: 1010 * 1.5 = 1515, also for a practice of a
  // billion.
  EXPECT_EQ(getPlayerFight({{Hp, 1000}}, 0, 2000), 1515);
  EXPECT_EQ(getPlayerFight({{Hp, 1000}}, 0, 1e9), 1515);
  EXPECT_EQ(getPlayerFight({{Hp, 1000}, {Fly, 5000}}, 0, 0), 1414);  // 1010 * 1.4
  EXPECT_EQ(getPlayerFight({{Hp, 1000}, {Mp, 1000}, {Attk, 100}, {Def, 100}, {Hit, 100}, {Dodge, 100}, {Crit, 1000},
                            {Carom, 100}, {HpRegeneracy, 100}, {MpRegeneracy, 10000}, {Sword, 1000}, {Hand, 200},
                            {Knife, 30}, {Qimen, 4}}, 0, 0),
            28265);
}

TEST(Bag, GrowsWithEachExpansion) {
  // Each expansion adds 15 slots to the first 200, up to 24 of them: 200 + 24 * 15 = 560. Values
  // outside that range are clamped.
  const std::pair<int, int> cases[] = {{-1, 200}, {0, 200}, {1, 215}, {24, 560}, {30, 560}};
  for (const auto& [idx, slots] : cases) EXPECT_EQ(getBagMaxGrid(idx), slots) << idx;
}

TEST(Bag, ItemsAreWorthPoints) {
  const settings::TestRows<settings::ItemRow> rows(
      settings::Item, {{.id = 1, .point = 30, .goldenCopiesPoint = 2}, {.id = 2, .point = 5}});
  // Points are multiplied by the count: 1 * 30 + 3 * 5 = 45. A negative count or an unknown item
  // throws.
  EXPECT_EQ(getWuxuePoint(std::array<global::PrizeEntry, 2>{{{1, 1}, {2, 3}}}), 45);
  EXPECT_EQ(getGoldenCopiesPoint(std::array<global::PrizeEntry, 2>{{{1, 2}, {2, 3}}}), 4);
  EXPECT_THROW(getWuxuePoint(std::array<global::PrizeEntry, 1>{{{1, -2}}}), Error);
  EXPECT_THROW(getWuxuePoint(std::array<global::PrizeEntry, 1>{{{3, 1}}}), Error);
}

TEST(MapRank, IsThePositionInTheClientsList) {
  using settings::SceneCLRow;
  const settings::TestRows<SceneCLRow, &SceneCLRow::lv, &SceneCLRow::sort> rows(
      settings::SceneCL, {{.lv = 1, .sort = 3, .id = 103}, {.lv = 2, .sort = 3, .id = 203}});
  // The table is keyed by `lv` and `sort`, so the search goes from an id back to its key. Both
  // rows have the same `sort`; only the pair is unique.
  EXPECT_EQ(getMapRank(203), (MapRank{2, 3}));
  EXPECT_FALSE(getMapRank(204));
}

}  // namespace kx::common_fun
