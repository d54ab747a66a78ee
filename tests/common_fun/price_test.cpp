#include "common_fun/price.hpp"

#include "platform/rewards.hpp"
#include "settings/Scene/Price.hpp"
#include "support/chances.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

namespace kx::common_fun {
namespace {

using settings::PriceRow;
using Items = std::map<int, int>;

/// Draws nothing for the player 7, and otherwise the item 5.
struct History : platform::PseudoRandomManager {
  void chapterRandom(std::int64_t playerId, int priceId, Items& items) override {
    // Putting the price id in as the count lets a test see which row was passed on: row 7 gives
    // {5, 7}.
    if (playerId != 7) items[5] = priceId;
  }
};

class Prices : public testing::Test {
 protected:
  History history;
  // The layer keeps a pointer to history, so history is declared first and is destroyed after it.
  test::TestLayer layer{1, nullptr, [this](Services& services) { services.pseudoRandomMgr = &history; }};
  settings::TestRows<PriceRow> rows{
      settings::Price,
      {{.id = 1, .money = 500, .maxMoney = 500},
       {.id = 2, .rmb = 0, .maxRmb = 0, .itemRate = 1000, .itemInfo = {1, {{1, 1, 1}}}},
       // More draws than there are entries
       {.id = 3, .itemRate = 1000, .numRate = {1, {{10, 1}}}, .itemInfo = {3, {{1, 1, 1}, {2, 5, 1}, {1, 2, 1}}}},
       {.id = 4, .itemRate = 999, .numRate = {1000, {{2, 100}, {3, 400}, {4, 500}}},
        .itemInfo = {4, {{1, 1, 1}, {2, 1, 1}, {3, 1, 1}, {4, 1, 1}}}},
       {.id = 5, .itemRate = 1000, .numRate = {1, {{1, 1}}}, .itemInfo = {1000, {{1, 1, 700}, {2, 1, 299}, {3, 1, 1}}}},
       {.id = 6, .itemRate = 1000, .numRate = {1, {{2, 1}}}, .itemInfo = {1000, {{1, 3, 250}, {2, 3, 750}}},
        .isCopy = true},
       {.id = 7, .point = 10, .maxPoint = 12, .itemRate = 1000, .numRate = {1, {{1, 1}}}, .itemInfo = {1, {{1, 1, 1}}},
        .pseudoRandom = true}}};
};

TEST_F(Prices, RollTheContentsOfTheirRow) {
  const PriceInfo silver = getPriceInfo(1);
  EXPECT_EQ(silver.money, 500);
  EXPECT_FALSE(silver.rmb || silver.point || silver.yueliExp);
  const PriceInfo nothing = getPriceInfo(2);
  EXPECT_EQ(nothing.rmb, 0);
  EXPECT_EQ(nothing.item, Items());
  // Row 3 asks for 10 draws from 3 entries. Without isCopy an entry is drawn once at most, so item
  // 1 gets 1 + 2 = 3 and item 2 gets 5.
  EXPECT_EQ(getPriceInfo(3).item, (Items{{1, 3}, {2, 5}}));

  EXPECT_FALSE(getPriceInfo(99).money);
  EXPECT_EQ(layer.count("奖励表id:99不存在!"), 1);
}

TEST_F(Prices, FollowTheirProbabilities) {
  test::expectChances({{500, 1}}, [] { return *getPriceInfo(1).money; });
  test::expectChances({{10, 1 / 3.0}, {11, 1 / 3.0}, {12, 1 / 3.0}}, [] { return *getPriceInfo(7).point; });
  // An itemRate of 999 in 1000 leaves 0.001 for no items. The rest is shared by numRate, so two
  // items have 0.999 * 100 / 1000 = 0.0999.
  test::expectChances({{0, 0.001}, {2, 0.0999}, {3, 0.3996}, {4, 0.4995}},
                      [] { return static_cast<int>(getPriceInfo(4).item.size()); });
  test::expectChances({{1, 0.7}, {2, 0.299}, {3, 0.001}}, [] { return getPriceInfo(5).item.begin()->first; });
  // The count of the first entry, which can be drawn repeatedly
  test::expectChances({{0, 0.5625}, {3, 0.375}, {6, 0.0625}}, [] { return getPriceInfo(6).item[1]; });
}

TEST_F(Prices, UseThePlayersHistoryIfPseudoRandom) {
  EXPECT_EQ(getPriceInfo(7, 8).item, (Items{{5, 7}}));
  // An empty history result stays empty and doesn't fall back to the row's own items, while the
  // points are still rolled.
  EXPECT_EQ(getPriceInfo(7, 7).item, Items());
  EXPECT_TRUE(getPriceInfo(7, 7).point);
  // Without a player the row's ordinary items are used, and row 3 ignores the player as it isn't
  // pseudoRandom.
  EXPECT_EQ(getPriceInfo(7).item, (Items{{1, 1}}));
  EXPECT_EQ(getPriceInfo(3, 8).item, (Items{{1, 3}, {2, 5}}));
}

TEST(PriceBlock, AddsUpRewards) {
  const PriceBlock each{.money = 5, .item = {{1, {.get = 2, .noGet = 1}}}, .getItem = {{3, 2}}};
  PriceBlock paid{.rmb = 7};
  for (int time = 0; time < 2; ++time) paid.add(each);
  EXPECT_EQ(paid.money, 10);
  EXPECT_EQ(paid.rmb, 7);
  // A sum that neither side has stays unset instead of becoming 0.
  EXPECT_EQ(paid.point, std::nullopt);
  EXPECT_EQ(paid.item.at(1).get, 4);
  EXPECT_EQ(paid.item.at(1).noGet, 2);
  EXPECT_EQ(paid.getItem, (std::map<int, int>{{3, 4}}));
}

}  // namespace
}  // namespace kx::common_fun
