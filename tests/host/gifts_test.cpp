/*
 * Plays the requests that hand out rewards or sell things, and checks that daily limits, prices
 * and free bag slots are respected. The tests on a single player set up its data directly, move
 * the clock `layer.time` where a day matters, and compare the result name from `ask` with what the
 * player then owns. Since the clock decides what is due, the order of time steps and requests is
 * part of each such test. The last test sends its requests from a client to a server and also
 * compares both sides' view of the player.
 */
#include "host/server/gifts.hpp"

#include "global/BagCount.hpp"
#include "global/GameSet.hpp"
#include "global/SummonKongfuPoint.hpp"
#include "host/player/results.hpp"
#include "host/server/copies.hpp"
#include "host/server/idle.hpp"
#include "host/server/summon.hpp"
#include "host/server/sweep.hpp"
#include "host/server/tower.hpp"
#include "host/server/trade.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Gifts.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Shop/SummonType.hpp"
#include "support/one_player.hpp"
#include "support/played_server.hpp"
#include "support/test_rows.hpp"

#include <chrono>

namespace kx::host {
namespace {

using Gifts = OnePlayer;
using global::GameSet;

constexpr int kSlots = global::BagCount::InitBagCount;
constexpr int kMoveManual = 9541539;

// Noon in UTC+8 is 04:00 UTC, hence the four hours: 2 January 1970 gives one day plus four hours.
// Starting at noon leaves room to move the clock by up to almost twelve hours without changing the
// date.
double at(std::chrono::year_month_day date) {  // noon in UTC+8
  return static_cast<double>(std::chrono::sys_days(date).time_since_epoch().count()) * kDay + 4 * kHour;
}

// Replaces the whole bag, with slots numbered from 1 and one item in each, so exactly kSlots -
// slots remain free.
void fillBag(PlayerData& data, int slots) {
  data.items.clear();
  for (int slot = 1; slot <= slots; ++slot) data.items[slot] = {.typeId = 9541540, .count = 1};
}

TEST_F(Gifts, EachStepCanBeClaimedOnce) {
  EXPECT_EQ(ask(&takeLvGift, {1}), "YueliLvLess");
  reach(settings::LvGift[2].needLv);
  // The second step is claimed before the first, so a claim must be remembered for its own step
  // and not as the highest step reached.
  for (const int step : {2, 1}) {
    EXPECT_EQ(ask(&takeLvGift, {step}), "Ok");
    EXPECT_EQ(ask(&takeLvGift, {step}), "GiftHas");
  }
  EXPECT_EQ(player.info().rmb, settings::LvGift[1].item[0].count + settings::LvGift[2].item[0].count);
  for (const int step : {0, -1, 1000}) EXPECT_EQ(ask(&takeLvGift, {step}), "GiftNone");

  const settings::TestRows<settings::FightGiftRow> gifts(
      settings::FightGift,
      {{.id = 2, .needFight = 11000, .item = {{GameSet::pointItemId, 10000}, {9540057, 1}, {951199915, 3}}}});
  EXPECT_EQ(ask(&takeFightGift, {2}), "FightLess");
  // Rebuilds the player with enough fight for the gift and a chosen number of used slots, so that
  // only the space decides the result.
  const auto bring = [&](int slots) {
    PlayerData data = player.data();
    data.info.fight = 11000;
    fillBag(data, slots);
    player = Player(data);
  };
  bring(kSlots - 3);
  EXPECT_EQ(ask(&takeFightGift, {2}), "UseItemNoSpace") << "it needs four slots";
  // The points take no slot: the two other entries fill the four free ones, which leaves 0 below.
  // The refused attempt before must not have marked the gift as taken.
  bring(kSlots - 4);
  const double point = player.info().point;
  EXPECT_EQ(ask(&takeFightGift, {2}), "Ok");
  EXPECT_EQ(player.info().point, point + 10000);
  EXPECT_EQ(player.getFreeSpace(), 0);
  EXPECT_EQ(ask(&takeFightGift, {2}), "GiftHas");
}

/// Signing in every day pays the whole calendar of each month, even in a February of 28 days.
TEST_F(Gifts, SigningInPaysOncePerDay) {
  using namespace std::chrono;
  // The loop has no step of its own: the inner loop moves `today` on to the first day of the next
  // month.
  for (sys_days today = 2015y / January / 1; today < sys_days(2017y / January / 1);) {
    const year_month_day first = today;
    // What the calendar promises for the month, summed by item id. For currency the id comes from
    // `rmb` or `money`, so that the keys match those of `got`.
    std::map<int, int> due;
    const int month = static_cast<int>(static_cast<unsigned>(first.month()));
    for (const settings::SignRow& entry : settings::Sign)
      if (entry.month == month) due[entry.rmb ? *entry.rmb : entry.money ? *entry.money : *entry.typeId] += entry.count;

    // Starting each month with nothing makes the final possessions equal to that month's pay.
    change([](PlayerData& data) { data.items.clear(), data.info.money = data.info.rmb = 0; });
    for (; year_month_day(today).month() == first.month(); today += days(1)) {
      layer.time = at(today);
      EXPECT_EQ(ask(&signIn, {}), "Ok") << static_cast<unsigned>(year_month_day(today).day());
      // From noon this leads to 23:00 on the same date, so the second attempt must still be
      // refused.
      layer.time += 11 * kHour;
      EXPECT_EQ(ask(&signIn, {}), "SignHas");
    }
    // Both currencies get a key even if their amount is 0, so the maps can only be equal if the
    // month's calendar has entries for both.
    std::map<int, int> got{{GameSet::rmbItemId, player.info().rmb}, {GameSet::moneyItemId, player.info().money}};
    for (const auto& [slot, item] : player.data().items) got[item.typeId] += item.count;
    EXPECT_EQ(got, due) << month;
  }
  layer.time = at(2017y / January / 1);
  change([](PlayerData& data) { fillBag(data, kSlots); });
  EXPECT_EQ(ask(&signIn, {}), "Ok") << "the first day pays currency";
  layer.time += kDay;
  EXPECT_EQ(ask(&signIn, {}), "UseItemNoSpace") << "the second day pays a book";
}

/// The clock is set back over midnight, and is ten years ahead for a while.
TEST_F(Gifts, AWrongClockNeitherRepeatsNorBlocksDailyLimits) {
  settings::DailyActivityRow copies = settings::DailyActivity[51];
  // With every day open, the number of runs can't depend on which weekday the clock shows.
  copies.openDay.fill(true);
  const settings::TestRows<settings::DailyActivityRow> activities(settings::DailyActivity, {copies});
  const settings::TestRows<settings::ShopRow> shop(
      settings::Shop, {{.id = 1, .shopType = egame::ShopType::Mysterious, .itemId = 9541542, .num = 3, .price = 30}});
  reach(31);  // where the daily copies open
  // There is so much of everything that the loops below end at the daily limits and not for lack
  // of means.
  change([](PlayerData& data) {
    data.info.energy = data.info.rmb = data.info.vipPayRmb = 1e8;
    data.info.chapter[1001].isPass = true;
  });
  const auto isDone = [&](auto run, const auto& request) { return ask(run, request) == "Ok"; };
  const auto doAll = [&] {  // uses up everything with a daily limit, and returns how often that was possible
    // The player must notice the new time before the requests, since the limits are renewed
    // according to the clock.
    player.passTime();
    std::array<int, 6> times{};
    while (isDone(&signIn, Value())) ++times[0];
    // Going back to the start of the tower after each success keeps the daily limit, not the
    // progress, as the reason to stop.
    for (; isDone(&challengeTower, Value()); ++times[1]) change([](PlayerData& data) { data.tower.next = 0; });
    while (isDone(&buy, ShopBuy{egame::ShopType::Mysterious, 9541542, 1})) ++times[2];
    while (isDone(&sweep, SweepLevel{1001, 1})) ++times[3];
    while (isDone(&buyRuns, BuyRuns{51, 1})) ++times[4];
    while (isDone(&buyHallRuns, BuyHallRuns{1, 1})) ++times[5];
    return times;
  };
  using namespace std::chrono;
  constexpr double kYear = 365 * kDay;
  const std::array<int, 6> nothing{};
  // Noon plus twelve hours and a minute is 00:01 on 11 June. Going back 120 seconds gives 23:59 on
  // 10 June, and forward again 00:01 on the 11th.
  layer.time = at(2015y / June / 10) + 12 * kHour + 60;
  const auto all = doAll();
  // Every limit must have allowed something, or the later comparisons with `nothing` would prove
  // little.
  EXPECT_EQ(std::ranges::count(all, 0), 0);
  layer.time -= 120;
  // Older news is dropped, so that what is taken next can only come from passTime after the clock
  // was set back.
  std::ignore = player.takeNews();
  player.passTime();
  EXPECT_EQ(player.takeNews().info.count("timeEnergy"), 1u) << "clients count the energy from there";
  EXPECT_EQ(doAll(), nothing) << "yesterday's limits are used up";
  layer.time += 120;
  EXPECT_EQ(doAll(), nothing) << "and so are today's";
  layer.time += kDay;
  EXPECT_EQ(doAll(), all);

  layer.time += 10 * kYear;
  EXPECT_EQ(doAll(), all);
  // Events are met while the clock is ahead, so the player holds times that lie ten years in the
  // future once it is corrected.
  meetEvents(player);
  layer.time -= 10 * kYear;
  // The clock is back on 12 June, whose limits were used up before the jump. A day later they must
  // be available again.
  EXPECT_EQ(doAll(), nothing);
  EXPECT_EQ(player.takeNews().info.count("signInfo"), 1u);
  layer.time += kDay;
  EXPECT_EQ(doAll(), all);
  EXPECT_GT(meetEvents(player).count, 2000) << "events continue after the clock is corrected";
}

// Every draw counts towards the guaranteed book of its kind, so the test depends on the order and
// number of the summons before each check.
TEST_F(Gifts, SummonsCostTheirPriceAndKeepTheirRates) {
  const auto summon = [&](int kind, Draws draws) { return ask(&summonKongfu, {kind, draws}); };
  const auto books = [&] {
    std::map<egame::Quality, int> counts;
    for (const auto& [slot, item] : player.data().items) counts[settings::Item[item.typeId].quality] += item.count;
    return counts;
  };
  const auto begin = [&](double money, double rmb) {
    change([&](PlayerData& data) { data.items.clear(), data.info.money = money, data.info.rmb = rmb; });
  };
  constexpr int one = 100, ten = 900;
  // Kind 1 costs money, kinds 2 and 3 cost rmb. The third ends one second before the time to which
  // the clock is moved below.
  const settings::TestRows<settings::SummonTypeRow> kinds(
      settings::SummonType,
      {{.id = 1, .oneMoney = one, .tenMoney = ten, .freeTimes = 1, .freeType = 24, .specialTimes = 10},
       {.id = 2, .oneRmb = one, .tenRmb = ten, .freeTimes = 1, .freeType = 24, .specialTimes = 5},
       {.id = 3, .oneRmb = one, .tenRmb = ten, .specialTimes = 5, .endTime = std::llround(layer.time + kDay) - 1}});
  // Of 999, the free draw takes nothing and the next one 100, which leaves 899: one too few for
  // ten draws at 900.
  begin(one + ten - 1, 0);
  EXPECT_EQ(summon(1, Draws::One), "Ok") << "free";
  EXPECT_EQ(player.getItemCountByTypeId(GameSet::SummonWuxue[1]), 1);
  EXPECT_EQ(summon(1, Draws::One), "Ok");
  EXPECT_EQ(player.info().money, ten - 1);
  EXPECT_EQ(summon(1, Draws::Ten), "CostLess");
  layer.time += kDay;
  EXPECT_EQ(summon(1, Draws::One), "Ok");
  EXPECT_EQ(player.info().money, ten - 1) << "free again";

  begin(100 * ten, 0);
  for (int times = 0; times < 100; ++times) EXPECT_EQ(summon(1, Draws::Ten), "Ok");
  EXPECT_EQ(player.info().money, 0);
  // 100 times ten draws are 1000 books. The three draws before them shift the count, but any 1000
  // draws in a row contain exactly 100 tenths.
  auto counts = books();
  EXPECT_EQ(counts[egame::Quality::Blue], 100) << "every tenth";
  EXPECT_EQ(counts[egame::Quality::White] + counts[egame::Quality::Green], 900);
  EXPECT_GT(player.getItemCountByTypeId(kMoveManual), 100);

  EXPECT_EQ(summon(3, Draws::One), "SummonNone") << "it ended a second ago";
  EXPECT_EQ(summon(2, Draws::One), "Ok") << "free";
  EXPECT_EQ(player.info().sumInfo.sumPoint, 0);
  begin(0, 100 * ten);
  for (int times = 0; times < 100; ++times) EXPECT_EQ(summon(2, Draws::Ten), "Ok");
  EXPECT_EQ(player.info().rmb, 0);
  // The 1000 paid draws earn points; the free one before them earned none.
  EXPECT_EQ(player.info().sumInfo.sumPoint, 1000 * global::SummonKongfuPoint::oncePoint);
  counts = books();
  EXPECT_EQ(counts[egame::Quality::White], 0);
  // A fifth of the books that aren't gold: with 140 gold ones, (1000 - 140) / 5 = 172. The
  // tolerance is needed because gold comes by chance.
  EXPECT_NEAR(counts[egame::Quality::Purple], 200 - counts[egame::Quality::Gold] / 5, 16) << "every fifth other";

  begin(0, 1e6);
  // This must follow `begin`, which empties the bag. The rmb is ample, so only the space can be
  // the reason for the refusal.
  change([](PlayerData& data) { fillBag(data, kSlots); });
  EXPECT_EQ(summon(2, Draws::Ten), "UseItemNoSpace");
}

TEST_F(Gifts, SummonsGiveRareBooksAtTheirRates) {
  constexpr int kSummons = 10'000, kFeatured = 1160361;
  const settings::TestRows<settings::SummonTypeRow> kinds(
      settings::SummonType, {{.id = 2, .oneRmb = 1, .tenRmb = 1, .specialTimes = 5, .kongfuId = {kFeatured}}});
  std::map<egame::Quality, int> counts;
  // The bag is emptied and the price of 1 provided anew each time, so that neither space nor money
  // stops the series.
  for (int times = 0; times < kSummons; ++times) {
    PlayerData data = player.data();
    data.items.clear();
    data.info.rmb = 1;
    player = Player(std::move(data));
    ASSERT_TRUE(summonKongfu(player, {2, Draws::Ten}).isOk());
    for (const auto& [slot, item] : player.data().items) counts[settings::Item[item.typeId].quality] += item.count;
  }
  const int red = counts[egame::Quality::Red];
  EXPECT_NEAR(red, 0.01 * 10 * kSummons, 70);
  // Gold is measured among the books that aren't red: of 100,000 books about 1000 are red, and 14%
  // of the other 99,000 are 13,860.
  EXPECT_NEAR(counts[egame::Quality::Gold], 0.14 * (10 * kSummons - red), 250);
}

TEST_F(Gifts, ATitleHasItsEffectWhileWorn) {
  constexpr int kBoxes = 5;  // for gold chests: more HP
  // Fights a level and reads the attacker from its report, so the title is checked where it counts
  // and not just in the player's data.
  const auto side = [&] { return fightLevel(player, settings::Chapter[1]).report.attkInfo; };
  const double hp = *side().maxHp;
  EXPECT_EQ(ask(&equipTitle, {kBoxes}), "TitleNone");
  player.updateTitleInfo(egame::TitleType::GoldBox, settings::Title[{kBoxes, 1}].needVal1);
  // Earning the title alone changes nothing; it has to be put on. Title 0 below takes it off
  // again.
  EXPECT_EQ(side().maxHp, hp);
  EXPECT_EQ(ask(&equipTitle, {kBoxes}), "Ok");
  EXPECT_EQ(side().titleId, kBoxes);
  EXPECT_GT(side().maxHp, hp);
  EXPECT_EQ(ask(&equipTitle, {0}), "Ok");
  EXPECT_EQ(side().maxHp, hp);
}

// The second of two equal requests must not pay again, whether it is refused or, as with the
// title, simply accepted.
TEST_F(PlayedServer, ARepeatedRequestIsPaidOnce) {
  const auto client = newClient();
  client->logIn("li");
  Player& player = server.store().character(1)->player;
  {
    const std::lock_guard lock(server.store().character(1)->mutex);
    player.addYueliExp(settings::YueliLv[settings::LvGift[1].needLv].exp);
    // Tops the money up to exactly the price of ten draws: with 200 and a price of 900, it adds
    // 700. The repeated summon then finds too little.
    player.earn(GameSet::moneyItemId, *settings::SummonType[1].tenMoney - player.info().money, elog::LogItem::Use);
    player.updateTitleInfo(egame::TitleType::LoginDay, settings::Title[{14, 1}].needVal1);
  }
  const struct {
    const char* request;
    Value payload;
    const char* answer;
    const char* field;  // of the response
    eopr::Result second;
  } cases[] = {
      {"CS_Sign", {}, "SC_SignRet", "istrue", results::SignHas},
      {"CS_GetLvGift", record({{"idx", 1}}), "SC_GetLvGiftRet", "price", results::GiftHas},
      {"CS_SummonKongfu", record({{"kType", 1}, {"sType", 2}}), "SC_SummoKongfuRet", "kongfu", results::CostLess},
      {"CS_EquipTitle", record({{"titleId", 14}}), "SC_EquipTitleRet", "result", eopr::Ok}};
  EXPECT_TRUE(client->ask("CS_EquipTitle", record({{"titleId", 0}}), "SC_EquipTitleRet"));
  EXPECT_EQ(std::ranges::count(screen, tr("又有人叫你“%s”，这回你没有否认。", settings::Title[{14, 1}].name.shown)), 1);
  for (const auto& [request, payload, answer, field, second] : cases) {
    const RecordRef first = client->ask(request, payload, answer);
    ASSERT_NE(first, nullptr) << request;
    EXPECT_FALSE(first->get(field).isAbsent()) << request;
    screen.clear();
    // A refused repetition brings no answer of the expected kind but one line on the screen; an
    // accepted one brings the answer and no line.
    EXPECT_EQ(client->ask(request, payload, answer) != nullptr, second == eopr::Ok);
    EXPECT_EQ(screen.size(), second == eopr::Ok ? 0u : 1u) << request;
  }
  EXPECT_EQ(player.info().rmb, (settings::Sign[{1, 1}].count + settings::LvGift[1].item[0].count));
  EXPECT_EQ(player.info().money, 0);
  // The client's copy must match the server's after the news it received. Comparing the JSON text
  // covers nested records too.
  for (const char* field : {"rmb", "money", "signInfo", "lvGift", "summonInfo", "titleInfo", "sumInfo"})
    EXPECT_EQ(json::write(ownPlayer(field)), json::write(toValue(player.info()).record()->get(field))) << field;
  EXPECT_EQ(problems.take(), Lines{});
}

}  // namespace
}  // namespace kx::host
