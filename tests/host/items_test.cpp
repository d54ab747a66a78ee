/*
 * Checks what using items from the bag does, how many units a request uses up, and when it is
 * refused. The fixture UsedItems replaces the item and package tables with small ones and fills
 * all but two slots, so the tests can foresee when the bag runs full. Requests go through use(),
 * which calls useItem and also checks that the answer is a valid message for the client.
 */
#include "host/server/items.hpp"
#include "host/server/store.hpp"

#include "global/BagCount.hpp"
#include "global/SpecialHero.hpp"
#include "network/messagedef.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

using settings::TestRows;

constexpr int kOneNeedle = 7, kAxe = 8, kPill = 21, kSword = 22, kSilverChest = 9540006;
constexpr int kOfHero = 535;  // the package of the hero whom the first card summons

/// Each item is in the slot with its id.
struct UsedItems : testing::Test {
  Store store;
  // The layer is given a pointer to store, which is therefore declared before it and destroyed
  // after it.
  test::TestLayer layer{1, nullptr, [this](Services& services) { services.names = &store; }};
  // As the initializer of a member, this runs after the layer is made and before the tables below.
  // In SetUp() it would come after them.
  bool isStarted = (startLayer(true), true);
  TestRows<settings::ItemRow> items{settings::Item,
                                    {{.id = 1, .scriptId = 3, .params = {"900"}},
                                     {.id = 2, .scriptId = 6, .params = {"1000"}},
                                     {.id = 3, .scriptId = 7, .params = {"1"}},
                                     {.id = 4, .scriptId = 7, .params = {"11"}},  // an unknown card
                                     {.id = 5, .scriptId = 10},
                                     {.id = 6, .equipPoint = egame::EquipPoint::Forge, .limitLv = 1},
                                     {.id = kOneNeedle, .class_ = egame::ItemType::Plaster, .scriptId = 9,
                                      .params = {"7", "30"}, .effectType = 1},
                                     {.id = kAxe, .equipPoint = egame::EquipPoint::Weapon, .limitLv = 1},
                                     {.id = kSword, .maxCount = 1},
                                     {.id = kSilverChest, .scriptId = 6, .params = {"1000"}}}};
  // Each package pays exactly one sword, which doesn't stack, so each reward needs a free slot of
  // its own.
  TestRows<settings::PriceRow> packages{
      settings::Price,
      {{.id = 900, .money = 50, .itemRate = 1000, .numRate = {1, {{1, 1}}}, .itemInfo = {1, {{kSword, 1, 1}}}},
       {.id = kOfHero, .money = 70, .itemRate = 1000, .numRate = {1, {{1, 1}}}, .itemInfo = {1, {{kSword, 1, 1}}}}}};
  std::shared_ptr<Character> character;

  void SetUp() override {
    PlayerData data = Player::create(1, "段青", 1, egame::Male)->data();
    data.items.clear();
    // Slots are filled by number, also where the table has no such item, as for kPill. Slot kSword
    // thus holds five swords from the start.
    for (int slot = 1; slot <= global::BagCount::InitBagCount - 2; ++slot)
      data.items[slot] = {.typeId = slot, .count = 5};
    // An open acupoint, without which the needle would have no target.
    data.meridianInfo[1][101] = {};
    character = store.addCharacter(Player(std::move(data)));
  }
  Player& player() { return character->player; }
  RecordRef use(const UseItem& request) {
    const RecordRef answer = useItem(player(), request);
    EXPECT_TRUE(messagedef::checkMsg(record({{"id", "SC_UseItemRet"}, {"msg", answer}})));
    return answer;
  }
  static int result(const eopr::Result& result) { return result.code(); }
};

TEST_F(UsedItems, AreUsedUntilOneIsRefused) {
  // Two free slots take two swords, and the third unit is refused. So two of four are used, 2 * 50
  // = 100 money is paid, and three of the five units remain.
  const RecordRef answer = use({.index = 1, .count = 4});
  EXPECT_EQ(answer->get("result"), eopr::Ok.toValue());
  EXPECT_EQ(answer->get("count"), Value(2)) << "the bag is full";
  EXPECT_EQ(answer->get("price").record()->get("money"), Value(100));
  EXPECT_EQ(player().getItemCountByTypeId(kSword), 5 + 2);
  EXPECT_EQ(player().getItemCountByTypeId(1), 3);
  for (const int slot : {1, 3}) EXPECT_EQ(use({.index = slot})->get("info").record()->get(1), Value(1)) << "free slots";

  // Using all five units empties slot 2. That is the one free slot into which the first card below
  // puts its sword, while the second card finds the bag full again.
  EXPECT_EQ(use({.index = 2, .count = 5})->get("price").record()->get("yueli"), Value(5000));
  EXPECT_FALSE(player().getItem(egame::BagType::Item, 2));

  const RecordRef met = use({.index = 3, .count = 2});
  EXPECT_EQ(met->get("addHeroList").record()->count(), 1) << "there was room for one reward";
  EXPECT_EQ(met->get("price").record()->get("money"), Value(70));
  EXPECT_EQ(player().getItemCountByTypeId(kSword), 5 + 3);
  EXPECT_EQ(player().getHeroCount(), 1);
  const int stay = global::SpecialHero::list[1].heroList.begin()->time;
  EXPECT_EQ(player().info().heroInfo.at(1).passTime, layer.time + stay) << "the card's time, not that of met heroes";
}

TEST_F(UsedItems, AreLimitedPerRequest) {
  player().setItem(egame::BagType::Item, 2, {.typeId = 2, .count = 5000}, elog::LogItem::Use);
  EXPECT_EQ(use({.index = 2, .count = 5000})->get("count"), Value(kMaxUnits));
  // What exceeds the limit stays in the bag and is neither lost nor refused.
  EXPECT_EQ(player().getItemCountByTypeId(2), 5000 - kMaxUnits);
}

TEST_F(UsedItems, CountChestsForATitle) {
  player().setItem(egame::BagType::Item, 9, {.typeId = kSilverChest, .count = 5}, elog::LogItem::Use);
  use({.index = 9, .count = 3});
  // Item 2 has the same script and parameters as the chest but must not count, because the title
  // goes by the item's id.
  use({.index = 2});
  EXPECT_EQ(player().getTitleRecord().at(egame::TitleType::SilverBox), 3);
  EXPECT_FALSE(player().getTitleRecord().contains(egame::TitleType::GoldBox));
}

TEST_F(UsedItems, AreRefused) {
  // Among the cases are an empty slot, more units than the five there are, an item without a row,
  // an equipPoint that can't be worn, the name the player already has, and a name that isn't
  // wrapped in a list.
  const struct {
    UseItem request;
    std::string_view result;
  } cases[] = {{{.index = global::BagCount::InitBagCount - 1}, "UseItemLess"},
               {{.index = -1}, "UseItemLess"},
               {{.bagType = egame::BagType::Kongfu, .index = 1}, "UseItemLess"},
               {{.index = 1, .count = 6}, "UseItemNumLess"},
               {{.index = 1, .count = 0}, "UseItemNumLess"},
               {{.index = kPill}, "ItemNoUse"},
               {{.index = 4}, "UseItemError"},
               {{.index = 6}, "ItemNoUse"},
               {{.index = 5, .args = list({"段青"})}, "LoginPlayerReName"},
               {{.index = 5, .args = "李青"}, "CheckNameTooLess"}};
  for (const auto& [request, result] : cases)
    EXPECT_EQ(use(request)->get("result"), eopr::Result{result}.toValue()) << request.index << " " << result;
  // A refusal costs nothing: the items in the first five slots are all still there.
  for (int slot = 1; slot <= 5; ++slot) EXPECT_EQ(player().getItemCountByTypeId(slot), 5) << slot;
}

TEST_F(UsedItems, RenameThePlayerOnce) {
  // Three units are asked for but one is used, since the name can change only once with the same
  // request.
  EXPECT_EQ(use({.index = 5, .count = 3, .args = list({"李青"})})->get("count"), Value(1));
  EXPECT_EQ(player().info().name, "李青");
  // The new name is also among the news, from which the client learns of changes.
  EXPECT_EQ(player().takeNews().info.at("name"), Value("李青"));
  EXPECT_EQ(player().getItemCountByTypeId(5), 4);
}

TEST_F(UsedItems, EquipmentIsWorn) {
  EXPECT_EQ(use({.index = kAxe})->get("result"), eopr::Ok.toValue());
  EXPECT_EQ(player().findItem(egame::BagType::Equip, code(egame::EquipPoint::Weapon))->typeId, kAxe);
}

TEST_F(UsedItems, AnAcupointTakesOneNeedle) {
  // The count of a needle is cut to one per request, unlike that of the other items, which are
  // used until one is refused.
  EXPECT_EQ(use({.index = kOneNeedle, .count = 3, .desIdx = 101})->get("count"), Value(1));
  EXPECT_EQ(player().getItemCountByTypeId(kOneNeedle), 4);
}

}  // namespace
}  // namespace kx::host
