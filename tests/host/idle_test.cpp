/*
 * Checks what a player earns from events while away, how a nearly full bag is handled, and how it
 * is told. The tests set the clock forward, call meetEvents and look at both its result and the
 * player. The largest one runs the same random draws through a simple reference, PlainEvents, and
 * compares the sums. Others replace whole settings tables with TestRows for the length of a scope,
 * so that the outcome of an event is known.
 */
#include "host/server/idle.hpp"

#include "base/layer.hpp"
#include "global/AutoFight.hpp"
#include "global/BagCount.hpp"
#include "global/GameSet.hpp"
#include "global/HeroSet.hpp"
#include "host/client/events.hpp"
#include "host/player/results.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/Scene.hpp"
#include "support/one_player.hpp"
#include "support/played_server.hpp"
#include "support/test_rows.hpp"

#include <numeric>

namespace kx::host {
namespace {

using Idle = OnePlayer;
using global::HeroSet;

/// Draws an index with these weights.
std::size_t pick(std::vector<int> widths) {
  // Running totals turn a draw into an index: {2, 0, 3} becomes {2, 2, 5}, so 2 gives index 0 and
  // 3 gives index 2. An index without weight is not drawn, because lower_bound stops at the first
  // of equal totals. The list must not be empty.
  std::partial_sum(widths.begin(), widths.end(), widths.begin());
  const auto drawn = Layer::current().random().between(1, widths.back());
  return static_cast<std::size_t>(std::ranges::lower_bound(widths, drawn) - widths.begin());
}

// Weights are taken in the order of the map's keys, so the same draw leads to the same member. The
// result refers into the given map, which has to outlive it.
template <class Members>
const auto& pickOf(const Members& members) {
  std::vector<int> widths;
  for (const auto& [id, member] : members) widths.push_back(member.rate);
  return std::next(members.begin(), static_cast<std::ptrdiff_t>(pick(widths)))->second;
}

/// A plain reference implementation: one event after another.
struct PlainEvents {
  double money = 0, point = 0;
  std::map<int, int> items{};
  std::vector<int> heroes{};

  // The draws are made in a fixed order: kind, event, type, opponent, package. The test gives
  // meetEvents the same random state, so one draw more, less or earlier here would make all later
  // events differ.
  PlainEvents(int sceneId, int events, double since, double buffEnd) {
    for (int event = 1; event <= events; ++event) {
      std::vector<int> rates;
      for (const int rate : settings::Scene[sceneId].eventRate) {
        // The first rate belongs to type 1, so the number of rates so far plus one is the type of
        // the next. A kind that is out of play keeps its place with a weight of 0, or the index
        // drawn below would mean another kind.
        const settings::EventOneRow* drawn = settings::EventOne.find(static_cast<int>(rates.size()) + 1);
        rates.push_back(drawn != nullptr && drawn->rate > 0 ? rate : 0);
      }
      const int kind = static_cast<int>(pick(rates)) + 1;
      const int eventId = pickOf(settings::EventOne[kind].info).id;
      const int type = pickOf(settings::EventTwo[eventId].info).type;
      // In these scenes only type 6 pays. The skip comes after three draws, which are used up even
      // though the event gives nothing.
      if (type != 6 && sceneId >= 1000) continue;
      const settings::Opponent& met = type == 6 ? pickOf(settings::EventNpc[{sceneId, 6}].info)
                                                : pickOf(settings::Monster[{sceneId, type}].info);
      if (type == 6) heroes.push_back(met.id);
      const common_fun::PriceInfo price = common_fun::getPriceInfo(met.priceId);
      const double silver = price.money.value_or(0);
      // An event at the very end of the buff is no longer raised: with an hour, number 119 at 3570
      // s is, and number 120 at 3600 s isn't. Rounding is done per event, so 5 silver becomes 7,
      // and two such events give 14, not 15.
      money += since + 30 * event < buffEnd ? std::floor(silver * 1.5) : silver;
      point += price.point.value_or(0);
      for (const auto& [itemId, count] : price.item) items[itemId] += count;
    }
  }
};

TEST_F(Idle, ReturningPaysTheEventsOfTheTimeAway) {
  constexpr int kMostMet = HeroSet::MaxNum - 5;  // cards can summon five more
  // There is one event per full 30 seconds: a day has 86,400 / 30 = 2880, and 8 hours and 29
  // seconds have 960 with 29 seconds left over. The second case is longer than the time that is
  // paid, and its player has room for just two more heroes.
  const struct {
    int sceneId;
    double away;
    int events;
    int heroes;  // that the player already has
  } cases[] = {{101, kDay, 2880, 0},
               {605, 3 * kDay, global::AutoFight::MaxEventTime / 30, kMostMet - 2},
               {1003, kDay, 2880, 0},
               {302, 8 * kHour + 29, 960, 0},
               {101, 29, 0, 0}};
  constexpr int kNeverFound = 200;  // it stands for a reward in lists
  for (const auto& [sceneId, away, events, heroes] : cases) {
    SCOPED_TRACE(sceneId);
    const Player before = player;
    const double since = layer.time, buffEnd = since + kHour;
    change([&](PlayerData& data) {
      data.info.sceneId = sceneId;
      // Their time ends after nine days, later than the longest absence of three, so they still
      // take up places when the events are met.
      for (int hero = 1; hero <= heroes; ++hero) data.info.heroInfo[hero] = {hero, 1111, since + 9 * kDay};
      data.items.clear();
      for (int slot = 1; slot <= global::BagCount::InitBagCount - 20; ++slot)
        data.items[slot] = {.typeId = kNeverFound, .count = 1};
    });
    player.addItemBuff(code(egame::ItemAddType::Money), kHour, code(egame::ItemBuffType::Ratio), 500);
    const double money = player.info().money, point = player.info().point;

    // The reference uses up draws, so the state is saved before it and put back after it. Anything
    // random between these lines and meetEvents would break the comparison.
    const Random dice = layer->random();
    const PlainEvents plain(sceneId, events, since, buffEnd);
    layer->random() = dice;
    layer.time += away;
    player.passTime();
    const MetEvents met = meetEvents(player);
    EXPECT_EQ(met.leaveTime, events == 0 ? 0 : away);

    double sold = 0;
    // For each kind these hold the dearest item that was sold and the cheapest that was kept. If a
    // kept item costs 80, no sold one of that kind may cost more than 80.
    std::map<std::pair<bool, egame::Quality>, int> maxSold, minKept;  // by whether they stack, and by quality
    std::map<int, int> items;
    for (const auto& [itemId, units] : met.item) {
      EXPECT_EQ(player.getItemCountByTypeId(itemId), units.get);
      EXPECT_EQ(units.sell, units.noGet) << itemId;
      items[itemId] = units.get + units.sell;
      const settings::ItemRow& item = settings::Item[itemId];
      const int price = item.price;
      const std::pair kind(item.maxCount != 1, item.quality);
      sold += units.sell * price;
      if (units.sell > 0) maxSold[kind] = std::max(maxSold[kind], price);
      // try_emplace leaves an earlier value alone, so the lowest price survives from item to item.
      // Negative prices are left out below, as they would fall under the 0 that maxSold gives for
      // a kind of which nothing was sold.
      int& least = minKept.try_emplace(kind, std::numeric_limits<int>::max()).first->second;
      if (units.get > 0 && price >= 0) least = std::min(least, price);
    }
    for (const auto& [kind, price] : minKept) EXPECT_LE(maxSold[kind], price);
    EXPECT_EQ(items, plain.items) << "with a full bag, items are sold";
    EXPECT_GE(player.getFreeSpace(), 6) << "some slots stay empty";
    EXPECT_EQ(player.info().money, money + plain.money + sold);
    EXPECT_EQ(player.info().point, point + plain.point);
    // Heroes are taken in the order they are met until there is no more room. In the second case
    // that is the first two at most.
    const auto welcome = std::min<std::ptrdiff_t>(std::ssize(plain.heroes), kMostMet - heroes);
    EXPECT_EQ(met.hero, std::vector(plain.heroes.begin(), plain.heroes.begin() + welcome));
    EXPECT_EQ(player.getHeroCount(), heroes + std::ssize(met.hero));
    EXPECT_EQ(meetEvents(player).count, 0) << "they are paid once";
    layer.time += 1;
    // Seconds that don't fill an event are carried over. After 8 hours and 29 seconds, one more
    // second completes event 961; after a whole day it completes none.
    EXPECT_EQ(meetEvents(player).count, sceneId < 1000 && std::fmod(away, 30) == 29 ? 1 : 0);
    // Player and clock go back together, so each case starts from the same state.
    player = before;
    layer.time = since;
  }
}

TEST_F(Idle, ANightWithAnAlmostFullBagKeepsWhatStacks) {
  constexpr int kFull = 150;
  change([](PlayerData& data) {
    data.info.sceneId = 605;
    data.items.clear();
    for (int slot = 1; slot <= kFull; ++slot) data.items[slot] = {.typeId = 200, .count = 1};
  });
  layer.time += 8 * kHour;
  const MetEvents met = meetEvents(player);
  int sold = 0;
  for (const auto& [itemId, units] : met.item) {
    sold += units.sell;
    // Only items that don't stack may be turned away, however many units of the others were found.
    EXPECT_TRUE(units.noGet == 0 || settings::Item[itemId].maxCount == 1) << settings::Item[itemId].name;
  }
  EXPECT_GT(sold, 0);
  EXPECT_EQ(player.getFreeSpace(), 24) << "room for new kinds of stacks on the next night";
  EXPECT_NE(tellEvents(met).find(std::to_string(sold) + "件"), std::string::npos) << tellEvents(met);
  SceneEvent event = met.last;
  // The last event is given the totals of the whole night, so its text has to mention the sold
  // items too.
  event.price = met;
  EXPECT_TRUE(tellEvent(event).starts_with(settings::EventOneCL[event.oneId].desc.shown)) << tellEvent(event);
  EXPECT_NE(tellEvent(event).find(std::to_string(sold) + "件"), std::string::npos) << tellEvent(event);
}

TEST_F(Idle, OnlyWhatHasGrownIsTold) {
  SceneEvents events;
  EXPECT_EQ(tellEvents(events), "你不在的时候，腿自己走了一路，空着手回来的。");
  events.item[200].get = 9;
  // The parts have an order of their own: silver is told before items below, although the items
  // were set first.
  EXPECT_EQ(tellEvents(events), "你不在的时候，腿自己走了一路：包袱里多了9件东西。");
  events.money = 5;
  EXPECT_EQ(tellEvents(events), "你不在的时候，腿自己走了一路：银两多了5，包袱里多了9件东西。");
}

/// The packages of all events, each with this item.
std::vector<settings::PriceRow> packagesWith(int itemId, int count) {
  std::vector<settings::PriceRow> packages(settings::Price.begin(), settings::Price.end());
  // Rows are replaced whole and keep just their id, so each opponent still finds its package, but
  // money and points are gone. With one entry in each list an event pays exactly the given count.
  for (settings::PriceRow& package : packages)
    package = {.id = package.id, .itemRate = 1000, .numRate = {1, {{1, 1}}}, .itemInfo = {1, {{itemId, count, 1}}}};
  return packages;
}

TEST_F(Idle, RareThingsAreKeptInANearlyFullBag) {
  constexpr int kWhiteCoat = 9512110, kPurpleCoat = 9512140, kGoldCoat = 9512150, kHerb = 9541540;
  change([](PlayerData& data) {
    for (int slot = 1; slot <= global::BagCount::InitBagCount - 24; ++slot)
      data.items[slot] = {.typeId = 200, .count = 1};
  });
  // The bag isn't reset between cases, so each number builds on the one before. Of an hour's 120
  // events, white coats take no slot, purple ones take 12 of 24, the herbs share one stack, and
  // gold coats take 5 more.
  for (const auto& [found, free] : {std::pair(kWhiteCoat, 24), {kPurpleCoat, 12}, {kHerb, 11}, {kGoldCoat, 6}}) {
    const settings::TestRows<settings::PriceRow> rows(settings::Price, packagesWith(found, 1));
    layer.time += kHour;
    std::ignore = meetEvents(player);
    EXPECT_EQ(player.getFreeSpace(), free) << settings::Item[found].name;
  }
}

TEST_F(Idle, TheRarestStacksAreKeptFirst) {
  constexpr int kHerb = 9541538, kGoldChest = 9540059;
  change([](PlayerData& data) {
    // Seven free slots are one more than the six that stay empty in the tests above, so there is
    // room for a single new stack.
    for (int slot = 1; slot <= global::BagCount::InitBagCount - 7; ++slot)
      data.items[slot] = {.typeId = 200, .count = 1};
  });
  std::vector<settings::PriceRow> packages = packagesWith(kHerb, 1);
  for (settings::PriceRow& package : packages) package.itemInfo = {2, {{kHerb, 1, 1}, {kGoldChest, 1, 1}}};
  const settings::TestRows<settings::PriceRow> rows(settings::Price, std::move(packages));
  layer.time += kHour;
  std::ignore = meetEvents(player);
  EXPECT_GT(player.getItemCountByTypeId(kGoldChest), 0);
  EXPECT_EQ(player.getItemCountByTypeId(kHerb), 0);
}

TEST_F(Idle, GroupsWithoutWeightsGiveNoEvents) {
  // The player is put back after each try, but the clock is not, so the second try covers two days
  // and the third three.
  const auto meetsNothing = [&] {
    const Player before = player;
    layer.time += kDay;
    const MetEvents met = meetEvents(player);
    player = before;
    return met.count == 0 && met.money == 0;
  };
  {
    const settings::TestRows<settings::SceneRow> scenes(settings::Scene, {{.id = 101, .eventRate = {}}});
    EXPECT_TRUE(meetsNothing());
  }
  {
    const settings::TestRows events(settings::EventOne, {{.type = 1, .rate = 0, .info = {{1001, {.id = 1001}}}}});
    EXPECT_TRUE(meetsNothing());
  }
  // With the real tables back, events do come, which shows that the tries above could have failed.
  EXPECT_FALSE(meetsNothing());
}

TEST_F(Idle, EventsThatAreOutOfPlayCostNoOthers) {
  std::vector<settings::EventOneRow> kinds(settings::EventOne.begin(), settings::EventOne.end());
  for (settings::EventOneRow& kind : kinds)
    if (kind.type == 2) kind.rate = 0;
  // This table is looked up by type rather than by id, hence the second template argument.
  const settings::TestRows<settings::EventOneRow, &settings::EventOneRow::type> rows(settings::EventOne, kinds);
  layer.time += kDay;
  // The weight of the removed kind goes to the others: the day still has its full number of
  // events, none of them empty.
  EXPECT_EQ(meetEvents(player).count, static_cast<int>(kDay / global::AutoFight::GetEventTime));
}

TEST_F(Idle, CurrenciesAmongTheItemsOfAPackageAreEarned) {
  using global::GameSet;
  const settings::TestRows<settings::PriceRow> rows(settings::Price, packagesWith(GameSet::prestigeItemId, 3));
  layer.time += kDay;
  const MetEvents met = meetEvents(player);
  EXPECT_GT(met.count, 0);
  // Each event pays three units, which are added to the player's prestige instead of taking a slot
  // in the bag.
  EXPECT_EQ(player.info().prestige, 3 * met.count);
  EXPECT_EQ(player.getItemCountByTypeId(GameSet::prestigeItemId), 0);
}

TEST_F(Idle, ScenesAreOpenUpToThePlayersTier) {
  const std::pair<int, std::string_view> cases[] = {
      {101, "Ok"},         {105, "Ok"},         {205, "Ok"},         {301, "TierLess"},    {605, "TierLess"},
      {1003, "Ok"},        {1000, "SceneNone"}, {1002, "SceneNone"}, {106, "SceneNone"}, {-1, "SceneNone"}};
  // At this level 205 is open and 301 isn't. A scene that doesn't exist gets a different answer
  // from one that is still closed, and both leave the player where they were.
  change([](PlayerData& data) { data.info.lv = 2; });
  for (const auto& [sceneId, result] : cases) {
    const int before = player.info().sceneId;
    EXPECT_EQ(chooseScene(player, {sceneId}).result.name, result) << sceneId;
    EXPECT_EQ(player.info().sceneId, result == "Ok" ? sceneId : before);
  }
}

TEST_F(PlayedServer, AReturningClientIsSentTheEventsSince) {
  // The first login creates the character that is then changed directly in the store.
  newClient()->logIn("li");
  Player& player = server.store().character(1)->player;
  const double money = player.info().money;
  const auto goAway = [&](double seconds) {
    // The server may use the character at the same time, hence its mutex. Moving the event time
    // back has the effect of time passing without a wait.
    const std::lock_guard lock(server.store().character(1)->mutex);
    player.setEventTime(player.data().eventTime - seconds);
  };
  goAway(kDay);
  PlayerData data = player.data();
  // An opening with a time of 1 is long over, so the next login has to finish it and tell so
  // first.
  data.opening = {.acupointId = 101, .time = 1};
  player = Player(std::move(data));
  const auto client = newClient();
  client->logIn("li");
  EXPECT_FALSE(client->ask("CS_ChoiceSceneMap", record({{"sceneId", 301}}), "OpResult"));
  EXPECT_TRUE(client->ask("CS_ChoiceSceneMap", record({{"sceneId", 104}}), "OpResult"));
  ASSERT_EQ(screen.size(), 3u);
  EXPECT_NE(screen[0].find("穴位通了"), std::string::npos) << screen[0];
  EXPECT_EQ(screen[2], textOf(results::TierLess, {3}));
  EXPECT_GT(player.info().money, money + 100'000);
  EXPECT_EQ(ownPlayer("money"), Value(player.info().money));
  EXPECT_EQ(ownPlayer("sceneId"), Value(104));

  goAway(30);
  // Waits up to 100 * 50 ms = 5 s for one more line. Each try asks for a level that doesn't exist,
  // and the refusal is erased so that it isn't counted as the event.
  for (int tries = 0; tries < 100 && screen.size() < 4; ++tries) {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    client->play(999);
    std::erase(screen, textOf(results::ChapterNone));
  }
  ASSERT_EQ(screen.size(), 4u);
  EXPECT_FALSE(settings::hasPlaceholders(screen[3])) << screen[3];
  EXPECT_EQ(problems.take(), Lines{});
}

}  // namespace
}  // namespace kx::host
