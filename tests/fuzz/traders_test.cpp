/*
 * Sends one player through a random walk with fixed seeds, so a failure comes back at the same
 * step. Each step may restock the bag, takes a Fortune, runs one operation through Player::attempt
 * and takes a second Fortune. The difference between the two shows whether a refusal changed
 * something or a success created value. Finding, opening and buying come before the first
 * snapshot, so what they bring in is not counted as gain.
 */
#include "global/GameSet.hpp"
#include "global/Plaster.hpp"
#include "global/Sell.hpp"
#include "global/YueliLvFunc.hpp"
#include "host/player/equipment.hpp"
#include "host/server/items.hpp"
#include "host/server/store.hpp"
#include "host/server/trade.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "support/full_bags.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

/// A player who buys, wears, forges, fuses, composes, resolves, sells and opens random items, with a bag that is full,
/// nearly full or half empty. No sequence of operations may create value, and a refusal must change nothing. The
/// environment variable KX_TRADES sets the number of operations.
namespace kx::host {
namespace {

using egame::BagType;
using settings::ItemRow;

// Text that is not a number gives 0 steps. The run needs at least 34, because the last checks want
// 13 different successes and more than 20 refusals for lack of space.
int steps() {
  const char* wanted = std::getenv("KX_TRADES");
  return wanted == nullptr ? 20'000 : std::atoi(wanted);
}

/// The maximum silver that an item can be turned into. Forge levels count as on the most expensive piece, because they
/// can be moved there; fragments as a part of the whole item, needles as their shards.
double worth(const ItemRow& row, int forgeLv) {
  // Computed once, at the first call, so the item table must be loaded by then. Items that cannot
  // be worn count as 0 and cannot set the maximum.
  static const int highestPrice = [] {
    const auto priceOf = [](const ItemRow& item) { return item.equipPoint ? item.price : 0; };
    return std::ranges::max(settings::Item | std::views::transform(priceOf));
  }();
  // Only the surplus from forging is added to the row's own price. If the highest price were 1000
  // and its forged price 1300, a piece of 100 would be worth 400.
  double silver = row.price + global::Sell::getSellFrogeEquipPrice(highestPrice, forgeLv) - highestPrice;
  // An item can be sold or used up, not both, so the larger value counts and not the sum. With 3
  // fragments for a whole worth 900, each is worth at least 300. The recursion ends at an item
  // that produces nothing, so the rows must not form a circle.
  if (row.produceId && row.needNum.value_or(0) > 0)
    silver = std::max(silver, worth(settings::Item[*row.produceId], 0) / *row.needNum);
  if (row.class_ == egame::ItemType::Plaster) {
    const double shards = global::Plaster::ResolveGetNum[code(row.quality)];
    silver = std::max(silver, shards * settings::Item[global::Plaster::PlasterId].price);
  }
  return silver;
}

constexpr int kForgePoint = 60;   // the price of a forge point
constexpr int kOpener = 9548101;  // adds attributes to equipment of the first tier

// Items are counted by type over the bag and the equipment, not by slot, so moving a piece between
// them leaves the counts equal. The defaulted comparison covers silver, worth and counts together.
struct Fortune {
  double silver = 0;
  double worth = 0;
  std::map<int, int> items;

  explicit Fortune(const Player& player) : silver(player.info().money) {
    for (const auto* bag : {&player.data().items, &player.data().equips})
      for (const auto& [slot, item] : *bag) {
        items[item.typeId] += item.count;
        // The count multiplies the worth but not the forge points: 2 pieces worth 100 with exp 3
        // give 200 + 180 = 380. The function needs its namespace here, because the member of the
        // same name hides it.
        worth += host::worth(settings::Item[item.typeId], item.lv) * item.count + item.exp * kForgePoint;
      }
  }
  bool operator==(const Fortune&) const = default;
};
BOOST_DESCRIBE_STRUCT(Fortune, (), (silver, worth, items))

class Traders : public testing::Test {
 protected:
  // Must stay above the layer, whose services keep a pointer to it: members are built in this
  // order and destroyed in reverse.
  Store store;
  test::TestLayer layer{7, nullptr, [this](Services& services) { services.names = &store; }};
  std::shared_ptr<Character> character;

  // The first Player only supplies default data, which is changed and moved into the character.
  // The time is fixed to keep runs repeatable, and the large sums keep operations from failing
  // early for lack of money.
  void SetUp() override {
    startLayer(true);
    layer.time = 1'800'000'000;
    PlayerData data = Player::create(1, "段青", 1, egame::Male)->data();
    data.info.lv = 6;
    data.info.yueliLv = global::YueliLvFunc::getLevelUp(6);
    data.info.money = data.info.rmb = data.info.prestige = 1e9;
    character = store.addCharacter(Player(std::move(data)));
  }
  Player& player() { return character->player; }
  Random choices{7};  // separate from the layer's random numbers
  int any(int min, int max) { return static_cast<int>(choices.between(min, max)); }
  int anySlot() { return any(1, 40); }
  // One time in three a worn place from 1 to 8, otherwise a bag slot from 1 to 40, which may be
  // empty.
  EquipPlace anyPlace() {
    return any(0, 2) == 0 ? EquipPlace{BagType::Equip, any(1, 8)} : EquipPlace{BagType::Item, anySlot()};
  }
  // Draws up to three numbers. The set can be empty or smaller than the number of draws: 5, 5 and
  // 9 give {5, 9}.
  std::set<int> someOf(int max) {
    std::set<int> chosen;
    for (int left = any(0, 3); left > 0; --left) chosen.insert(any(1, max));
    return chosen;
  }

  /// Gives the player a random item, mostly equipment.
  void find() {
    const ItemRow* found;
    // Picks by position in the table, not by id. Equipment is taken at once, anything else only
    // one time in ten.
    do found = &settings::Item.begin()[any(0, static_cast<int>(settings::Item.size()) - 1)];
    while (!found->equipPoint && any(0, 9) > 0);
    player().addItem(found->id, any(1, 30), elog::LogItem::UseItemGet);
  }
  void open() { useItem(player(), {.index = anySlot(), .count = any(1, 3), .args = record({{1, any(1, 5)}})}); }

  // Refers to string literals, so it stays valid in the set of finished operations too.
  std::string_view last;
  Outcome trade() {
    const auto by = [&](std::string_view name, auto run) {
      last = name;
      return player().attempt(run);
    };
    // Forge has two of the 14 numbers, which leaves 13 different names. The test expects exactly
    // that many, so a new operation must raise its number.
    switch (any(1, 14)) {
      case 1: return by("wear", [&](Player& p) { return wear(p, anySlot()); });
      case 2: return by("takeOff", [&](Player& p) { return takeOff(p, egame::EquipPoint(any(1, 8))); });
      case 3:
      case 4: return by("forge", [&](Player& p) { return forge(p, anyPlace(), someOf(40)); });
      case 5: return by("inherit", [&](Player& p) { return inherit(p, anyPlace(), anyPlace()); });
      case 6: return by("fuse", [&](Player& p) { return fuse(p, anyPlace(), anyPlace(), any(1, 6)); });
      case 7: return by("fuseBack", [&](Player& p) { return fuseBack(p, anyPlace()); });
      case 8: return by("rollExtraAttrs", [&](Player& p) { return rollExtraAttrs(p, anyPlace(), someOf(6)); });
      case 9: return by("recreateExtraAttrs", [&](Player& p) { return recreateExtraAttrs(p, anyPlace(), someOf(6)); });
      case 10: return by("openExtraAttr", [&](Player& p) { return openExtraAttr(p, anyPlace()); });
      case 11:
        return by("sellItems", [&](Player& p) {
          // Both entries can name the same slot, and a count can be 0.
          return sellItems(p, {{anySlot(), any(0, 5)}, {anySlot(), any(0, 5)}});
        });
      case 12: return by("resolveItems", [&](Player& p) { return resolveItems(p, {anySlot(), anySlot()}); });
      case 13: return by("compose", [&](Player& p) { return compose(p, {anySlot(), anySlot()}); });
      default: return by("cast", [&](Player& p) { return cast(p, {egame::ItemType::Plaster, any(0, 3)}); });
    }
  }
  Outcome buySomething() {
    const settings::ShopRow& row = settings::Shop.begin()[any(0, static_cast<int>(settings::Shop.size()) - 1)];
    return player().attempt([&](Player& p) { return buy(p, {row.shopType, row.itemId, any(0, 3)}); });
  }
};

TEST_F(Traders, NeverCreateValue) {
  std::set<std::string_view> done;
  int noSpace = 0;
  for (int step = 0; step < steps(); ++step) {
    if (step % 3 == 0) find();
    if (step % 50 == 0) open();
    if (step % 100 == 0) std::ignore = buySomething();
    // Step 0 meets this condition too, so the bag is prepared before the first operation. The
    // tools are put in after the filling, at slots that anySlot can reach, and are renewed so that
    // operations using them can still succeed late in the run.
    if (step % 20 == 0) {
      leaveSpace(player(), kSpaces[any(0, 4)], [&] { find(); });
      for (const auto& [slot, tool] : {std::pair(1, global::GameSet::recastPropId), {2, kOpener}})
        player().setItem(BagType::Item, slot, {tool, 50}, elog::LogItem::UseItemGet);
    }
    const Fortune before(player());
    const Outcome outcome = trade();
    const Fortune after(player());
    if (!outcome.isOk()) {
      // Stops the test at once, because later steps would build on the changed state.
      ASSERT_EQ(before, after) << step << ": " << last << " was refused with " << outcome.result.name;
      noSpace += outcome.result == eopr::UseItemNoSpace;
    } else {
      done.insert(last);
    }
    // Only a gain is an error: selling goods worth 100 for 80 gives -20 and passes. The tolerance
    // absorbs rounding, for example from dividing a price by a number of fragments.
    const double gain = after.silver + after.worth - before.silver - before.worth;
    ASSERT_LE(gain, 0.01) << step << ": " << last << " created silver, or goods worth it";
    // Infinity would pass the comparison with 0, so it needs its own check.
    for (const double held : {player().info().money, player().info().point, player().info().rmb})
      ASSERT_TRUE(held >= 0 && std::isfinite(held)) << step;
    // A used-up stack must leave its slot; otherwise its type could remain here with a count of 0.
    for (const auto& [typeId, count] : after.items) ASSERT_GT(count, 0) << step << ", " << typeId;
  }
  EXPECT_EQ(done.size(), 13u);
  EXPECT_GT(noSpace, 20);
  // The result of useItem is dropped in open(), so the log is searched instead.
  EXPECT_FALSE(layer.logged("can't use item"));
}

}  // namespace
}  // namespace kx::host
