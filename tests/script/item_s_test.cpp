/*
 * Exercises the item scripts as the server runs them, directly on a host::Player. SetUp() rebuilds
 * the player from edited data, with two units of each item that has a row. check() asks a script
 * whether a use is allowed; use() expects an Ok from it, applies the item and expects one unit to
 * be left. fillBag() narrows the free slots for the test about space. Rewards are read both from
 * the returned Used value and from the player.
 */
#include "global/HeroSet.hpp"
#include "global/BagCount.hpp"
#include "host/player/player.hpp"
#include "platform/names.hpp"
#include "script/base/sc_item.hpp"
#include "script/script_mgr.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Player/YueliLv.hpp"
#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::sc_item {
namespace {

using egame::BagType;
using settings::ItemRow;
using settings::TestRows;

// kPill and kKey have no item row, so the player starts without them and slots 17 to 22 are empty.
constexpr int kPill = 21, kKey = 22, kSword = 23, kArrow = 24;

/// Each item is in the slot of its id.
struct ServerItems : testing::Test, platform::Names {
  // True means the name is taken, which item 11 reports as LoginPlayerReName.
  bool checkPlayerName(const std::string& name) override { return name == "段青"; }
  bool checkFactionName(const std::string&) override { return false; }

  test::TestLayer layer{1, nullptr, [this](Services& services) { services.names = this; }};
  bool isLoaded = (script_mgr::init(true), true);
  TestRows<ItemRow> items{settings::Item,
                          {{.id = 1, .scriptId = 3, .params = {"900"}},
                           {.id = 2, .scriptId = 3, .params = {"900", "22", "3"}},
                           {.id = 3, .scriptId = 3},
                           {.id = 4, .scriptId = 3, .params = {"999"}},
                           {.id = 5, .scriptId = 4, .params = {"1", "9"}},
                           {.id = 6, .scriptId = 5, .params = {"15"}},
                           {.id = 7, .scriptId = 5, .params = {"-1"}},
                           {.id = 8, .scriptId = 6, .params = {"6"}},
                           {.id = 9, .scriptId = 7, .params = {"1"}},
                           {.id = 10, .scriptId = 8, .params = {"21", "2", "22", "1", "", "", "23", "3"}},
                           {.id = 11, .scriptId = 10},
                           {.id = 12, .scriptId = 11, .params = {"13", "1"}},
                           {.id = 13, .scriptId = 1, .params = {"1", "60", "1", "500"}},
                           {.id = 14, .scriptId = 3, .params = {"901"}},
                           {.id = 15, .scriptId = 3, .params = {"902"}},
                           {.id = 16, .scriptId = 3, .params = {"903"}},
                           {.id = kSword, .maxCount = 1},
                           {.id = kArrow, .maxCount = 20}}};
  // numRate and itemInfo begin with the sum of the weights that end their entries. Package 900
  // makes 4 draws of 2 pills, 8 in all; isCopy lets the same entry be drawn again.
  TestRows<settings::PriceRow> packages{
      settings::Price,
      {{.id = 900, .money = 50, .itemRate = 1000, .numRate = {1, {{4, 1}}}, .itemInfo = {1, {{kPill, 2, 1}}},
        .isCopy = true},
       {.id = 901, .point = 7, .numRate = {1, {{4, 1}}}},
       {.id = 902, .itemRate = 1, .numRate = {2, {{1, 1}, {2, 1}}},
        .itemInfo = {4, {{kSword, 1, 1}, {kArrow, 30, 1}, {kSword, 3, 1}, {kPill, 9, 1}}}},
       {.id = 903, .itemRate = 1, .numRate = {1, {{2, 1}}}, .itemInfo = {2, {{kSword, 3, 1}, {kArrow, 1, 1}}},
        .isCopy = true}}};
  TestRows<settings::TitleRow, &settings::TitleRow::titleId, &settings::TitleRow::titleLv> titles{
      settings::Title, {{.titleId = 13, .titleLv = 1, .conditionId = egame::TitleType::LoginDay, .needVal1 = 1}}};

  host::Player player = host::Player::create(1, "段青", 1, egame::Male).value();

  // Energy and money start at zero so that the player's totals can be compared with the rewards
  // themselves.
  void SetUp() override {
    host::PlayerData data = player.data();
    data.items.clear();
    for (const ItemRow& row : settings::Item) data.items[row.id] = {.typeId = row.id, .count = 2};
    data.info.energy = data.info.money = 0;
    player = host::Player(std::move(data));
  }
  auto scriptOf(int slot) { return script_mgr::getItemSc(*settings::Item[slot].scriptId); }
  Check check(int slot, const Value& choice = {}) { return scriptOf(slot)->isCanUse(slot, player, choice); }
  // Works once per slot in a test: SetUp() gives two units and the count afterwards must be
  // exactly one.
  Used use(int slot, const Value& choice = {}) {
    EXPECT_EQ(check(slot, choice).result.name, "Ok") << slot;
    const Used used = scriptOf(slot)->useItem(player, slot, choice);
    EXPECT_EQ(player.getItemCountByTypeId(slot), 1) << slot;
    return used;
  }
  // Keeps what is already in the bag and never frees a slot, so repeated calls have to go from
  // more free slots to fewer, as in 4, 3, 0.
  void fillBag(int freeSlots) {
    host::PlayerData data = player.data();
    const host::BagItem other{.typeId = 99, .count = 1};
    for (int slot = 1; slot <= global::BagCount::InitBagCount - freeSlots; ++slot) data.items.try_emplace(slot, other);
    player = host::Player(std::move(data));
  }
};

// The choice for item 10 is the 1-based number of a pair in its params: 2 picks one key, 3 hits
// the empty pair and 6 is past the end. For item 11 a choice that isn't a string counts as too
// short a name.
TEST_F(ServerItems, AreCheckedFirst) {
  const struct {
    int slot;
    Value choice;
    std::string_view result;
  } cases[] = {
      {1, {}, "Ok"},
      {2, {}, "UseItemNumLess"},  // without its keys
      {3, {}, "UseItemError"},
      {4, {}, "UseItemError"},
      {5, {}, "ItemCanNotUse"},
      {7, {}, "UseItemEnergyErr"},
      {10, 2, "Ok"},
      {10, {}, "UseItemError"},
      {10, 3, "UseItemError"},
      {10, 6, "UseItemError"},
      {10, 1.5, "UseItemError"},
      {10, "1", "UseItemError"},
      {10, record(), "UseItemError"},
      {11, "李青", "Ok"},
      {11, "段青", "LoginPlayerReName"},
      {11, "李", "CheckNameTooLess"},
      {11, 12, "CheckNameTooLess"},
  };
  for (const auto& [slot, choice, result] : cases)
    EXPECT_EQ(check(slot, choice).result.name, result) << slot << " " << textOf(choice);
  EXPECT_EQ(scriptOf(1)->isCanUse(50, player).result.name, "UseItemLess");
  EXPECT_TRUE(layer.logged("物品3的脚本参数1无值,请联系策划!"));
  EXPECT_TRUE(layer.logged("物品4的脚本参数1对应的奖励表(Price.csv)没有找到对应的奖励Id:999,请联系策划!"));
}

TEST_F(ServerItems, NeedFreeSlotsForTheirContents) {
  fillBag(4);
  // Package 902 needs at most 4 slots: 3 for three swords at maxCount 1, and one for the other
  // draw, such as 30 arrows, of which 18 top up the held stack of 2.
  EXPECT_EQ(check(15).result.name, "Ok");
  fillBag(3);
  // The 4 draws of package 900 count as a slot each, even though the pills can end up in one
  // stack.
  EXPECT_EQ(check(1).result.name, "UseItemNoSpace");
  EXPECT_EQ(check(1).info, std::vector<Value>{4});
  EXPECT_EQ(check(14).result.name, "Ok") << "it holds no items";
  // Several units of an item can be drawn, which may need more than one slot.
  EXPECT_EQ(check(15).info, std::vector<Value>{4});
  EXPECT_EQ(check(16).info, std::vector<Value>{6}) << "the same entry twice";
  EXPECT_EQ(check(10, 4).result.name, "Ok");
  fillBag(0);
  EXPECT_EQ(check(10, 4).info, std::vector<Value>{3});
  // Removing both units of item 13 frees a slot and the pill takes it, so the bag is full again
  // but now holds a stack to add to.
  player.removeItemByTypeId(13, 2, elog::LogItem::Use);
  player.addItem(kPill, 1, elog::LogItem::UseItemGet);
  EXPECT_EQ(check(10, 1).result.name, "Ok") << "it fits onto an existing stack";
}

TEST_F(ServerItems, BoxesGiveTheirPackage) {
  player.addItem(kKey, 2, elog::LogItem::UseItemGet);
  EXPECT_EQ(check(2).result.name, "UseItemNumLess") << "it takes three keys";
  player.addItem(kKey, 1, elog::LogItem::UseItemGet);
  const common_fun::PriceBlock price = use(2).price;
  EXPECT_EQ(player.getItemCountByTypeId(kKey), 0);
  EXPECT_EQ(player.getItemCountByTypeId(kPill), 8);
  EXPECT_EQ(player.info().money, 50);
  EXPECT_EQ(price.money, 50);
  EXPECT_EQ(price.item.at(kPill).get, 8);
  EXPECT_EQ(price.getItem, (std::map<int, int>{{17, 8}})) << "where the keys were";
  player.takeNews();
  EXPECT_TRUE(layer.logged("typeId=21 change=+8 why=UseItemGet"));

  // Choice 1 is the pair of 2 pills. The price reports this use alone, while the bag goes from 8
  // to 10.
  EXPECT_EQ(use(10, 1).price.item.at(kPill).get, 2);
  EXPECT_EQ(player.getItemCountByTypeId(kPill), 10);
}

TEST_F(ServerItems, GiveEnergyExperienceAndBuffs) {
  const TestRows<settings::YueliLvRow, &settings::YueliLvRow::lv> levels(
      settings::YueliLv, {{.lv = 1, .exp = 0}, {.lv = 2, .exp = 6}, {.lv = 3, .exp = 7}});
  EXPECT_EQ(use(6).price.energy, 15);
  EXPECT_EQ(player.info().energy, 15);
  // 6 experience meets the threshold of level 2 exactly and stays below the 7 of level 3.
  EXPECT_EQ(use(8).price.yueliExp, 6);
  EXPECT_EQ(player.info().yueliLv, 2);
  // Has to come before item 1 is used: its 500 raises the package's 50 money by half, to 75.
  use(13);
  EXPECT_EQ(use(1).price.money, 75);
}

TEST_F(ServerItems, ChangeTheCharacter) {
  const auto heroes = use(9).heroes;
  ASSERT_EQ(heroes.size(), 1);
  EXPECT_EQ(heroes[0].heroId, 12002);
  // A unit of item 9 is still in the bag, so the full hero set is what refuses it.
  for (int count = 0; count < global::HeroSet::MaxNum; ++count) player.addHero(12002, 3600);
  EXPECT_EQ(check(9).result.name, "HeroMaxNum");

  use(11, "李青");
  EXPECT_EQ(player.info().name, "李青");
  use(12);
  EXPECT_TRUE(player.info().titleInfo.activation.contains(13));
  EXPECT_EQ(check(12).result.name, "TitleHas");
}

}  // namespace
}  // namespace kx::sc_item
