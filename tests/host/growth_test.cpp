/*
 * Covers how a player grows: learning and improving kung fu, choosing which to use, opening
 * acupoints and touring other sects. The tests on play put the player just below or exactly at a
 * requirement, send a request through `ask`, and check both the result name and what was gained or
 * consumed. Kung fu is addressed by its slot, counted from 1 in the order of learning, so the
 * order of the additions decides the numbers used later. Two further tests walk through the
 * settings themselves and check that the highest values players can reach are covered.
 */
#include "common_fun/kongfu.hpp"
#include "global/Kongfu.hpp"
#include "global/StudyTour.hpp"
#include "global/YueliLvFunc.hpp"
#include "host/server/items.hpp"
#include "host/server/kongfu.hpp"
#include "host/server/meridians.hpp"
#include "host/server/study_tour.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/Needle.hpp"
#include "settings/Item/params.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/Meridian.hpp"
#include "support/one_player.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

using namespace egame;

constexpr int kPalm = 1161110, kGreenPalm = 1161120, kInner = 1161610;
constexpr int kBook = 9520110, kSecondPalmBook = 9521120;

using Growth = OnePlayer;

// Each case lacks at most one requirement, so the expected result names the rule that refused it.
TEST_F(Growth, ASectTeachesItsMembersByTier) {
  constexpr int needed = 40;
  const settings::TestRows taught(
      settings::MenPaiKongfu,
      {{.class_ = 1, .position = 1, .kongfuId = kPalm, .studyLv = 1},
       {.class_ = 1, .position = 3, .kongfuId = kInner, .studyLv = 1},
       {.class_ = 1, .position = 4, .kongfuId = 1161710, .studyLv = 2},
       {.class_ = 1, .position = 5, .kongfuId = kGreenPalm, .studyLv = 2, .befKongufId = kPalm, .befKongufLv = needed},
       {.class_ = 2, .position = 1, .kongfuId = 1161210, .studyLv = 1}});
  // Taken from the game's own function, so `second - 1` is the last level of the first tier
  // wherever the border lies.
  const int second = global::YueliLvFunc::getLevelUp(2);  // the level at which the second tier begins
  const struct {
    const char* who;
    int yueliLv, sect, position, lv;  // lv: of the palm, which the player knows
    std::string_view result;
  } cases[] = {{"a beginner", 1, 1, 1, 1, "KongfuHas"},
               {"a beginner", 1, 1, 3, 1, "Ok"},
               {"a stranger", 1, 2, 1, 1, "MenPaiStranger"},
               {"an unknown position", 1, 1, 17, 1, "KongfuNone"},
               {"too soon", second - 1, 1, 5, needed, "TierLess"},
               {"without the first palm", second, 1, 5, needed - 1, "KongfuLvLess"},
               {"with it", second, 1, 5, needed, "Ok"},
               {"without requirements", second, 1, 4, 1, "Ok"}};
  // The player begins with one kung fu, so the palm gets slot 2, whose level the cases set.
  player.addKongfu(kPalm);
  for (const auto& [who, yueliLv, sect, position, lv, result] : cases) {
    // A successful case adds a kung fu, so each one works on the same starting state and restores
    // it at the end.
    const Player before = player;
    reach(yueliLv);
    change([&](PlayerData& data) { data.kongfu[2].lv = lv; });
    EXPECT_EQ(ask(&learnFromSect, {sect, position}), result) << who << " " << position;
    EXPECT_EQ(player.data().kongfu.size(), result == "Ok" ? 3 : 2);
    player = before;
  }
}

TEST_F(Growth, ABookTeachesOnce) {
  // Using an item answers with a record whose result is a number, hence the comparison with codes
  // instead of names.
  const auto read = [&](int slot) { return *useItem(player, {.index = slot})->get("result").number(); };
  change([](PlayerData& data) { data.items = {{1, {kBook, 2}}, {2, {kSecondPalmBook, 1}}}; });
  EXPECT_EQ(read(1), eopr::Ok.code());
  EXPECT_EQ(player.findKongfu(1160110)->lv, 1);
  EXPECT_EQ(read(1), results::KongfuHas.code());
  // Of two copies the first was used up; the refused second one stays in the bag.
  EXPECT_EQ(player.getItemCountByTypeId(kBook), 1);
  EXPECT_EQ(read(2), results::KongfuLvLess.code());
  player.addKongfu(kPalm);
  // Slot 3, because the first book filled slot 2. The palm is raised to exactly the level that the
  // second book asks for.
  change([](PlayerData& data) { data.kongfu[3].lv = settings::Item[kSecondPalmBook].need[0].needLv; });
  EXPECT_EQ(read(2), eopr::Ok.code());
}

TEST_F(Growth, LearningPointsRaiseALevel) {
  EXPECT_EQ(ask(&addKongfuLv, {1}), "KongfuLvMost") << "the player's own level is the limit";
  reach(10);
  // The points for the step from lv - 1 to lv.
  const auto pointsFor = [](int lv) { return 10 * settings::StudyTourLv[lv].exp; };  // white quality, up to level 10
  const double power = kongfu(1).damage, fight = player.info().fight;
  // Enough for levels 2, 3 and 4 and one point over. A single raise takes the first part,
  // RaiseType::Most spends the rest up to level 4, and the last point can't pay for level 5.
  change([&](PlayerData& data) { data.info.point = pointsFor(2) + pointsFor(3) + pointsFor(4) + 1; });
  EXPECT_EQ(ask(&addKongfuLv, {1}), "Ok");
  EXPECT_EQ(player.info().point, pointsFor(3) + pointsFor(4) + 1);
  EXPECT_GT(kongfu(1).damage, power);
  EXPECT_GT(player.info().fight, fight);
  EXPECT_EQ(ask(&addKongfuLv, {1, RaiseType::Most}), "Ok");
  EXPECT_EQ(kongfu(1).lv, 4);
  EXPECT_EQ(ask(&addKongfuLv, {1}), "CostLess");
  // There are points in plenty now, so the rise stops at the player's own level, 10.
  change([](PlayerData& data) { data.info.point = 1e6; });
  EXPECT_EQ(ask(&addKongfuLv, {1, RaiseType::Most}), "Ok");
  EXPECT_EQ(kongfu(1).lv, 10);
  EXPECT_EQ(ask(&addKongfuLv, {2}), "KongfuNone");
  player.addKongfu(kGreenPalm);
  const double point = player.info().point;
  EXPECT_EQ(ask(&addKongfuLv, {2}), "Ok");
  EXPECT_EQ(player.info().point, point - 2 * pointsFor(2)) << "green quality costs twice as much";

  // The player's level is far above 120 here, so the end of the kung fu's own levels is what stops
  // the rise.
  reach(165);
  change([](PlayerData& data) { data.info.point = 1e8; });
  EXPECT_EQ(ask(&addKongfuLv, {1, RaiseType::Most}), "Ok");
  EXPECT_EQ(kongfu(1).lv, 120);
  EXPECT_EQ(ask(&addKongfuLv, {1}), "KongfuLvEnd") << "this is the last level";
  EXPECT_EQ(player.info().titleInfo.record.at(TitleType::KongfuLv), 1);
}

TEST_F(Growth, MovesAreLearnedOneByOne) {
  const auto& moves = settings::Kongfu[kongfu(1).typeId].action;
  // The `missing` numbers are taken off an exact requirement, so 1 means just one too few and 0
  // just enough.
  const struct {
    int yueliLv, skillLv, missingLv, missingMoney, missingItems;
    std::string_view result;
  } cases[] = {{20, 0, 0, 0, 0, "YueliLvLess"}, {21, 0, 1, 0, 0, "KongfuLvLess"}, {21, 0, 0, 1, 0, "CostLess"},
               {21, 0, 0, 0, 1, "CostLess"},    {21, 0, 0, 0, 0, "Ok"},           {60, 1, 1, 0, 0, "KongfuLvLess"},
               {60, 4, 0, 0, 0, "Ok"}};
  for (const auto& [yueliLv, skillLv, missingLv, missingMoney, missingItems, result] : cases) {
    const Player before = player;
    reach(yueliLv);
    change([&](PlayerData& data) {
      // skillLv is the number of moves already learned, which makes it the index of the next one,
      // counted from 0.
      const settings::ActionRow& move = settings::Action[moves[skillLv]];
      // A kung fu has at least level 1, even if the move asks for none.
      data.kongfu[1].lv = std::max(move.needLv, 1) - missingLv;
      data.kongfu[1].skillLv = skillLv;
      data.info.money = move.needMoney - missingMoney;
      data.items.clear();
      // Puts exactly the needed items into slots 1, 2 and so on; the size before each insertion
      // gives the next number.
      for (const settings::ItemCost& cost : move.needInfo)
        data.items[static_cast<int>(data.items.size()) + 1] = {cost.id, cost.num};
      data.items[1].count -= missingItems;
    });
    EXPECT_EQ(ask(&comprehend, {1}), result) << skillLv;
    if (result == "Ok") {
      EXPECT_EQ(kongfu(1).skillLv, skillLv + 1);
      // With four moves known, the fifth raises powerLv from 0 to 1, as this case starts without
      // the realms of the earlier moves.
      EXPECT_EQ(kongfu(1).powerLv, skillLv == 0 ? 0 : 1) << "the first move adds no realm";
      EXPECT_TRUE(player.info().money == 0 && player.data().items.empty()) << "everything was consumed";
    }
    player = before;
  }
  reach(60);
  // All moves are known, so there is no next one to learn.
  change([&](PlayerData& data) { data.kongfu[1].skillLv = static_cast<int>(moves.size()); });
  EXPECT_EQ(ask(&comprehend, {1}), "MoveNone");
}

TEST_F(Growth, ABreakNeedsAllItsItems) {
  const double power = kongfu(1).damage;
  // The needed items are looked up before the data is changed. Bag slot and break slot have the
  // same number.
  change([&, needed = breakItemsOf(kongfu(1))](PlayerData& data) {
    for (int slot = 1; slot <= 4; ++slot) data.items[slot] = {needed[slot - 1], 1};
  });
  EXPECT_EQ(ask(&addBreachItem, {1, 1}), "Ok");
  // What the first item adds to the damage, kept for the sum after the break.
  const double added = kongfu(1).damage - power;
  EXPECT_GT(added, 0);
  EXPECT_EQ(ask(&addBreachItem, {1, 1}), "BreakSlotFull");
  // Break slots run from 1 to 4; 0 and 5 lie just outside.
  EXPECT_EQ(ask(&addBreachItem, {1, 0}), "BreakNone");
  EXPECT_EQ(ask(&addBreachItem, {1, 5}), "BreakNone");
  EXPECT_EQ(ask(&breach, {1}), "BreakSlotLess");
  for (int slot = 2; slot <= 4; ++slot) EXPECT_EQ(ask(&addBreachItem, {1, slot}), "Ok");
  // The items are consumed when they are put in, not when the break is made.
  EXPECT_TRUE(player.data().items.empty());
  EXPECT_EQ(ask(&breach, {1}), "Ok");
  EXPECT_EQ(kongfu(1).powerLv, 2);
  EXPECT_TRUE(kongfu(1).breakSlots.empty()) << "the next break needs other items";
  const int realm = settings::Kongfu[kongfu(1).typeId].powerInfo.at(2).weiliVal;
  // The realm's value is in thousandths and is rounded down: a power of 150 with 30 gives 4.5, so
  // 4 is added. All four items together give twice the damage of the first.
  EXPECT_EQ(kongfu(1).damage, power + std::floor(power * realm / 1000) + 2 * added) << "that of the items remains";
  EXPECT_EQ(ask(&breach, {1}), "BreakNone") << "white quality has one break";
  EXPECT_EQ(ask(&addBreachItem, {1, 1}), "BreakNone");
}

/// Otherwise the kung fu would cost less MP than its breaks save.
TEST_F(Growth, AllBreaksStillCountAtTheHighestLevel) {
  for (const settings::KongfuRow& row : settings::Kongfu) {
    if (row.breakInfo.empty()) continue;
    // The last key of breakInfo is the number of breaks, so three breaks give 4 + 6 + 10 = 20
    // realms. Rows without entries were skipped, since rbegin needs at least one.
    const int breaks = row.breakInfo.rbegin()->first, realms = 4 + 2 * breaks + 10;  // by moves, by breaks, and bought
    const int highest = static_cast<int>(row.lvList.size());
    // The MP without any break items. Their effects are added below, where a saving is a negative
    // value, and the sum must not fall below zero.
    double mp = common_fun::getKongfuInfo(row.id, highest, 0, {}, 0, realms)->mp;
    for (const auto& [lv, step] : row.breakInfo)
      for (const int item : step.needInfo) {
        const auto effect = settings::paramsOf<settings::BreakParams>(settings::Item[item].params).value();
        if (effect.addType == egame::KongfuEquipAddType::Mp) mp += effect.value;
      }
    EXPECT_GE(mp, 0) << row.name.shown;
  }
}

// The price doubles with each realm bought: 20,000, then 40,000, then 80,000.
TEST_F(Growth, RealmsAreLearnedOrBought) {
  reach(25);
  EXPECT_EQ(ask(&raiseRealm, {1}), "YueliLvLess");
  reach(26);
  EXPECT_EQ(ask(&raiseRealm, {1}), "CostLess");
  change([](PlayerData& data) { data.info.money = 1e9; });
  EXPECT_EQ(ask(&raiseRealm, {2}), "KongfuNone");
  for (const int price : {20'000, 40'000}) {
    const double before = player.info().money;
    EXPECT_EQ(ask(&raiseRealm, {1}), "Ok");
    EXPECT_EQ(player.info().money, before - price);
  }
  // One break gives two realms and three moves give two, as the first gives none. powerLv becomes
  // 6, of which 2 were bought, so the next price is still the third.
  change([](PlayerData& data) {  // a break and two more moves
    data.kongfu[1].breakTimes = 1;
    data.kongfu[1].skillLv = 3;
    data.kongfu[1].powerLv += 4;
  });
  const double before = player.info().money;
  EXPECT_EQ(ask(&raiseRealm, {1}), "Ok");
  EXPECT_EQ(player.info().money, before - 80'000) << "realms that weren't bought don't raise the price";
  // Seven more make ten bought realms, the limit. With the four from the break and the moves that
  // is powerLv 14.
  for (int bought = 3; bought < 10; ++bought) EXPECT_EQ(ask(&raiseRealm, {1}), "Ok");
  EXPECT_EQ(ask(&raiseRealm, {1}), "RealmMost");
  EXPECT_EQ(kongfu(1).powerLv, 14);
  EXPECT_EQ(player.info().titleInfo.record.at(TitleType::KongfuBreak), 1);
}

TEST_F(Growth, EveryReachableRealmExists) {
  for (const settings::KongfuRow& row : settings::Kongfu) {
    // The first move adds no realm and a break adds two: five moves and three entries in
    // breakInfo, which are two breaks, need 4 + 4 + 10 = 18. The minimum of 1 keeps `moves - 1`
    // from wrapping around for a kung fu without moves.
    const std::size_t moves = std::max<std::size_t>(row.action.size(), 1), breaks = row.breakInfo.size() - 1;
    EXPECT_GE(row.powerInfo.size(), moves - 1 + 2 * breaks + 10) << row.id;
  }
}

TEST_F(Growth, TheKungFuInUseIsLimited) {
  using global::Kongfu;
  // Teaches up to `count` kung fu of one kind and returns their slots. A new one goes to the end,
  // so the size after adding is its slot.
  const auto learn = [&](KongfuAttrType kind, int count) {
    std::vector<int> slots;
    for (const settings::KongfuRow& row : settings::Kongfu) {
      if (row.id < 1160000 || row.attrType != kind || std::ssize(slots) == count) continue;
      player.addKongfu(row.id);
      slots.push_back(static_cast<int>(player.data().kongfu.size()));
    }
    return slots;
  };
  // One more than can be used at once; likewise, `inner` gets one more than its kind allows.
  const std::vector<int> palms = learn(KongfuAttrType::Hand, Kongfu::MaxKongfuUseNum + 1);
  const std::vector<int> inner =
      learn(KongfuAttrType::Power, Kongfu::MaxKongfuTypeNum[code(KongfuAttrType::Power)] + 1);
  // As many as can be used, with one inner kung fu in third place, so neither limit is exceeded.
  std::vector<int> mixed(palms.begin(), palms.end() - 1);
  mixed[2] = inner[0];
  // The last slot in use: the kung fu from the start plus all that were learned here.
  const int all = 1 + static_cast<int>(palms.size() + inner.size());
  const struct {
    std::vector<int> slots;
    std::string_view result;
  } cases[] = {{{2, 1}, "Ok"},           {{}, "Ok"},    {{1, 2, 1}, "KongfuNone"}, {{all + 1}, "KongfuNone"},
               {inner, "KongfuKindMost"}, {mixed, "Ok"}, {palms, "KongfuUseMost"}};
  // An empty choice is valid, but one with a repeated or unknown slot is refused. The order
  // matters: `mixed` is the last choice accepted, and the refused `palms` after it must leave it
  // in place for the next check.
  for (const auto& [slots, result] : cases) EXPECT_EQ(ask(&setUseKongfu, slots), result) << slots.size();
  EXPECT_EQ(player.fightInfo().kongfuUse.at(3).typeId, kongfu(inner[0]).typeId);
  EXPECT_EQ(player.info().titleInfo.record.at(TitleType::KongfuNum), all);
}

TEST_F(Growth, KungFuInUseRaisesAttributes) {
  player.addKongfu(kInner);
  // A copy, because the attributes change as soon as the choice is made.
  const auto attrs = player.info().attrs;
  ASSERT_EQ(ask(&setUseKongfu, {1, 2}), "Ok");
  const auto figures = common_fun::getKongfuInfo(kInner, 1, 0, {}, 0, 0);
  // Without any attributes the loop below would check nothing and still pass.
  ASSERT_FALSE(figures->attrs.empty());
  for (const auto& [attr, value] : figures->attrs) EXPECT_EQ(player.info().attrs.at(attr), attrs.at(attr) + value);
}

TEST_F(Growth, ClientsAreSentKungFuStatsThatDependOnTheWeapon) {
  constexpr int kSwordKungFu = 1161210, kArmedSword = 10030;
  // Finds a needle whose effect needs a sword in hand; its item is then put into an acupoint.
  const auto needle =
      std::ranges::find_if(settings::Needle, [](const auto& row) { return row.effect == kArmedSword; });
  player.addKongfu(kSwordKungFu);
  const double power = kongfu(2).damage;
  change([&](PlayerData& data) { data.meridianInfo[1][101].typeId = needle->firstItem(); });
  EXPECT_GT(kongfu(2).damage, power);
  // Drops earlier news, so the kung fu found in the news below must have been sent because of the
  // weapon.
  player.takeNews();
  // An empty item takes the weapon off. The kung fu itself is untouched, but its damage falls, so
  // the client needs it again.
  player.setItem(BagType::Equip, code(EquipPoint::Weapon), {}, elog::LogItem::Equip);
  EXPECT_EQ(kongfu(2).damage, power);
  EXPECT_TRUE(player.takeNews().items[BagType::Kongfu].contains(2));
}

// An acupoint opens hotTime after the request, and the next can only be begun coolTime later.
// passTime applies what the clock made due.
TEST_F(Growth, AcupointsOpenAfterTheirTime) {
  settings::MeridianRow belt = settings::Meridian[1], next = settings::Meridian[2];
  // Both meridians ask for the second tier only, so the later refusal of the second one is due to
  // the unfinished first.
  belt.charLv = next.charLv = 2;
  const settings::TestRows<settings::MeridianRow> meridians(settings::Meridian, {belt, next});
  EXPECT_EQ(ask(&startMeridian, {1}), "TierLess");
  EXPECT_EQ(ask(&openAcupoint, {101}), "MeridianNotStart");
  reach(global::YueliLvFunc::getLevelUp(2));
  EXPECT_EQ(ask(&startMeridian, {99}), "MeridianHas");
  EXPECT_EQ(ask(&startMeridian, {2}), "MeridianNotPass");
  EXPECT_EQ(ask(&startMeridian, {1}), "Ok");
  EXPECT_TRUE(player.takeNews().isMeridianNew);
  EXPECT_EQ(ask(&startMeridian, {1}), "MeridianHas");
  EXPECT_EQ(ask(&openAcupoint, {102}), "AcupointNotNext");
  // `attempt` is used instead of `ask` because the outcome's info is needed: the acupoint and the
  // time at which it will be open.
  const Outcome first = player.attempt([](Player& changed) { return openAcupoint(changed, {101}); });  // which is free
  const int hotTime = settings::Acupoint[101].hotTime, coolTime = settings::Acupoint[101].coolTime;
  EXPECT_EQ(first.info, (std::vector<Value>{101, layer.time + hotTime}));
  const auto pass = [&](double seconds) {
    layer.time += seconds;
    player.passTime();
  };
  const common_fun::OpenAcupoints& opened = player.data().meridianInfo.at(1);
  // One second short of hotTime nothing is open yet; the further second completes it.
  pass(hotTime - 1);
  EXPECT_TRUE(opened.empty());
  EXPECT_EQ(ask(&openAcupoint, {101}), "AcupointWait");
  EXPECT_TRUE(player.takeNews().isMeridianNew) << "the client hears which acupoint is being opened";
  EXPECT_EQ(player.acupointInfo().record()->length(), 1u);
  pass(1);
  EXPECT_TRUE(player.data().meridianInfo.at(1).contains(101));
  EXPECT_EQ(player.acupointInfo().record()->length(), 0u);
  EXPECT_EQ(ask(&openAcupoint, {101}), "AcupointHas");
  // Taken after the opening, so this must report both the changed meridian and the opened
  // acupoint.
  const News news = player.takeNews();
  EXPECT_TRUE(news.isMeridianNew && news.isAcupointOpen);
  EXPECT_EQ(ask(&openAcupoint, {102}), "AcupointWait");
  pass(coolTime);
  EXPECT_EQ(ask(&openAcupoint, {102}), "CostLess");
  // Exactly the price of the ten acupoints from 102 to 111, which leaves 0 points at the end.
  change([](PlayerData& data) { data.info.point = 10 * settings::Acupoint[102].needItemNum; });
  const double hp = player.info().attrs.at(PlayerAttr::Hp);
  for (int id = 102; id <= 111; ++id) {
    EXPECT_EQ(ask(&openAcupoint, {id}), "Ok") << id;
    pass(hotTime + coolTime);
  }
  EXPECT_EQ(player.info().point, 0);
  EXPECT_GT(player.info().attrs.at(PlayerAttr::Hp), hp) << "the complete meridian gives a bonus";
  EXPECT_EQ(ask(&startMeridian, {2}), "Ok");
}

// One tour from start to end: the player gains experience, exchanges it for levels at the host
// sect, and makes a break at the end of each tier. Later steps rely on the levels and the
// remaining experience of earlier ones.
TEST_F(Growth, AGraduateLearnsFromOtherSects) {
  const settings::HostSects sects;
  const auto experience = [&](double amount) { player.addYueliExp(amount); };
  const auto reached = [&] { return player.info().studyTour.yueli.at(2); };
  EXPECT_EQ(ask(&beginTour, {2}), "StudyTourNotYet");
  reach(165);
  EXPECT_EQ(ask(&beginTour, {1}), "StudyTourRefuse") << "it is the player's own sect";
  EXPECT_EQ(ask(&changeExp, {}), "StudyTourNone");
  EXPECT_EQ(ask(&beginTour, {2}), "Ok");
  EXPECT_EQ(ask(&beginTour, {4}), "StudyTourHas");
  EXPECT_EQ(ask(&changeRole, {}), "Ok");
  EXPECT_TRUE(player.info().studyTour.role);
  EXPECT_EQ(ask(&learnFromSect, {2, 1}), "StudyTourLess") << "the tier at the host sect counts";
  EXPECT_EQ(ask(&changeExp, {}), "StudyTourNoExp");
  const auto stepTo = [](int lv) { return settings::StudyTourLv[lv].exp; };
  // The tour begins at level 0, so this pays for levels 1 and 2 and leaves 3, which reappear in
  // the final sum.
  experience(stepTo(1) + stepTo(2) + 3);
  const double hp = player.info().attrs.at(PlayerAttr::Hp);
  EXPECT_EQ(ask(&changeExp, {}), "Ok");
  EXPECT_EQ(std::pair(reached().lv, reached().exp), std::pair(2, 3.0));
  // The attributes of the level reached are added once, not those of level 1 and level 2 together.
  EXPECT_EQ(player.info().attrs.at(PlayerAttr::Hp), hp + settings::StudyTourLv[2].attrs.at(PlayerAttr::Hp));
  EXPECT_EQ(ask(&learnFromSect, {2, 1}), "Ok");
  EXPECT_EQ(ask(&breakTour, {}), "StudyTourNoBreak");

  const Player climber = player;
  const double tooLittle = stepTo(66) - 1;
  // At the end of a tier, but one short of the experience for level 66, so a break is refused. The
  // copy taken before undoes this detour.
  change([&](PlayerData& data) { data.info.studyTour.yueli[2] = {.lv = 65, .exp = tooLittle}; });
  EXPECT_EQ(ask(&breakTour, {}), "StudyTourNoExp");
  EXPECT_EQ(ask(&changeExp, {}), "StudyTourNoExp");
  player = climber;

  constexpr double kTooMuch = 1000;
  double steps = 0;
  // Levels 3 to 165 add up to exactly the rest of the climb; what lies beyond must come back to
  // the player.
  for (int lv = 3; lv <= 165; ++lv) steps += stepTo(lv);
  experience(steps + kTooMuch);
  EXPECT_EQ(ask(&changeExp, {}), "Ok");
  // The exchange stops at 65. Each break then goes on climbing with the saved experience, so the
  // next round finds the next tier's end without another exchange, and the break at 145 leads to
  // 165.
  for (const int lv : {65, 85, 105, 125, 145}) {
    EXPECT_EQ(reached().lv, lv) << "the last level of a tier";
    EXPECT_EQ(ask(&changeExp, {}), "StudyTourBreak");
    if (lv > 65) {
      EXPECT_EQ(ask(&breakTour, {}), "StudyTourWait");
    }
    // At 105 the wait is bought off with exactly the needed rmb; elsewhere time passes instead.
    // Either way none is left afterwards.
    if (lv == 105)
      change([](PlayerData& data) { data.info.rmb = global::StudyTour::Rmb; });
    else
      layer.time += global::StudyTour::BreakTime;
    EXPECT_EQ(ask(&breakTour, {}), "Ok");
    EXPECT_EQ(player.info().rmb, 0);
  }
  EXPECT_TRUE(reached().finish);
  EXPECT_EQ(ask(&changeExp, {}), "StudyTourOver");
  EXPECT_EQ(player.info().yueliExp, settings::YueliLv[165].exp + kTooMuch + 3) << "the rest is returned";
  EXPECT_EQ(player.info().titleInfo.record.at(TitleType::WudangLv), 165);
  // The player's own sect counts as the first graduation, the tour as the second.
  EXPECT_EQ(player.info().titleInfo.record.at(TitleType::Graduate), 2);
  EXPECT_EQ(ask(&endTour, {}), "Ok");
  EXPECT_FALSE(player.info().studyTour.role) << "it ends with the tour";
  EXPECT_EQ(ask(&learnFromSect, {2, 2}), "MenPaiStranger");
}

// Starts at one graduation for the own sect and expects one more for every other open sect.
TEST_F(Growth, EitherSexCanGraduateFromAllSects) {
  constexpr int kGraduateOfSects = 16;
  for (const auto& [own, sex] : {std::pair(1, Male), std::pair(3, Female)}) {
    player = Player::create(7, "段青", own, sex).value();
    reach(165);
    int graduations = 1;
    for (const settings::MenPaiStudyTourRow& sect : settings::MenPaiStudyTour) {
      if (sect.id == own || sect.isOpen != MenPaiIsOpen::Open) continue;
      EXPECT_EQ(ask(&beginTour, {sect.id}), "Ok") << sect.id;
      // A sect that doesn't take the player's sex refuses only the role; the tour there can still
      // be finished.
      EXPECT_EQ(ask(&changeRole, {}), sect.takes(sex) ? "Ok" : "EquipSex") << sect.id;
      // Starting at 164 skips the breaks, so the experience for a single level finishes the tour.
      change([&](PlayerData& data) { data.info.studyTour.yueli[sect.id].lv = 164; });
      player.addYueliExp(settings::StudyTourLv[165].exp);
      EXPECT_EQ(ask(&changeExp, {}), "Ok");
      EXPECT_EQ(ask(&endTour, {}), "Ok");
      ++graduations;
    }
    EXPECT_EQ(common_fun::getTitleLvById(player.getTitleRecord(), kGraduateOfSects), graduations);
  }
  settings::MenPaiStudyTourRow closed = settings::MenPaiStudyTour[2];
  closed.isOpen = MenPaiIsOpen::NoOpen;
  const settings::TestRows rows(settings::MenPaiStudyTour, {closed});
  EXPECT_EQ(ask(&beginTour, {2}), "StudyTourRefuse");
}

}  // namespace
}  // namespace kx::host
