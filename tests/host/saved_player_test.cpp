/*
 * Loads and plays players whose saved data no longer matches the settings: rows that are gone,
 * fields of an older version, fewer breaks for a kung fu, and missing attributes. Data is altered
 * directly or sent through toValue and fromValue, which stands for saving and loading. The player
 * must then stay playable, lose nothing that a restored row could bring back, and gain nothing
 * from it.
 */
#include "global/GameSet.hpp"
#include "host/player/equipment.hpp"
#include "host/server/copies.hpp"
#include "host/server/idle.hpp"
#include "host/server/kongfu.hpp"
#include "host/server/story.hpp"
#include "host/server/trade.hpp"
#include "settings/Host/Kongfu.hpp"
#include "support/one_player.hpp"
#include "support/played_server.hpp"
#include "support/test_rows.hpp"

/// Rows can be deleted or changed after a player has been saved.
namespace kx::host {
namespace {

using SavedPlayer = OnePlayer;

TEST_F(SavedPlayer, PlaysOnWithoutDeletedRows) {
  constexpr int kDeleted = 7777;
  const int weapon = code(egame::EquipPoint::Weapon);
  // Kept for the end of the test, where a weapon that still has a row is needed.
  const int newWeapon = player.data().equips.at(weapon).typeId;
  change([&](PlayerData& data) {
    data.info.sceneId = data.opening.acupointId = data.kongfu.at(1).typeId = kDeleted;
    data.equips.at(weapon).typeId = kDeleted;
    data.items = {{1, {.typeId = kDeleted, .count = 5}}};
  });
  // Forgets the lines of the preparation, so the check below covers just the play that follows.
  layer.lines.clear();
  layer.time += kDay;
  player.passTime();
  EXPECT_GT(meetEvents(player).count, 0);
  std::ignore = fightLevel(player, settings::Chapter[1]);
  for (const auto& line : layer.lines) EXPECT_EQ(line.level, platform::Logger::Level::Info) << line.text;
  EXPECT_EQ(player.info().sceneId, global::AutoFight::InitPlayerSceneId);
  EXPECT_EQ(player.data().opening.acupointId, 0);
  // The deleted acupoint was being opened. It must be dropped, not entered as open under a
  // meridian 0.
  EXPECT_FALSE(player.data().meridianInfo.contains(0));

  EXPECT_EQ(ask(&resolveItems, {1}), "UseItemLess");
  EXPECT_EQ(ask(&compose, {1}), "UseItemLess");
  // Selling clears the slot but pays nothing, as there is no row to take a price from.
  const double money = player.info().money;
  EXPECT_EQ(ask(&sellItems, {{1, 5}}), "Ok") << "otherwise they would fill the bag for ever";
  EXPECT_EQ(player.findItem(egame::BagType::Item, 1), nullptr);
  EXPECT_EQ(player.info().money, money);
  EXPECT_EQ(ask(&setUseKongfu, {1}), "KongfuNone");
  EXPECT_EQ(ask(&addKongfuLv, {1}), "KongfuNone");
  EXPECT_EQ(takeOff(player, egame::EquipPoint::Weapon).result.name, "EquipNone");
  const int slot = player.addItem(newWeapon, 1, elog::LogItem::Trade).begin()->first;
  EXPECT_TRUE(wear(player, slot).isOk());
  // Wearing swaps the two: the new weapon leaves the slot and the one without a row takes its
  // place.
  EXPECT_EQ(player.data().items.at(slot).typeId, kDeleted) << "the row may come back";
}

TEST_F(SavedPlayer, OfAnOlderVersionLoads) {
  const Value saved = toValue(player.data());
  // Takes out the fields that such a save lacks and then adds the ones that it had instead.
  for (const char* newer : {"hallRuns", "summonMisses"}) saved.record()->set(newer, {});
  saved.record()->set("trialHall", record({{"time", layer.time}, {"count", 5}, {"buyCount", 0}}));
  saved.record()->set("summonWaits", record({{5, 60}, {6, 12'800}}));
  player = Player(fromValue<PlayerData>(saved));
  EXPECT_TRUE(checkCopy(player, {.id = 121}).isOk());
}

TEST_F(SavedPlayer, KeepsBreaksWhileAKongfuHasFewer) {
  LearnedKongfu learned = kongfu(1);
  // The highest break that today's row knows, so the shortened row below is sure to have fewer.
  const int breaks = learned.breakTimes = settings::Kongfu[learned.typeId].breakInfo.rbegin()->first;
  ASSERT_GT(breaks, 0);
  player.setKongfu(1, learned);
  const double power = kongfu(1).damage;
  // Works on a copy with plenty of experience and money, so asking for the price leaves the player
  // as he was.
  const auto priceOfRealm = [&] {
    Player rich = player;
    rich.addYueliExp(1e6);
    rich.earn(global::GameSet::moneyItemId, 1e6, elog::LogItem::Trade);
    const double before = rich.info().money;
    EXPECT_TRUE(raiseRealm(rich, {1}).isOk());
    return before - rich.info().money;
  };
  const double price = priceOfRealm();
  {
    std::vector<settings::KongfuRow> rows(settings::Kongfu.begin(), settings::Kongfu.end());
    // Leaves break 0 as the only one. The real rows return at the end of the block, when `changed`
    // is destroyed.
    std::ranges::find(rows, learned.typeId, &settings::KongfuRow::id)->breakInfo = {{0, {}}};
    const settings::TestRows<settings::KongfuRow> changed(settings::Kongfu, std::move(rows));
    // Saves and loads while the row is short, the moment when the number of breaks could be lost
    // for good.
    player = Player(fromValue<PlayerData>(toValue(player.data())));
    player.update();
    EXPECT_EQ(kongfu(1).breakTimes, 0);
    EXPECT_GT(kongfu(1).damage, 0);
    EXPECT_EQ(priceOfRealm(), price);
  }
  player.update();
  // The breaks count as 0 while the row lacks them, but the number reached is kept and applies
  // again with the full row.
  EXPECT_EQ(kongfu(1).breakTimes, breaks);
  EXPECT_EQ(kongfu(1).damage, power);
}

TEST_F(PlayedServer, ARestoredPlayerGetsTheAttributesOfTodaysRows) {
  const auto client = newClient();
  PlayerData data = Player::create(5, "段青", 1, egame::Male)->data();
  // Empties the saved attributes and remembers them. They can match after the login only if they
  // were worked out from the rows again.
  const auto attrs = std::exchange(data.info.attrs, {});
  server.store().restore("li", Player(data));
  client->logIn("li");
  EXPECT_EQ(ownPlayer("name"), Value("段青"));
  EXPECT_EQ(server.store().character(5)->player.info().attrs, attrs);
}

}  // namespace
}  // namespace kx::host
