/*
 * Removes from the story's levels what can be computed, lets ChapterRow::finish fill it in again,
 * and compares the result with known values. A second test goes through the normal levels and
 * compares their first opponents with the elite ones that belong to them.
 */
#include "settings/Host/Npc.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/Story/numbering.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

TEST(LevelTables, LevelsDependOnTheFirstTierAndTheirTwins) {
  const struct {
    int id;
    int needId;
    int price1;
    int price2;
  } cases[] = {{31, 30, 9532210, 9540057},     {152, 151, 9548630, 9548626},       {1001, 15, 951199914, 951199913},
               {1021, 1020, 9548109, 9541539}, {1152, 1151, 951199964, 951199963}, {1156, 1155, 9532628, 9532624},
               {1180, 1179, 9530665, 9541539}};
  std::vector<ChapterRow> rows;  // only these drops are written
  for (const ChapterRow& level : Chapter) {
    // Elite levels of later tiers are left out, and those of the first tier keep only id and name,
    // so finish has to supply the rest.
    if (level.diffId == 2 && level.class_ > 1) continue;
    ChapterRow row = level.diffId == 1 ? level : ChapterRow{.id = level.id, .name = level.name};
    // Later tiers start with 0 as their drops, which finish must replace: level 152 ends with
    // 9548630 and 9548626.
    const bool isFirstTier = level.class_ == 1;
    row.price1 = isFirstTier ? 9548110 : 0;
    row.price2 = isFirstTier ? 9540057 : 0;
    rows.push_back(row);
  }
  const auto drop = [&](int id, int price1, int price2) {
    ChapterRow& row = *std::ranges::find(rows, id, &ChapterRow::id);
    row.price1 = price1;
    row.price2 = price2;
  };
  drop(2, 9548130, 9548126);
  drop(1001, 951199914, 951199913);
  drop(1002, 951199914, 951199913);
  drop(1006, 9548128, 9548124);
  drop(1021, 9548109, 9541539);
  // The loop above left out 1180, so its row is added here. The drops written in it must survive
  // finish.
  rows.push_back({.id = 1180, .price1 = 9530665, .price2 = 9541539});
  ChapterRow::finish(rows);
  const TestRows<ChapterRow> levels(Chapter, std::move(rows));
  for (const auto& [id, needId, price1, price2] : cases) {
    const ChapterRow& level = Chapter[id];
    EXPECT_EQ(level.needId, needId) << id;
    EXPECT_EQ(level.price1, price1) << id;
    EXPECT_EQ(level.price2, price2) << id;
  }
  // The last elite levels don't take after their twins: 1152 is like 137, which is 15 below 152,
  // and 1166 like 136, which is 30 below 166.
  for (const auto& [elite, like] : {std::pair(1001, 1), {1150, 150}, {1152, 137}, {1166, 136}, {1180, 150}}) {
    EXPECT_EQ(Chapter[elite].fight, 3 * Chapter[like].fight) << elite;
    EXPECT_EQ(Chapter[elite].battleMap, Chapter[like].battleMap) << elite;
  }
  EXPECT_NE(Chapter[1001].name.shown, Chapter[1].name.shown);
  EXPECT_EQ((ChapterCL[{2, 112, 15}].name.shown), Chapter[180].name.shown);
}

/// All attributes of an elite opponent are proportional to his power, except for the minimum HP.
TEST(LevelTables, EliteOpponentsAreStrongerInEveryAttribute) {
  int elites = 0;
  for (const ChapterRow& level : Chapter) {
    if (level.diffId != 1) continue;
    const NpcRow &first = Npc[level.npc.front()], &elite = Npc[eliteOpponentOf(first.id)];
    const double growth = double(elite.power) / first.power;
    EXPECT_NEAR(growth, double(first.eliteStrength) / first.strength, 0.01 * growth) << first.id;
    EXPECT_EQ(elite.name.shown, first.name.shown);
    EXPECT_EQ(elite.kongfu.size(), first.kongfu.size());
    for (const auto& [attr, value] : first.attrs) {
      // HP has a fixed part of 200 that doesn't grow. With 1200 HP and a growth of 3, the elite
      // opponent has 200 + 1000 * 3 = 3200. The tolerance allows for one rounded point, multiplied
      // by the growth.
      const int ofAll = attr == egame::PlayerFightAttr::Hp ? 200 : 0;
      EXPECT_NEAR(elite.attrs.at(attr) - ofAll, (value - ofAll) * growth, growth) << first.id << " " << code(attr);
    }
    ++elites;
  }
  EXPECT_GE(elites, 180);
}

}  // namespace
}  // namespace kx::settings
