/*
 * Tests battles with limited runs: daily copies, trial halls, elite levels and the tower, along
 * with sweeps and the purchase of further runs. The tests of Copies send requests through a client
 * to a server and compare the stored player before and after. Those of CopyDays call the rules
 * directly on a player and move the layer's time to check days, time windows and time zones. Both
 * replace rows of the settings by test rows, which stay in place as long as the object that holds
 * them.
 */
#include "host/server/copies.hpp"

#include "base/algo.hpp"
#include "global/BagCount.hpp"
#include "global/GameSet.hpp"
#include "global/MenpaiCopies.hpp"
#include "global/RunsForSale.hpp"
#include "global/Sweep.hpp"
#include "global/Vip.hpp"
#include "global/YueliLvFunc.hpp"
#include "host/player/results.hpp"
#include "host/server/sweep.hpp"
#include "host/server/tower.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Tower.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Story/Chapter.hpp"
#include "support/one_player.hpp"
#include "support/played_server.hpp"
#include "support/test_rows.hpp"
#include "support/time_zone.hpp"

#include <chrono>
#include <ranges>

namespace kx::host {
namespace {

constexpr double kPlenty = 1e6;
constexpr int kElite = 1001;

/// The activities, open on every day of the week, without a special number of runs. The second one is over.
struct EveryDay : settings::TestRows<settings::DailyActivityRow> {
  // Replaces the activities for as long as the object lives, so a fixture only needs to hold one
  // as a member.
  EveryDay() : TestRows(settings::DailyActivity, rows()) {}

  static std::vector<settings::DailyActivityRow> rows() {
    std::vector<settings::DailyActivityRow> open(settings::DailyActivity.begin(), settings::DailyActivity.end());
    for (settings::DailyActivityRow& activity : open) {
      activity.openDay.fill(true);
      activity.specialNum = -1;
    }
    // Both times lie one second after the epoch, so this activity ended long ago.
    open[1].openTime = open[1].closeTime = 1;
    return open;
  }
};

// Logs a client in and gives its character enough level, energy, currency and strength to win, so
// that each test only has to take away what it is about. The client is the last member and is
// therefore destroyed first, while the test rows are still in place. The tower is cut down to four
// floors with six chambers.
struct Copies : PlayedServer {
  EveryDay everyDay;
  settings::TestRows<settings::DengfengtowerActivityRow> floors{
      settings::DengfengtowerActivity,
      {{.id = 1, .copiesList = {1}}, {.id = 2, .copiesList = {7}}, {.id = 3, .copiesList = {13, 14}},
       {.id = 4, .copiesList = {19, 20}}}};
  std::unique_ptr<Client> client = newClient();

  void SetUp() override {
    client->logIn("li");
    change([](PlayerData& data) {
      data.info.lv = 6;
      data.info.yueliLv = 160;
      data.info.energy = data.info.rmb = kPlenty;
      data.info.vipPayRmb = 1000;
      data.info.chapter[1].isPass = data.info.chapter[15].isPass = true;
      makeStrong(data, 1e7, 1e7);
    });
  }

  static void makeStrong(PlayerData& data, double hp, double attk) {
    data.info.attrs[egame::PlayerAttr::Hp] = hp;
    data.info.attrs[egame::PlayerAttr::Attk] = data.info.attrs[egame::PlayerAttr::Hit] = attk;
  }

  Player& player() { return server.store().character(1)->player; }
  // Edits the stored player while holding the character's mutex, as the server may use the
  // character too. The data is copied, changed and put into a new Player that replaces the old
  // one, so nothing computed from the old data remains. Copies of the player taken earlier keep
  // their values.
  void change(const std::function<void(PlayerData&)>& work) {
    const auto character = server.store().character(1);
    const std::lock_guard lock(character->mutex);
    PlayerData data = player().data();
    work(data);
    player() = Player(std::move(data));
  }

  /// The player's stored data, without timestamps that always change.
  std::string all() {
    PlayerData data = player().data();
    // These are cleared in the copy only. The text then serves to compare the whole player at
    // once, so a change in an unexpected field shows up too.
    data.info.timeEnergy = data.eventTime = 0;
    std::string text;
    makeSerialiser()->encodeMessage(toValue(data), text);
    return text;
  }
};

using Fight = std::optional<PlayedLevel> (*)(Client& client);

/// A battle with a limited number of runs per day, and how to buy more.
struct Ticket {
  const char* name;
  Fight fight;
  // The runs that a day includes without any purchase.
  int runs;
  double energy;
  const char* request;
  RecordRef what;
  const char* answer;
  int price;
  // How many runs one purchase adds.
  int more;
};

// Entering the tower takes two steps: the challenge uses up the run, and only then can chamber 1
// be fought. A refused challenge gives an empty result, like a refused battle.
std::optional<PlayedLevel> climb(Client& client) {
  return client.ask("CS_Challenge", {}, "SC_StartChanllengeRet") ? client.playChamber(1) : std::nullopt;
}

// Built on each call, because the numbers are read from the settings. ARefusalChangesNothing
// relies on the order of the first four. Resetting the elite level gives back all of its runs, so
// its last number equals the daily one, while the other purchases add a single run.
std::vector<Ticket> tickets() {
  const settings::ChapterRow& elite = settings::Chapter[kElite];
  return {{"a daily copy", [](Client& client) { return client.playCopy(8, 51); }, settings::DailyActivity[51].battleNum,
           double(settings::Copies[8].smpLv), "CS_BuyDespairCount", record({{"despairId", 51}, {"count", 1}}),
           "SC_BuyDespairCountRet", 50, 1},
          {"a trial hall", [](Client& client) { return client.playCopy(121); }, global::MenpaiCopies::Copies[1].count,
           double(settings::Copies[121].smpLv), "CS_BuyMenpaiCopiesCount", record({{"class", 1}, {"count", 1}}),
           "SC_BuyMenpaiCopiesCountRet", 50, 1},
          {"an elite level", [](Client& client) { return client.play(kElite); }, *elite.times, double(elite.energy),
           "CS_ResetDiffPassCount", record({{"id", kElite}}), "OpResult", 20, *elite.times},
          {"the tower", &climb, 1, 0, "CS_AddDengfengtowerCount", {}, "SC_DengfengtowerRet", 50, 1},
          {"another trial hall", [](Client& client) { return client.playCopy(180); },
           global::MenpaiCopies::Copies[10].count, double(settings::Copies[180].smpLv), "CS_BuyMenpaiCopiesCount",
           record({{"class", 10}, {"count", 1}}), "SC_BuyMenpaiCopiesCountRet", 50, 1}};
}

TEST_F(Copies, CostOneRunAndPayOneReward) {
  // A won chamber leaves the tower under way, which would block the next challenge. Setting next
  // to 0 ends it, but the run stays spent.
  const auto leaveTower = [&] { change([](PlayerData& data) { data.tower.next = 0; }); };
  // Fights the given number of times and checks energy, experience, money and items after each
  // battle. Then it tries once more and expects a refusal that leaves the player as it was. The
  // number must therefore be exactly what is left of the day's runs.
  const auto fightAll = [&](const Ticket& ticket, int runs) {
    for (int run = 0; run < runs; ++run) {
      leaveTower();
      const Player before = player();
      const auto played = ticket.fight(*client);
      // A failed ASSERT leaves only this lambda, not the whole test.
      ASSERT_TRUE(played && played->isWin) << run;
      EXPECT_EQ(player().info().energy, before.info().energy - ticket.energy);
      EXPECT_EQ(player().info().yueliExp, before.info().yueliExp + played->price.yueliExp.value_or(0));
      EXPECT_EQ(player().info().money, before.info().money + played->price.money.value_or(0));
      for (const auto& [itemId, units] : played->price.item)
        EXPECT_EQ(player().getItemCountByTypeId(itemId), before.getItemCountByTypeId(itemId) + units.get);
    }
    // Has to come before the snapshot, or the comparison would also see the tower's change.
    leaveTower();
    const std::string before = all();
    EXPECT_FALSE(ticket.fight(*client));
    EXPECT_EQ(all(), before);
  };
  for (const Ticket& ticket : tickets()) {
    SCOPED_TRACE(ticket.name);
    fightAll(ticket, ticket.runs);
    const double rmb = player().info().rmb;
    EXPECT_TRUE(client->ask(ticket.request, ticket.what, ticket.answer));
    EXPECT_EQ(player().info().rmb, rmb - ticket.price);
    fightAll(ticket, ticket.more);
  }
  const Value info = player().playerInfo();
  // The client's own copy, updated by the messages it received, must match what the server would
  // send in full.
  EXPECT_TRUE(algo::isSameTable(ownPlayer("studyTour"), info.record()->get("studyTour"))) << "the runs in the halls";
  // Moves the stored times back by a day instead of changing the server's clock. Each kind of run
  // keeps its own time, and purchases have a separate one, so all of them must be moved. In the
  // loop below, just the daily runs may be available again: a bought run that came back would make
  // the final attempt of fightAll succeed.
  change([](PlayerData& data) {
    for (double* time : {&data.info.despairInfo.time, &data.info.chapter[kElite].times.time, &data.tower.time})
      *time -= kDay;
    for (auto& [sect, runs] : data.hallRuns) runs.time -= kDay;
    data.info.buyDespairCountInfo.buyTime -= kDay;
  });
  for (const Ticket& ticket : tickets()) {
    SCOPED_TRACE(ticket.name);
    fightAll(ticket, ticket.runs);
  }
  EXPECT_EQ(problems.take(), Lines{});
}

/// Fills every slot of the bag.
void fillBag(PlayerData& data) {
  for (int slot = 1; slot <= global::BagCount::InitBagCount; ++slot) data.items[slot] = {.typeId = 9541540, .count = 1};
}

RecordRef askSweep(Client& client, int id, int choice) {
  return client.ask("CS_Sweep", record({{"id", id}, {"type", choice}}), "SC_SweepRet");
}

// Sends one request after another that must be turned down, each for a single reason. The cases
// share the same starting data, and a change prepares the reason. The client must show exactly the
// expected text, and the stored player must stay the same.
TEST_F(Copies, ARefusalChangesNothing) {
  using Change = void (*)(PlayerData& data);
  const Change none = [](PlayerData&) {};
  const Change broke = [](PlayerData& data) { data.info.rmb = 0; };
  const Change stranger = [](PlayerData& data) { data.info.vipPayRmb = 0; };
  // Leaves 5 free sweeps and no currency. The sweep time must be that of the latest event, so that
  // the used sweeps count for the current day. A sweep of several runs then has to pay for all but
  // 5 of them.
  const Change sweptBefore = [](PlayerData& data) {
    data.info.rmb = 0;
    data.info.freeSweepCount = global::Vip::SweepCount(data.info.vipPayRmb) - 5;
    data.sweepTime = data.eventTime;
  };
  const Change tired = [](PlayerData& data) { data.info.energy = 0; };
  const auto [copies, halls, elites, tower] = [] {
    const auto all = tickets();
    return std::array{all[0], all[1], all[2], all[3]};
  }();
  const auto buy = [&](const Ticket& ticket) {
    // Captures by value, because the returned function is called long after buy() has returned.
    return [=, this] { return client->ask(ticket.request, ticket.what, ticket.answer) != nullptr; };
  };
  const auto copy = [&](int id, int activity = 0) {
    return [=, this] { return client->playCopy(id, activity).has_value(); };
  };
  const auto chamber = [&](int id) {
    return [=, this] { return client->playChamber(id).has_value(); };
  };
  const auto challenge = [&] { return client->ask("CS_Challenge", {}, "SC_StartChanllengeRet") != nullptr; };
  const auto sweep = [&](int id, int choice) {
    return [=, this] { return askSweep(*client, id, choice) != nullptr; };
  };
  const PlayerData start = player().data();
  // Asks the same check that the rule uses for the expected answer, with a full bag and one
  // package per run, so the text needn't be repeated here.
  const auto noSpaceFor = [&](int priceId, int runs = 1) {
    PlayerData full = start;
    fillBag(full);
    return checkSpace(Player(full), std::vector<int>(runs, priceId));
  };
  const auto rmbLess = [](int needed) {
    return Outcome{results::CostLess, {settings::Item[global::GameSet::rmbItemId].name, needed}};
  };
  // Searches for the lowest level that opens the daily copies. The range has no end, so it relies
  // on some level passing.
  const int firstLv = *std::ranges::find_if(std::views::iota(1), &global::YueliLvFunc::isDespairLv);
  const settings::CopiesRow& hard = settings::Copies[9];
  const settings::ChapterRow& level = settings::Chapter[1];
  const int chamberPrice = settings::DengfengtowerCopies[1].pricesId;
  // The answers also fix which reason is reported. Copy 8 exists, for example, but without its
  // activity or with another one, it is refused as if it didn't.
  const struct {
    std::function<bool()> ask;
    Change before;
    Outcome answer;
  } cases[] = {
      {copy(181), none, {results::ChapterNone}},
      {copy(8), none, {results::ChapterNone}},
      {copy(8, 50), none, {results::ChapterNone}},
      {copy(8, 99), none, {results::ChapterNone}},
      {copy(37, 2), none, {results::ChapterNone}},  // its activity is over
      {copy(7, 51), [](PlayerData& data) { data.info.yueliLv = 1; }, {results::YueliLvLess, {firstLv}}},
      {copy(9, 51), [](PlayerData& data) { data.info.lv = 2; }, {results::TierLess, {hard.openValue}}},
      {copy(9, 51), tired, {results::EnergyLess, {hard.smpLv}}},
      {copy(9, 51), &fillBag, noSpaceFor(hard.pricesId)},
      {copy(121), &fillBag, noSpaceFor(settings::Copies[121].pricesId)},
      {buy(copies), broke, rmbLess(copies.price)},
      {buy(halls), broke, rmbLess(halls.price)},
      {buy(tower), broke, rmbLess(tower.price)},
      {buy(copies), stranger, {results::RunsVipLess}},
      {buy(halls), stranger, {results::RunsVipLess}},
      {buy(tower), stranger, {results::RunsVipLess}},
      {buy(copies), [](PlayerData& data) { data.info.yueliLv = 1; }, {results::YueliLvLess, {firstLv}}},
      {buy(elites), [](PlayerData& data) {
         data.info.vipPayRmb = 0;
         // One run must be used today. Otherwise the answer would be RunsFull, as in the next
         // case, and not the missing VIP level.
         data.info.chapter[kElite].times = {.time = data.eventTime, .times = 1};
       }, {results::RunsVipLess}},
      {buy(elites), none, {results::RunsFull}},
      {chamber(1), none, {results::TowerClosed}},
      {chamber(7), [](PlayerData& data) { data.tower.next = 1; }, {results::ChapterNotOpen}},
      {chamber(1), [](PlayerData& data) { fillBag(data), data.tower.next = 1; }, noSpaceFor(chamberPrice)},
      {challenge, &fillBag, noSpaceFor(chamberPrice)},
      {challenge, [](PlayerData& data) { data.tower.next = 7; }, {results::TowerBegun}},
      {sweep(2, 1), none, {results::SweepNotPass}},
      {sweep(1, 3), none, {results::ChapterNone}},
      {sweep(1, 1), tired, {results::EnergyLess, {level.energy.value}}},
      {sweep(1, 2), &fillBag, noSpaceFor(level.price, global::Sweep[1][2].count)},
      {sweep(1, 2), sweptBefore, rmbLess(global::Sweep[1][2].useR - 5)},
      {sweep(kElite, 2), [](PlayerData& data) {
         const int allowed = *settings::Chapter[kElite].times;
         // Passed, but with all runs of the day used, so only the number of runs stands in the
         // way.
         data.info.chapter[kElite] = {.isPass = true, .times = {.time = data.eventTime, .times = allowed}};
       }, {results::ChapterTimesLess}},
      {[&] { return client->ask("CS_Drama", record({{"idx", 181}}), "SC_DramaRet") != nullptr; }, none,
       {results::DramaNone}},
  };
  for (const auto& [ask, before, refusal] : cases) {
    const std::string answer = textOf(refusal.result, refusal.info);
    SCOPED_TRACE(answer);
    // Assigns the starting data first and then passes it on, so nothing is left of the previous
    // case.
    change([&](PlayerData& data) { before(data = start); });
    const std::string kept = all();
    EXPECT_FALSE(ask());
    // Takes the shown lines and empties the list for the next case.
    EXPECT_EQ(std::exchange(screen, {}), Lines{answer});
    EXPECT_EQ(all(), kept);
  }
}

/// First with the daily free sweeps, then for premium currency.
TEST_F(Copies, ASweepPaysTheRewardsOfItsRuns) {
  constexpr int kEnergy = 5;
  std::vector<settings::ChapterRow> levels(settings::Chapter.begin(), settings::Chapter.end());
  // The first row is level 1. A fixed energy makes the cost known: two sweeps of 10 runs at 5 each
  // need 100, exactly what the player gets below.
  levels[0].energy = kEnergy;
  const settings::TestRows<settings::ChapterRow> rows(settings::Chapter, std::move(levels));
  change([](PlayerData& data) {
    data.info.vipPayRmb = 0;
    data.info.energy = 2 * 10 * kEnergy;
  });
  // The price of each sweep. The first 10 runs use up what is free without VIP, and the next 10
  // cost 1 each.
  for (const int price : {0, 10}) {
    const Player before = player();
    const RecordRef swept = askSweep(*client, 1, 2);
    ASSERT_TRUE(swept);
    const auto paid = fromValue<common_fun::PriceBlock>(swept->get("price"));
    const settings::PriceRow& package = settings::Price[settings::Chapter[1].price];
    EXPECT_EQ(paid.money, 10 * *package.money);
    EXPECT_EQ(player().info().money, before.info().money + *paid.money);
    EXPECT_EQ(player().info().energy, before.info().energy - 10 * kEnergy);
    EXPECT_EQ(player().info().rmb, before.info().rmb - price);
    EXPECT_EQ(player().getChapter(1).times.times, before.getChapter(1).times.times + 10);
    // Swept runs count as fought and as won, so both numbers rise by 10.
    EXPECT_EQ(player().getChapter(1).times.win, before.getChapter(1).times.win + 10);
  }
  // Still 10 after the second sweep, since paid runs don't count as free ones.
  EXPECT_EQ(ownPlayer("freeSweepCount"), Value(10));

  constexpr int paysByHistory = 1003;
  change([&](PlayerData& data) {
    data.info.chapter[paysByHistory].isPass = true;
    // The two sweeps above used up all energy.
    data.info.energy = 1000;
  });
  EXPECT_TRUE(askSweep(*client, paysByHistory, 2));
  // Drawing from this level's package leaves a record in waits under the package's id, so a sweep
  // must store it as a battle would.
  EXPECT_TRUE(player().data().waits.contains(settings::Chapter[paysByHistory].price));
}

// Fights each copy, hall and chamber three times: by a player who is far stronger, by one who is
// far weaker and by one who can take much but does little damage. It checks that the right
// opponent was met and that items are given for a win only.
TEST_F(Copies, EveryBattleCanBeFought) {
  std::vector<settings::DailyActivityRow> open = EveryDay::rows();
  for (settings::DailyActivityRow& activity : open) {
    // Opens the activity that EveryDay has closed, and allows enough runs, so that no copy is
    // skipped.
    activity.openTime = activity.closeTime = std::nullopt;
    activity.battleNum = 1000;
  }
  const settings::TestRows activities(settings::DailyActivity, std::move(open));
  const PlayerData start = player().data();
  const auto fought = [](const std::optional<PlayedLevel>& played, int npcId) {
    ASSERT_TRUE(played && played->report.defInfo.id == npcId) << npcId;
    EXPECT_EQ(played->price.item.empty(), !played->isWin) << npcId;
  };
  const struct {
    double hp, attk;
  } strengths[] = {{1e7, 1e7}, {1, 1}, {1e9, 1000}};  // the last one gives long battles
  for (const auto& [hp, attk] : strengths) {
    // Restores the starting data before each battle, which also gives back spent runs and energy.
    // Setting next opens the given chamber directly, without the ones before it.
    const auto prepare = [&](int chamber) {
      change([&](PlayerData& data) {
        data = start;
        data.eventTime = static_cast<double>(std::time(nullptr));  // no idle events, however long all battles take
        makeStrong(data, hp, attk);
        data.tower.next = chamber;
      });
    };
    for (const settings::DailyActivityRow& activity : settings::DailyActivity)
      for (const int copy : activity.copiesList) {
        prepare(0);
        fought(client->playCopy(copy, activity.id), settings::Copies[copy].batNpc);
      }
    for (int copy = 121; copy <= 180; ++copy) {
      prepare(0);
      fought(client->playCopy(copy), settings::Copies[copy].batNpc);
    }
    for (const settings::DengfengtowerCopiesRow& chamber : settings::DengfengtowerCopies) {
      prepare(chamber.id);
      fought(client->playChamber(chamber.id), chamber.batNpc);
    }
  }
  EXPECT_EQ(screen, Lines{});
  EXPECT_EQ(problems.take(), Lines{});
}

TEST_F(Copies, TheTowerRecordsTheProgress) {
  // Asks the server anew on each call, so the values reflect the battles fought in between.
  const auto info = [&] {
    return fromValue<RecordRef>(client->ask("CS_GetTowerInfo", {}, "SC_GetGetTowerInfoRet")->get("plrInfo"));
  };
  ASSERT_TRUE(client->ask("CS_Challenge", {}, "SC_StartChanllengeRet"));
  // This is the path through the four test floors. Chamber 19 is the first of the two on floor 4,
  // hence floor 4 and round 1 below.
  for (const int chamber : {1, 7, 13, 14, 19}) EXPECT_TRUE(client->playChamber(chamber)) << chamber;
  EXPECT_EQ(info()->get("lastMaxFloor"), Value(4));
  EXPECT_EQ(info()->get("lastMaxRound"), Value(1));
  // Losing a chamber ends the challenge, so the same chamber is closed at the next attempt.
  change([](PlayerData& data) { makeStrong(data, 1, 1); });
  EXPECT_FALSE(client->playChamber(20)->isWin);
  EXPECT_EQ(info()->get("isEnd"), Value(true));
  EXPECT_FALSE(client->playChamber(20));
  EXPECT_EQ(screen, Lines{textOf(results::TowerClosed)});
}

// Works on a player without a server, so the tests can set the time freely and see the result of a
// rule directly.
struct CopyDays : OnePlayer {
  EveryDay everyDay;
};

TEST_F(CopyDays, AreWeekdaysFromMidnightToMidnight) {
  using namespace std::chrono;
  settings::DailyActivityRow armory = settings::DailyActivity[51];
  // The list starts with Monday, so the second and the last entry stand for Tuesday and Sunday.
  armory.openDay = {false, true, false, false, false, false, true};
  const settings::TestRows<settings::DailyActivityRow> rows(settings::DailyActivity, {armory});
  // Two whole weeks, of which the first and the last second of each day are tried.
  for (sys_days day = 2015y / June / 1; day < sys_days(2015y / June / 15); day += days(1))
    for (const seconds moment : {seconds(0), hours(24) - seconds(1)}) {
      // The days here are those of UTC+8, whose midnight comes 8 hours before that of UTC.
      layer.time = static_cast<double>((day.time_since_epoch() + moment - hours(8)).count());
      const bool isOpen = weekday(day) == Tuesday || weekday(day) == Sunday;
      // The player may still be refused for other reasons, such as the level. Only ChapterNone
      // says that the copy is closed.
      EXPECT_EQ(checkCopy(player, {.id = 8, .despairId = 51}).result != results::ChapterNone, isOpen) << layer.time;
      EXPECT_EQ(ask(&buyRuns, {51, 1}) != "ChapterNone", isOpen) << "runs can be bought when they can be used";
    }
}

// A tier in openValue alone must not keep a new player out; it matters only in a row that has a
// condition.
TEST_F(OnePlayer, CanFightACopyWithoutAConditionInAnyTier) {
  settings::CopiesRow hall = settings::Copies[121];
  hall.openValue = 2;
  const settings::TestRows<settings::CopiesRow> rows(settings::Copies, {hall});
  EXPECT_TRUE(checkCopy(player, {.id = 121}).isOk());
}

TEST_F(CopyDays, HaveASpecialNumberOfRunsInTheirWindow) {
  constexpr StartChapter copy{.id = 8, .despairId = 51};
  change([](PlayerData& data) {
    data.info.lv = 6;
    data.info.yueliLv = 160;
    data.info.energy = kPlenty;
  });
  settings::DailyActivityRow armory = settings::DailyActivity[51];
  armory.battleNum = 2;
  // The window starts in 10 seconds and lasts 10 seconds. Its first second belongs to it, the
  // closing time doesn't.
  armory.specialOpenTime = static_cast<std::int64_t>(layer.time) + 10;
  armory.specialCloseTime = armory.specialOpenTime + 10;
  // Counts the runs possible at a time by fighting until the check refuses. It works on a copy of
  // the player, so each call starts with no runs used. The test rows exist during the call only.
  const auto runsAt = [&](std::int64_t time, int specialNum) {
    armory.specialNum = specialNum;
    const settings::TestRows<settings::DailyActivityRow> rows(settings::DailyActivity, {armory});
    layer.time = static_cast<double>(time);
    Player visitor = player;
    int runs = 0;
    for (; checkCopy(visitor, copy).isOk(); ++runs) runCopy(visitor, copy);
    EXPECT_EQ(runs, runsPerDay(armory.id)) << "clients show it";
    return runs;
  };
  EXPECT_EQ(runsAt(armory.specialOpenTime - 1, 3), 2);
  EXPECT_EQ(runsAt(armory.specialOpenTime, 3), 3);
  // 0 is a real number of runs and closes the copy, while -1 means that the normal number applies.
  EXPECT_EQ(runsAt(armory.specialOpenTime, 0), 0);
  EXPECT_EQ(runsAt(armory.specialOpenTime, -1), 2);
  EXPECT_EQ(runsAt(armory.specialCloseTime, 3), 2);
}

// During the window, 4 runs are allowed, afterwards 2. After 3 runs, the player is already above
// the normal number once the window has closed, and one more run would bring the limit to 3, which
// is used up. Such a purchase must be refused, while after 1 or 2 runs it is accepted and leaves a
// run to fight.
TEST_F(CopyDays, SellNoRunsThatCantBeUsed) {
  constexpr StartChapter copy{.id = 8, .despairId = 51};
  change([](PlayerData& data) {
    data.info.lv = 6;
    data.info.yueliLv = 160;
    data.info.rmb = data.info.energy = data.info.vipPayRmb = kPlenty;
  });
  settings::DailyActivityRow armory = settings::DailyActivity[51];
  armory.battleNum = 2;
  armory.specialNum = 4;
  armory.specialOpenTime = 0;
  armory.specialCloseTime = static_cast<std::int64_t>(layer.time) + 10;
  const settings::TestRows<settings::DailyActivityRow> rows(settings::DailyActivity, {armory});
  for (int run = 1; run <= armory.specialNum; ++run) {
    runCopy(player, copy);
    // The purchase is tried on a copy, and the time is set back below, so the actual player goes
    // on inside the window with no bought runs.
    Player later = player;
    layer.time += 10;
    EXPECT_EQ(buyRuns(later, {51, 1}).isOk(), run <= armory.battleNum) << run;
    EXPECT_EQ(checkCopy(later, copy).isOk(), run <= armory.battleNum) << run;
    layer.time -= 10;
  }
}

/// Clients compute the remaining runs with the shared rules, so the server must agree with them.
TEST_F(CopyDays, AgreeWithTheSharedRulesInEveryTimeZone) {
  constexpr int kArmory = 51, kSect = 1;
  const int hallRuns = global::MenpaiCopies::Copies[kSect].count;  // no constant for g++ 12 with sanitizers
  constexpr StartChapter copy{.id = 8, .despairId = kArmory}, hall{.id = 121};
  const double noon = layer.time += 12 * kHour;
  change([](PlayerData& data) {
    data.info.lv = 6;
    data.info.yueliLv = 160;
    data.info.rmb = data.info.energy = 1e6;
    data.info.vipPayRmb = 1000;
  });
  // Also checks that copy and hall agree, which works since the test uses up and buys the same
  // share of both.
  const auto canEnter = [&](const Player& who) {
    const bool isCopyOpen = checkCopy(who, copy).isOk();
    EXPECT_EQ(checkCopy(who, hall).isOk(), isCopyOpen);
    return isCopyOpen;
  };
  // In this POSIX notation, the sign is reversed: CST-8 is 8 hours ahead of UTC and EST5 is 5
  // hours behind. Midnight thus falls on different hours of the loop below.
  for (const char* zone : {"UTC0", "CST-8", "EST5", "NZST-12"}) {
    SCOPED_TRACE(zone);
    const test::TimeZone there(zone);
    layer.time = noon;
    // Buys one run of each kind but uses only the daily ones. The copy named spent uses the bought
    // ones as well, so it has to wait for the next day.
    Player thrifty = player;
    EXPECT_EQ(buyRuns(thrifty, {kArmory, 1}).result, eopr::Ok);
    EXPECT_EQ(buyHallRuns(thrifty, {kSect, 1}).result, eopr::Ok);
    for (int run = 0; run < settings::DailyActivity[kArmory].battleNum; ++run) runCopy(thrifty, copy);
    for (int run = 0; run < hallRuns; ++run) runCopy(thrifty, hall);
    Player spent = thrifty;
    runCopy(spent, copy);
    runCopy(spent, hall);

    // Goes through 24 hours in steps of one. The shared rules say when the new day begins, and the
    // server's check must change at the same hour.
    for (; layer.time < noon + kDay; layer.time += kHour) {
      SCOPED_TRACE(layer.time);
      const auto time = static_cast<std::int64_t>(layer.time);
      // Copies, so that the shared rules can't alter the player.
      common_fun::BoughtRuns bought = spent.info().buyDespairCountInfo;
      common_fun::TrialHallRuns halls = spent.data().hallRuns.at(kSect);
      const bool isNewDay = common_fun::getBuyDesCouInfo(bought, time).empty();
      EXPECT_EQ(common_fun::getMenpaiCopiesCount(halls, kSect, time), isNewDay ? hallRuns : 0);
      EXPECT_EQ(canEnter(spent), isNewDay);
      EXPECT_TRUE(canEnter(thrifty)) << "one more run was bought";
    }
    // An earlier date differs from the stored one, too, but must not count as a new day, or
    // setting the clock back would give new runs.
    layer.time = noon - kDay + 1;  // the clock is set back
    spent.passTime();
    EXPECT_FALSE(canEnter(spent));
  }
}

TEST_F(CopyDays, GiveABoughtRunOnceIfTheClockIsSetBack) {
  constexpr int kArmory = 51;
  constexpr StartChapter copy{.id = 8, .despairId = kArmory};
  change([](PlayerData& data) {
    data.info.lv = 6;
    data.info.yueliLv = 160;
    data.info.rmb = data.info.energy = kPlenty;
    data.info.vipPayRmb = 1000;
  });
  const test::TimeZone here("UTC0");
  const double midnight = layer.time;
  // Moves to a time, lets the player notice it and fights until refused. The result is the number
  // of runs that were left.
  const auto run = [&](double time) {
    layer.time = time;
    player.passTime();
    int runs = 0;
    for (; checkCopy(player, copy).isOk(); ++runs) runCopy(player, copy);
    return runs;
  };
  // Uses up the runs of the evening before, so the numbers that follow contain no leftovers from
  // it.
  const int daily = run(midnight - 60);
  layer.time = midnight + 60;
  EXPECT_EQ(ask(&buyRuns, {kArmory, 1}), "Ok");
  // Jumping back over midnight and forth again yields the runs of the new day plus the bought one,
  // once in total. A day later, the bought run is gone.
  EXPECT_EQ(run(midnight - 60) + run(midnight + 60), daily + 1);
  EXPECT_EQ(run(midnight + kDay), daily);
}

TEST_F(CopyDays, ChargeMoreForFurtherRunsUpToALimit) {
  using global::RunsForSale, global::Vip;
  reach(31);  // where the daily copies open
  change([](PlayerData& data) { data.info.vipPayRmb = 10'000, data.info.rmb = kPlenty; });
  // Buys until it is refused and returns how many purchases succeeded. Each one must cost what
  // priceOf gives for its number, counted from 1, and the refusal must be due to the limit rather
  // than to a lack of currency.
  const auto buyAll = [&](auto buy, const auto& request, auto priceOf) {
    for (int count = 1;; ++count) {
      change([&](PlayerData& data) {
        data.info.chapter[kElite].times.time = layer.time;
        data.info.chapter[kElite].times.times = 1;  // without a run, there is nothing to reset
      });
      const double before = player.info().rmb;
      if (const auto result = ask(buy, request); result != "Ok") {
        EXPECT_EQ(result, "RunsMost");
        return count - 1;
      }
      EXPECT_EQ(before - player.info().rmb, priceOf(count)) << count;
    }
  };
  // getPrice takes the number of earlier purchases, which is one less than the number of the
  // current one.
  const auto priceOfRun = [](int count) { return RunsForSale::getPrice(1, count - 1); };
  const int vipLv = Vip::vipLvl(player.info().vipPayRmb);
  // The limit for resets is looked up by the amount paid, the limits of the other three by the VIP
  // level.
  EXPECT_EQ(buyAll(&resetLevel, ResetLevel{kElite}, &Vip::DiffGrowRmb), Vip::DiffGrowCount(player.info().vipPayRmb));
  EXPECT_EQ(buyAll(&buyRuns, BuyRuns{51, 1}, priceOfRun), RunsForSale::VipCount[vipLv]);
  EXPECT_EQ(buyAll(&buyHallRuns, BuyHallRuns{1, 1}, priceOfRun), RunsForSale::VipCount[vipLv]);
  EXPECT_EQ(buyAll(&buyChallenge, Value(), &Vip::BuydengfengtowerRmb), Vip::BuydengfengtowerCount(vipLv));
}

}  // namespace
}  // namespace kx::host
