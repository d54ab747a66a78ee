/*
 * Exercises the changes a player can make to equipment: wearing, forging, inheriting levels,
 * fusing, changing extra attributes and selling. Each test starts from the same bag and passes its
 * change to the player's attempt(), then checks the result code, the silver spent and the pieces
 * left behind. Slots and attribute positions count from one, while the attribute vectors count
 * from zero. Many tests build on their own earlier steps, so the order of statements within them
 * matters.
 */
#include "host/player/equipment.hpp"

#include "global/BagCount.hpp"
#include "global/GameSet.hpp"
#include "global/YueliLvFunc.hpp"
#include "host/server/trade.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Player/YueliLv.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

using namespace egame;
using global::YueliLvFunc;

constexpr int kCoat = 9512140;       // of the first tier, purple
constexpr int kNextCoat = 9512240;   // of the second
// White, so it starts without extra attributes and takes only 5 forge levels; the fusing and
// inheriting tests depend on both.
constexpr int kWhiteRing = 9518110;

/// The items, of which white equipment has no extra attributes, and any other has three.
std::vector<settings::ItemRow> plainItems() {
  std::vector<settings::ItemRow> items(settings::Item.begin(), settings::Item.end());
  // With a single possible count in the list, rolling a new item can't vary the number of its
  // attributes, and tests may index them.
  for (settings::ItemRow& item : items)
    item.addAttrNumRate = {100, {{item.quality == Quality::White ? 0 : 3, 100}}};
  return items;
}

// Members are built in this order: the layer first, then the changed item rows, which plainItems()
// derives from the table as it is at that time. The owner comes last, in SetUp(), so its items are
// rolled from the changed rows.
struct Gear : testing::Test {
  test::TestLayer layer;
  settings::TestRows<settings::ItemRow> items{settings::Item, plainItems()};
  std::optional<Player> owner;

  void SetUp() override {
    startLayer(true);
    PlayerData data = Player::create(1, "段青", 1, Male)->data();
    data.info.money = 1e6;
    data.items.clear();
    for (const int typeId : {kCoat, kNextCoat, kWhiteRing, kCoat}) {
      BagItem item = newItem(typeId);
      item.count = 1;
      // The size is read before the insertion, so the slots become 1 to 4: coat, next coat, white
      // ring, coat. The materials added below start at slot 5, and slot 9 remains empty.
      data.items[static_cast<int>(data.items.size()) + 1] = item;
    }
    owner.emplace(std::move(data));
    owner->addYueliExp(settings::YueliLv[YueliLvFunc::getLevelUp(2) - 1].exp);  // the last level of the first tier
    owner->addItem(global::GameSet::recastPropId, 50, elog::LogItem::UseItemGet);
    owner->addItem(9548101, 10, elog::LogItem::UseItemGet);
  }
  // The slot must be filled, since the pointer is dereferenced unchecked. Tests that expect an
  // empty slot call findItem() instead.
  const BagItem& carried(int slot) { return *owner->findItem(BagType::Item, slot); }
  eopr::Result tried(const std::function<Outcome(Player&)>& work) { return owner->attempt(work).result; }
  // Gives the silver lost by a change that must succeed; a sale therefore yields a negative
  // number.
  double spent(const std::function<Outcome(Player&)>& work) {
    const double before = owner->info().money;
    EXPECT_EQ(tried(work), eopr::Ok);
    return before - owner->info().money;
  }
};

TEST_F(Gear, RequiresTheTierAndRaisesAttributes) {
  const double hp = owner->info().attrs.at(PlayerAttr::Hp);
  EXPECT_EQ(tried([](Player& p) { return wear(p, 2); }), results::TierLess);
  EXPECT_EQ(tried([](Player& p) { return wear(p, 1); }), eopr::Ok);
  EXPECT_EQ(owner->findItem(BagType::Equip, code(EquipPoint::Coat))->typeId, kCoat);
  EXPECT_GT(owner->info().attrs.at(PlayerAttr::Hp), hp);
  // A copy of the whole player, because the next loop overwrites every slot of the bag to leave no
  // room for the coat.
  const Player dressed = *owner;
  for (int slot = 1; slot <= global::BagCount::InitBagCount; ++slot)
    owner->setItem(BagType::Item, slot, {9541540, 1}, elog::LogItem::Equip);
  EXPECT_EQ(tried([](Player& p) { return takeOff(p, EquipPoint::Coat); }), eopr::UseItemNoSpace);
  owner = dressed;
  EXPECT_EQ(tried([](Player& p) { return takeOff(p, EquipPoint::Coat); }), eopr::Ok);
  // Compared exactly: taking the coat off must leave no remainder of its bonus.
  EXPECT_EQ(owner->info().attrs.at(PlayerAttr::Hp), hp);
  EXPECT_EQ(tried([](Player& p) { return takeOff(p, EquipPoint::Coat); }), results::EquipNone);
}

TEST_F(Gear, IsForgedFromOtherPieces) {
  // The consumed piece gives 100 points, which are enough for the levels 1 and 2.
  EXPECT_EQ(spent([](Player& p) { return forge(p, {BagType::Item, 1}, {4}); }), 100 * 60);
  EXPECT_EQ(carried(1).lv, 2);
  EXPECT_EQ(owner->findItem(BagType::Item, 4), nullptr);
  // The piece keeps its unforged values in attrs, and baseAttrsOf() applies the level: 10% for
  // each, rounded down. At level 2, a value of 57 becomes floor(68.4) = 68.
  EXPECT_EQ(baseAttrsOf(carried(1)).front().val, std::floor(carried(1).attrs.front().val * 1.2));
  for (const int other : {1, 5})  // the piece itself, and a material
    EXPECT_EQ(tried([&](Player& p) { return forge(p, {BagType::Item, 1}, {3, other}); }), results::EquipNone) << other;
  EXPECT_NE(owner->findItem(BagType::Item, 3), nullptr) << "a refusal consumes nothing";
  EXPECT_EQ(tried([](Player& p) { return forge(p, {BagType::Item, 1}, {}); }), eopr::UseItemNumLess);

  // Moves the levels to a piece of the next tier: 3000 for the tier, 1000 for the same quality, 500 per level.
  EXPECT_EQ(spent([](Player& p) { return inherit(p, {BagType::Item, 1}, {BagType::Item, 2}); }), 5000);
  // The price above is 3000 + 1000 + 2 * 500 = 5000. The target had no levels, so the source is
  // left with none, and the repeated attempt below has nothing to move.
  EXPECT_EQ(carried(1).lv, 0);
  EXPECT_EQ(carried(2).lv, 2);
  EXPECT_EQ(tried([](Player& p) { return inherit(p, {BagType::Item, 1}, {BagType::Item, 2}); }), results::InheritNone);
}

TEST_F(Gear, IsForgedFromNoMorePiecesThanItNeeds) {
  const EquipPlace ring{BagType::Item, 3};
  owner->addItem(kCoat, 30, elog::LogItem::UseItemGet);
  // Slot 2 holds the piece of the next tier, which is offered along with all coats but should be
  // spared.
  std::set<int> coats, all{2};
  for (const auto& [slot, item] : owner->data().items)
    if (item.typeId == kCoat) coats.insert(slot), all.insert(slot);
  const Player before = *owner;
  EXPECT_EQ(tried([&](Player& p) { return forge(p, ring, all); }), eopr::Ok);
  EXPECT_EQ(tried([&](Player& p) { return forge(p, ring, all); }), results::ForgeLvMost);
  EXPECT_EQ(owner->getItemCountByTypeId(kNextCoat), 1) << "the most valuable piece comes last";
  // The number of coats that brought the ring to its maximum. Restoring the earlier player then
  // allows a second run with one coat fewer.
  const int used = before.getItemCountByTypeId(kCoat) - owner->getItemCountByTypeId(kCoat);
  owner = before;
  const std::set<int> fewer(coats.begin(), std::next(coats.begin(), used - 1));
  EXPECT_EQ(tried([&](Player& p) { return forge(p, ring, fewer); }), eopr::Ok);
  const int scrap = owner->addItem(kWhiteRing, 1, elog::LogItem::UseItemGet).begin()->first;
  // The ring is one coat short of its maximum, so either of the two pieces offered completes it
  // and the other must be left.
  EXPECT_EQ(tried([&](Player& p) { return forge(p, ring, {2, scrap}); }), eopr::Ok) << "it isn't at its maximum yet";
  EXPECT_TRUE(owner->findItem(BagType::Item, 2) || owner->findItem(BagType::Item, scrap)) << "one of them suffices";
}

TEST_F(Gear, IsForgedAndFusedFromTheLevelsThatUnlockIt) {
  // The order of the cases matters, as each continues with the bag the previous one left: forging
  // gives the piece in slot 1 levels, inheriting moves them to slot 2, and fusing then consumes
  // slot 2.
  const struct {
    bool (*isOpen)(double lv);
    Outcome (*change)(Player& player);
  } cases[] = {
      {&YueliLvFunc::isSmithyStrLv, [](Player& p) { return forge(p, {BagType::Item, 1}, {4}); }},
      {&YueliLvFunc::isSmithyRecLv, [](Player& p) { return inherit(p, {BagType::Item, 1}, {BagType::Item, 2}); }},
      {&YueliLvFunc::isSmithyConLv, [](Player& p) { return fuse(p, {BagType::Item, 2}, {BagType::Item, 3}, 1); }}};
  PlayerData data = owner->data();
  data.info.yueliLv = 1;
  for (const auto& [isOpen, change] : cases) {
    // Climbs from the current level until the function opens, expecting a refusal at each level
    // before it. The level is not reset between cases.
    for (; !isOpen(data.info.yueliLv); ++data.info.yueliLv) {
      Player beginner(data);
      EXPECT_EQ(beginner.attempt(change).result, results::YueliLvLess) << data.info.yueliLv;
    }
    Player smith(data);
    EXPECT_EQ(smith.attempt(change).result, eopr::Ok) << data.info.yueliLv;
    data = smith.data();
  }
}

TEST_F(Gear, ExchangesForgeLevelsWithoutLoss) {
  const auto forged = [&](int slot, int lv, int exp) {
    BagItem item = carried(slot);
    item.lv = lv;
    item.exp = exp;
    owner->setItem(BagType::Item, slot, item, elog::LogItem::Equip);
  };
  const auto isForged = [&](int slot, int lv, int exp) { return carried(slot).lv == lv && carried(slot).exp == exp; };
  // Four different numbers, so that a lost, copied or mixed up level or experience value shows in
  // the checks below.
  forged(1, 20, 7);
  forged(2, 5, 3);
  EXPECT_EQ(tried([](Player& p) { return inherit(p, {BagType::Item, 1}, {BagType::Item, 3}); }), results::InheritMost);
  EXPECT_TRUE(isForged(1, 20, 7)) << "a white ring takes 5 levels";
  EXPECT_EQ(tried([](Player& p) { return inherit(p, {BagType::Item, 1}, {BagType::Item, 2}); }), eopr::Ok);
  EXPECT_TRUE(isForged(2, 20, 7));
  EXPECT_TRUE(isForged(1, 5, 3)) << "the levels are exchanged";
}

TEST_F(Gear, HoldsOneFusedAttributeThatCanBeRemoved) {
  // Copied before fusing, which consumes the piece in slot 1. Index 1 is the attribute that the
  // call names as position 2.
  const global::EquipAttr moved = carried(1).addAttrs.at(1);
  EXPECT_EQ(spent([](Player& p) { return fuse(p, {BagType::Item, 1}, {BagType::Item, 3}, 2); }), 1000);
  EXPECT_EQ(owner->findItem(BagType::Item, 1), nullptr);
  EXPECT_EQ(carried(3).addAttrs.size(), 1u);
  EXPECT_EQ(carried(3).addAttrs.front().key, moved.key);
  // The ring already holds a fused attribute, so a second one is refused until fuseBack() removes
  // the first.
  EXPECT_EQ(tried([](Player& p) {
              return fuse(p, {BagType::Item, 2}, {BagType::Item, 3}, 1);
            }),
            results::ExtraAttrFused);
  EXPECT_EQ(spent([](Player& p) { return fuseBack(p, {BagType::Item, 3}); }), 10);
  EXPECT_TRUE(carried(3).addAttrs.empty());
}

TEST_F(Gear, HasExtraAttributesThatCanBeChanged) {
  const common_fun::EquipAttrs before = carried(1).addAttrs;
  // Stops the test here if the count differs, since the checks below index the attributes
  // directly.
  ASSERT_EQ(before.size(), 3u);
  const auto kinds = [&] {
    std::set<PlayerAttr> found;
    for (const auto& attr : carried(1).addAttrs) found.insert(attr.key);
    return found;
  };
  const std::set<PlayerAttr> kindsBefore = kinds();

  // For a purple coat: 1,400 silver, or twice that with a locked position.
  EXPECT_EQ(spent([](Player& p) { return rollExtraAttrs(p, {BagType::Item, 1}, {2}); }), 2800);
  // Rolling changes values but not kinds, and the locked position 2, index 1, keeps its value too.
  EXPECT_EQ(kinds(), kindsBefore);
  EXPECT_EQ(carried(1).addAttrs[1].val, before[1].val);

  BagItem visited = carried(1);
  // Marks the attribute at position 2 as the fused one, to see whether the mark follows that
  // attribute through the recreations below.
  visited.fused = before[1].key;
  owner->setItem(BagType::Item, 1, visited, elog::LogItem::Equip);
  // Refused when all three positions are locked, which leaves nothing to change, and when the
  // locked position 4 doesn't exist.
  for (const auto change : {&rollExtraAttrs, &recreateExtraAttrs})
    for (const std::set<int>& locked : {std::set{1, 2, 3}, {4}})
      EXPECT_EQ(tried([&](Player& p) { return change(p, {BagType::Item, 1}, locked); }), results::ExtraAttrNone);
  bool isNew = false;
  for (int time = 0; time < 10; ++time) {
    ASSERT_EQ(tried([](Player& p) { return recreateExtraAttrs(p, {BagType::Item, 1}, {2}); }), eopr::Ok);
    EXPECT_EQ(carried(1).addAttrs[1].key, before[1].key);
    EXPECT_EQ(kinds().size(), 3u) << "duplicate attribute";
    // One recreation may happen to give the same kinds again, so a difference in any of the ten is
    // enough.
    isNew |= kinds() != kindsBefore;
  }
  EXPECT_TRUE(isNew);
  EXPECT_TRUE(carried(1).fused) << "the fused attribute was locked";
  // With a locked position, each recreation takes 2 of the 50 materials, which leaves 30 after
  // ten.
  EXPECT_EQ(owner->getItemCountByTypeId(global::GameSet::recastPropId), 50 - 10 * 2);
  // Now only position 1 is locked, so the marked kind can be replaced. The loop repeats until it
  // is gone, and the assertion ends the test if an attempt is refused. The mark must vanish with
  // its attribute.
  while (kinds().contains(before[1].key))
    ASSERT_EQ(tried([](Player& p) { return recreateExtraAttrs(p, {BagType::Item, 1}, {1}); }), eopr::Ok);
  EXPECT_FALSE(carried(1).fused);

  // Starts from three attributes; each opening must add one of a new kind, as the set of kinds
  // wouldn't grow with a duplicate.
  for (int size = 4; size <= global::GameSet::MaxEquipAttrs; ++size) {
    EXPECT_EQ(tried([](Player& p) { return openExtraAttr(p, {BagType::Item, 1}); }), eopr::Ok);
    EXPECT_EQ(kinds().size(), std::size_t(size));
  }
  EXPECT_EQ(tried([](Player& p) { return openExtraAttr(p, {BagType::Item, 1}); }), results::ExtraAttrMost);
}

TEST_F(Gear, RefusesChangesWithoutEquipmentOrSilver) {
  BagItem visited = carried(1);
  // Levels and a fused attribute give inherit() and fuseBack() something to work on. Without them,
  // these would be refused for that reason and not for the missing silver.
  visited.lv = 2;
  visited.fused = visited.addAttrs[0].key;
  owner->setItem(BagType::Item, 1, visited, elog::LogItem::Equip);
  // Pays the whole 1,000,000 from SetUp(), leaving no silver.
  ASSERT_EQ(owner->pay({{global::GameSet::moneyItemId, 1'000'000}}, elog::LogItem::Equip).result, eopr::Ok);
  const std::function<Outcome(Player&, const EquipPlace&)> changes[] = {
      [](Player& p, const EquipPlace& at) { return forge(p, at, {4}); },
      [](Player& p, const EquipPlace& at) { return inherit(p, at, {BagType::Item, 2}); },
      [](Player& p, const EquipPlace& at) { return fuse(p, at, {BagType::Item, 3}, 2); },
      [](Player& p, const EquipPlace& at) { return fuseBack(p, at); },
      [](Player& p, const EquipPlace& at) { return rollExtraAttrs(p, at, {}); },
      [](Player& p, const EquipPlace& at) { return recreateExtraAttrs(p, at, {}); },
      [](Player& p, const EquipPlace& at) { return openExtraAttr(p, at); }};
  using Place = std::pair<int, eopr::Result>;
  // Slot 1 is a proper piece that can't be paid for, slot 5 holds a material and slot 9 is empty.
  // Refusals change nothing, so all changes can share one player.
  const Place places[] = {{1, results::CostLess}, {5, results::EquipNone}, {9, results::EquipNone}};
  for (const auto& change : changes)
    for (const auto& [slot, result] : places)
      EXPECT_EQ(tried([&](Player& p) { return change(p, {BagType::Item, slot}); }), result) << &change - changes;
}

TEST_F(Gear, SellsForMoreWithForgeLevels) {
  ASSERT_EQ(tried([](Player& p) { return forge(p, {BagType::Item, 1}, {4}); }), eopr::Ok);
  const int price = settings::Item[kCoat].price;
  // Each forge level adds 20% of the price, rounded down in total. A price of 99 at level 2 gives
  // 99 + floor(39.6) = 138, and spent() reports -138.
  EXPECT_EQ(spent([](Player& p) { return sellItems(p, {{1, 1}}); }), -(price + std::floor(0.4 * price)));
  // Both entries name slot 2, which holds a single piece, so the amounts must be counted together.
  EXPECT_EQ(tried([](Player& p) { return sellItems(p, {{2, 1}, {2, 1}}); }), eopr::UseItemLess);
  // Replaces the row of the piece in slot 2 with one whose price of -1 marks it as not for sale.
  const settings::TestRows<settings::ItemRow> unsellable(settings::Item, {{.id = carried(2).typeId, .price = -1}});
  EXPECT_EQ(tried([](Player& p) { return sellItems(p, {{2, 1}}); }), results::ItemNoSell);
  EXPECT_NE(owner->findItem(BagType::Item, 2), nullptr);
}

}  // namespace
}  // namespace kx::host
