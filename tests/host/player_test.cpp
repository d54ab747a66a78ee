/*
 * Drives a Player through creation, bags, currencies, energy, levels, buffs, heroes and needles,
 * and checks what it stores, what it logs and what news it has for the client. Each test starts
 * from the fixture's member of sect 1, whose creation news has already been taken. The TestLayer
 * supplies the clock and collects the log lines: a test sets layer.time and then calls passTime,
 * which is when the player takes notice. TestRows objects replace the rows of a settings table
 * while they live, so they have to exist before the code that reads those rows.
 */
#include "host/player/player.hpp"

#include "common_fun/player_fight.hpp"
#include "global/BagCount.hpp"
#include "global/GameSet.hpp"
#include "global/HeroSet.hpp"
#include "host/player/equipment.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemAttrsRate.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Player/Acupoint.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/YueliLv.hpp"
#include "support/plain_sects.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

using namespace egame;
using common_fun::PriceBlock;
using settings::ItemRow;
using settings::TestRows;

// One addPrice can move money, points and items together, so it needs a reason for each of the
// three logs.
constexpr platform::Player::PriceReasons kWhy{elog::LogMoney::UseItemGet, elog::LogPoint::UseItemGet,
                                              elog::LogItem::UseItemGet};
// The expected log lines below spell out typeId=1, which is kLoose, so renumbering these breaks
// those texts.
constexpr int kLoose = 1, kBundled = 2, kNeedle = 3, kOtherNeedle = 4, kMisfit = 5;
constexpr int kSlots = global::BagCount::InitBagCount;
constexpr int kBlade = settings::PlainSects::kBlade;

struct PlayerTest : testing::Test {
  // Has to come before the player: creating one already writes a log line, and members are built
  // in the order of their declaration.
  test::TestLayer layer;
  settings::PlainSects plainSects;
  // The stack limits drive the slot arithmetic below: 99 for kBundled, 2 for kNeedle, 1 for the
  // blade and none given for kLoose, which piles up in one slot. The first param of a needle is
  // the id of its Plaster row and the second is the strength. The blade's last field gives it two
  // extra attributes.
  TestRows<ItemRow> items{
      settings::Item,
      {{.id = kLoose},
       {.id = kBundled, .maxCount = 99},
       {.id = kBlade, .class_ = ItemType::Equip, .quality = Quality::Blue, .maxCount = 1,
        .equipPoint = EquipPoint::Weapon, .limitLv = 1, .attrs = {{PlayerAttr::Attk, {10, 20}}},
        .addAttrNumRate = {100, {{2, 100}}}},
       {.id = kNeedle, .class_ = ItemType::Plaster, .maxCount = 2, .params = {"7", "30"}, .effectType = 1},
       {.id = kOtherNeedle, .class_ = ItemType::Plaster, .params = {"8", "500"}, .effectType = 1},
       {.id = kMisfit, .class_ = ItemType::Plaster, .params = {"7", "30"}, .effectType = 2}}};
  Player player = Player::create(7, "段青", 1, Male).value();

  // Drops the news of the creation, so that a later takeNews shows just what the test itself
  // changed.
  void SetUp() override { player.takeNews(); }
  int attr(PlayerAttr wanted) { return static_cast<int>(player.info().attrs.at(wanted)); }
  /// What a member of the first sect has at this level.
  static int attrAt(int lv, PlayerAttr wanted) {
    // Level and sect add up. Equipment isn't included, so a fighter with a weapon has more attack
    // than this.
    return settings::YueliLv[lv].attrs.at(wanted) + settings::MenPai[1].attrs.at(wanted);
  }
};

TEST_F(PlayerTest, SectsAdmitPlayersBySex) {
  const struct {
    int sect;
    Sex sex;
    bool isTaken;
  } cases[] = {{1, Male, true}, {1, Female, false}, {2, Female, true}, {3, Male, false}, {2, None, false},
               {0, Male, false}, {11, Male, false}};
  // Changes three rows in a copy of the real table, so the other sects stay as they are. Sect 2
  // gets no sex and so takes either, but a player without a sex is refused even there. Ids 0 and
  // 11 lie just outside the ten sects.
  std::vector<settings::MenPaiRow> rows(settings::MenPai.begin(), settings::MenPai.end());
  rows[0].sex = Male;
  rows[1].sex = None;
  rows[2].sex = Female;
  const TestRows<settings::MenPaiRow> sects(settings::MenPai, std::move(rows));
  for (const auto& [sect, sex, isTaken] : cases)
    EXPECT_EQ(Player::create(8, "段青", sect, sex).has_value(), isTaken) << sect << " " << code(sex);
  const TestRows<settings::MenPaiRow> closed(settings::MenPai, {{.id = 2, .isOpen = MenPaiIsOpen::NoOpen}});
  EXPECT_FALSE(Player::create(8, "段青", 2, Male)) << "it is closed";
  EXPECT_EQ(layer.count("plrId=7 name=段青 class=1"), 1);
  EXPECT_FALSE(layer.logged("plrId=8")) << "they weren't admitted";
}

TEST_F(PlayerTest, NegativeCostsThrow) {
  // Taking -5 from 1500 would leave 1505, so a negative price has to throw before anything is
  // paid.
  EXPECT_THROW(std::ignore = player.pay({{kLoose, 0}, {global::GameSet::moneyItemId, -5}}, elog::LogItem::UseItemGet),
               Error);
  EXPECT_EQ(player.info().money, 1500);
}

TEST_F(PlayerTest, ANewMemberCanFight) {
  EXPECT_EQ(player.info().money, 1500);
  EXPECT_EQ(attr(PlayerAttr::Hp), attrAt(1, PlayerAttr::Hp));
  const fight::PlayerFightInfo side = player.fightInfo();
  EXPECT_EQ(side.attrs.at(PlayerFightAttr::Hp), attr(PlayerAttr::Hp));
  // A lower bound, because the blade's attack is rolled between 10 and 20.
  EXPECT_GE(side.attrs.at(PlayerFightAttr::Attk), attrAt(1, PlayerAttr::Attk) + 10) << "with the sword";
  EXPECT_EQ(side.kongfuUse.at(1).typeId, 1161411);
  EXPECT_GT(player.data().kongfu.at(1).damage, 0);
  // With zeros for the other two arguments getPlayerFight rates the attributes alone, so whatever
  // is above that comes from elsewhere.
  EXPECT_GT(player.info().fight, common_fun::getPlayerFight(player.info().attrs, 0, 0)) << "with his kung fu";
}

TEST_F(PlayerTest, HasTheBuffOfTheSect) {
  // Indexed by sect id minus one, and not in numerical order: sect 2 has 1010040. The ids must run
  // from 1 without gaps.
  constexpr int kBuffs[] = {1010010, 1010040, 1010030, 1010050, 1010060, 1010070, 1010020, 1010080, 1010090, 1010100};
  for (const settings::MenPaiRow& sect : settings::MenPai) {
    // None is no valid sex for a player, so a sect that takes both is tried with a man.
    const Player member = Player::create(8, "段青", sect.id, sect.sex == None ? Male : sect.sex).value();
    const fight::PlayerFightInfo side = member.fightInfo();
    EXPECT_EQ(side.class_, sect.id);
    EXPECT_EQ(side.buffList, std::vector{kBuffs[sect.id - 1]}) << sect.name.shown;
  }
}

TEST_F(PlayerTest, ItemsFillTheirSlots) {
  const Slots start = {{BagType::Item, {1, 2}}};
  // 150 is one full stack of 99 in slot 1 and 51 in slot 2.
  player.addItem(kBundled, 150, elog::LogItem::UseItemGet);
  EXPECT_EQ(player.takeNews().items, start);
  EXPECT_EQ(player.getItem(BagType::Item, 2)->count, 51);

  // Takes all 99 from slot 1 and one from slot 2, which leaves 50 there.
  player.removeItemByTypeId(kBundled, 100, elog::LogItem::Use);
  EXPECT_FALSE(player.getItem(BagType::Item, 1));
  EXPECT_EQ(player.getItemCountByTypeId(kBundled), 50);
  // Keys are the bag and then the slot. A slot that has become empty is reported with count 0
  // instead of being left out, so the client can clear it.
  EXPECT_EQ(player.itemInfo(start).record()->get(2).record()->get(1).record()->get("count"), Value(0));
  // 51 are wanted and 50 are there: the removal must not take a part of them before it throws.
  EXPECT_THROW(player.removeItemByTypeId(kBundled, 51, elog::LogItem::Use), Error);
  EXPECT_EQ(player.getItemCountByTypeId(kBundled), 50);

  player.addItem(kLoose, 1'000'000, elog::LogItem::UseItemGet);
  EXPECT_EQ(player.getItem(BagType::Item, 1)->count, 1'000'000);

  // How many free slots are needed, given that kLoose lies in slot 1 and 50 kBundled in slot 2.
  // That stack has room for 49 more, so 49 need no slot and 50 need one. Five needles in stacks of
  // two need three.
  const struct {
    int item, count, slots;
  } needs[] = {{kLoose, 9, 0}, {kNeedle, 1, 1}, {kNeedle, 5, 3}, {kBundled, 49, 0}, {kBundled, 50, 1}, {kBlade, 2, 2}};
  for (const auto& [item, count, slots] : needs) EXPECT_EQ(player.getNeedSpace(item, count), slots) << item << count;
}

TEST_F(PlayerTest, RewardsPayEveryCurrency) {
  // A copy on purpose: the reference taken after the payment shows the new figures.
  const PlayerInfo before = player.info();
  const PriceBlock paid = player.addPrice({.money = 5, .rmb = 6, .point = 7, .yueliExp = 1}, kWhy);
  const PlayerInfo& now = player.info();
  EXPECT_EQ(std::tuple(now.money, now.rmb, now.point, now.yueliExp),
            std::tuple(before.money + 5, before.rmb + 6, before.point + 7, before.yueliExp + 1));
  EXPECT_EQ(std::tuple(paid.money, paid.rmb, paid.point, paid.yueliExp), std::tuple(5, 6, 7, 1));
}

TEST_F(PlayerTest, RewardsReportItemsThatDontFit) {
  // Occupies each slot and leaves room for 9 in the last stack. Of 20 kBundled 9 fit and 11 don't,
  // and kLoose has neither a stack to join nor a free slot.
  player.addItem(kBundled, (kSlots - 1) * 99 + 90, elog::LogItem::UseItemGet);
  const PriceBlock paid = player.addPrice({.money = 5, .item = {{kLoose, 3}, {kBundled, 20}}}, kWhy);
  EXPECT_EQ(paid.money, 5);
  EXPECT_EQ(paid.item.at(kLoose).noGet, 3);
  EXPECT_EQ(paid.item.at(kBundled).get, 9);
  EXPECT_EQ(paid.item.at(kBundled).noGet, 11);
  // Slot and number added there: the last slot got 9, not the 99 that it now holds.
  EXPECT_EQ(paid.getItem, (std::map<int, int>{{kSlots, 9}}));
}

TEST_F(PlayerTest, EmptyBagsAreSentToo) {
  PlayerData data = player.data();
  // A new player wears a weapon, so this bag has to be emptied by hand. An empty bag must still be
  // a record, not a missing value.
  data.equips.clear();
  const Value told = Player(std::move(data)).itemInfo();
  for (const BagType bag : {BagType::Equip, BagType::Item, BagType::Kongfu})
    EXPECT_NE(told.record()->get(code(bag)).record(), nullptr) << code(bag);
}

// Each of the two rolls covers its own part of the range 1 to 101, in thousandths. The first gets
// 900 to 1000, so at least 1 + 100 * 0.9 = 91, and the second 0 to 100, so at most 1 + 100 * 0.1 =
// 11.
TEST_F(PlayerTest, EquipmentGetsRandomAttributes) {
  TestRows<settings::ItemAttrsRow, &settings::ItemAttrsRow::limitLv, &settings::ItemAttrsRow::quality,
           &settings::ItemAttrsRow::equipPoint>
      pool(settings::ItemAttrs,
           {{1, Quality::Blue, EquipPoint::Weapon, {{PlayerAttr::Hit, 1, 101}, {PlayerAttr::Crit, 1, 101}}}});
  TestRows<settings::ItemAttrsRateRow, &settings::ItemAttrsRateRow::limitLv, &settings::ItemAttrsRateRow::quality,
           &settings::ItemAttrsRateRow::position>
      parts(settings::ItemAttrsRate, {{1, Quality::Blue, 1, 900, 1000}, {1, Quality::Blue, 2, 0, 100}});
  // Fifty blades give fifty samples of the random rolls, one to a slot because blades don't stack.
  player.addItem(kBlade, 50, elog::LogItem::UseItemGet);
  for (const auto& [slot, sword] : player.data().items) {
    ASSERT_EQ(sword.count, 1);
    EXPECT_TRUE(10 <= sword.attrs.at(0).val && sword.attrs.at(0).val <= 20);
    ASSERT_EQ(sword.addAttrs.size(), 2);
    // With just two attributes in the pool, a draw that could repeat itself would soon show up
    // here.
    EXPECT_NE(sword.addAttrs[0].key, sword.addAttrs[1].key);
    EXPECT_GE(sword.addAttrs[0].val, 91);
    EXPECT_LE(sword.addAttrs[1].val, 11);
  }
}

TEST_F(PlayerTest, ChangesAreAtomic) {
  // The reward and the hero succeed before the energy runs short, so there is something to undo:
  // money, bag, heroes, news and log lines.
  EXPECT_THROW(player.change([](Player& changed) {
    changed.addPrice({.money = 100, .item = {{kLoose, 1}}}, kWhy);
    changed.addHero(12000, 60);
    changed.addEnergy(-1000, elog::LogValue::Chapter);  // more than there is
  }), Error);
  EXPECT_EQ(player.info().money, 1500);
  EXPECT_EQ(player.getItemCountByTypeId(kLoose), 0);
  EXPECT_EQ(player.getHeroCount(), 0);
  const News none = player.takeNews();
  EXPECT_TRUE(none.info.empty() && none.items.empty());
  // Lines are held back until the change has succeeded, else the log would book money that nobody
  // got.
  EXPECT_FALSE(layer.logged("plrId=7 change=+100 now=1600 why=UseItemGet"));

  // The same gain without a failure, to show that news and log line do come out once the change is
  // kept.
  player.change([](Player& changed) { changed.addPrice({.money = 100}, kWhy); });
  EXPECT_EQ(player.takeNews().info.at("money"), Value(1600));
  EXPECT_TRUE(layer.logged("plrId=7 change=+100 now=1600 why=UseItemGet"));
}

/// Otherwise a player could flood the log by moving things back and forth.
TEST_F(PlayerTest, TheLogHasTheNetChangeOfARequest) {
  using elog::LogItem;
  using Lines = std::vector<std::string>;
  const TestRows<settings::AcupointRow> acupoints(settings::Acupoint, {{.id = 101, .meridianId = 1, .type = 1}});
  const TestRows<settings::PlasterRow> effects(settings::Plaster, {{.id = 7}, {.id = 8}});
  PlayerData data = player.data();
  // The needles take slots 1 and 2, so a weapon that is taken off lands in slot 3, where the
  // second case finds it.
  data.items = {{1, {kNeedle, 1}}, {2, {kOtherNeedle, 1}}};
  data.meridianInfo[1][101] = {};
  const Player start(std::move(data));
  // Takes the weapon off. It throws the outcome away, since the cases compare nothing but the log.
  const auto equip = [](Player& changed) { std::ignore = takeOff(changed, EquipPoint::Weapon); };
  // A negative amount is a payment. The sign is turned round because pay throws on negative
  // prices.
  const auto money = [](Player& changed, int amount, LogItem why) {
    if (amount > 0) return changed.earn(global::GameSet::moneyItemId, amount, why);
    std::ignore = changed.pay({{global::GameSet::moneyItemId, -amount}}, why);
  };
  const struct {
    const char* request;
    std::function<void(Player&)> work;
    Lines booked;
  } cases[] = {
      {"takes off", equip, {}},
      {"takes off and puts on",
       [&](Player& changed) { equip(changed), std::ignore = wear(changed, 3); }, {}},
      {"sets one needle after the other",
       [](Player& changed) {
         EXPECT_EQ(changed.addAcupointPlaster(101, 1).result, eopr::Ok);
         EXPECT_EQ(changed.addAcupointPlaster(101, 2).result, eopr::Ok);
       }, {}},
      {"opens boxes",
       [](Player& changed) {
         // Three rounds of +2 and -1 are booked as one line of +6 and one of -3: sums are kept for
         // each reason, and gains aren't set off against losses that have another one.
         for (int box = 1; box <= 3; ++box) {
           changed.addItem(kLoose, 2, LogItem::UseItemGet);
           changed.removeItemByTypeId(kLoose, 1, LogItem::Use);
         }
       },
       {"typeId=1 change=+6 why=UseItemGet", "typeId=1 change=-3 why=Use"}},
      {"pays, earns and pays again",
       [&](Player& changed) {
         // The two payments merge into -110 although a gain lies between them. The balances follow
         // the booked lines, not the real course: 1500 - 110 = 1390, then 1390 + 50 = 1440.
         money(changed, -100, LogItem::Equip);
         money(changed, 50, LogItem::Use);
         money(changed, -10, LogItem::Equip);
       },
       {"change=-110 now=1390 why=Equip", "change=+50 now=1440 why=Use"}},
      {"gets his money back",
       [&](Player& changed) { money(changed, -100, LogItem::Equip), money(changed, 100, LogItem::Equip); }, {}},
      {"raises a kung fu's realm, which has no line of its own",
       [](Player& changed) {
         LearnedKongfu raised = *changed.getKongfu(1);
         ++raised.powerLv;
         changed.setKongfu(1, raised);
       }, {}},
  };
  for (const auto& [request, work, booked] : cases) {
    layer.lines.clear();
    // Works on a fresh copy of `start`, so no case sees what another did.
    Player(start).change(work);
    Lines lines;
    // Cuts off the first word, the player's id, and the space after it.
    for (const auto& line : layer.lines) lines.push_back(line.text.substr(line.text.find(' ') + 1));
    EXPECT_EQ(lines, booked) << request;
  }
}

TEST_F(PlayerTest, ARefusalAfterDrawingRandomNumbersThrows) {
  // Spends a random 1 to 6 energy and then reports the given outcome, so the tests below differ in
  // nothing but that outcome.
  const auto rolls = [&](const Outcome& outcome) {
    return player.attempt([&](Player& changed) {
      changed.addEnergy(-roll(1, 6), elog::LogValue::Chapter);
      return outcome;
    });
  };
  const double energy = player.info().energy;
  EXPECT_THROW(std::ignore = rolls({eopr::UseItemNoSpace}), Error) << "players could retry until they are lucky";
  EXPECT_THROW(std::ignore = rolls({}), Error) << "the outcome must be `rolled`";
  // Both throws have undone the spending.
  EXPECT_EQ(player.info().energy, energy);
  EXPECT_EQ(rolls(Outcome::rolled({})).result, eopr::Ok);
  EXPECT_LT(player.info().energy, energy);
}

TEST_F(PlayerTest, EnergyRegenerates) {
  constexpr int kPoint = global::GameSet::EnergyResumeTime, kFull = global::GameSet::MaxEnergy;
  // Starting from full energy, one point comes back per kPoint seconds: a second too early gives
  // nothing, and six times kPoint restores all 6. A clock that went back 50 seconds changes
  // nothing. A negative `spent` is a gain above the maximum, which time neither cuts nor raises.
  const struct {
    double spent, seconds, energy;
  } cases[] = {{6, kPoint - 1, kFull - 6}, {6, kPoint, kFull - 5}, {6, 6 * kPoint, kFull},
               {6, 1e6, kFull},            {6, -50, kFull - 6},    {-30, 1e6, kFull + 30}};
  for (const auto& [spent, seconds, energy] : cases) {
    Player spender = player;
    layer.time = 1000;
    // Brings the player's own clock to 1000 before the spending, so that just `seconds` count
    // afterwards.
    spender.passTime();
    spender.addEnergy(-spent, elog::LogValue::Chapter);
    layer.time += seconds;
    spender.passTime();
    EXPECT_EQ(spender.info().energy, energy) << spent << " spent, after " << seconds;
  }
  // Frequent updates must not lose fractions of a point.
  layer.time = 0;
  // Six steps of 0.7 points make 4.2, of which 4 are whole, so 6 spent leave 2 missing. Dropping
  // the fraction at each step would give nothing back.
  player.addEnergy(-6, elog::LogValue::Chapter);
  for (int step = 1; step <= 6; ++step) {
    layer.time = 0.7 * kPoint * step;
    player.passTime();
  }
  EXPECT_EQ(player.info().energy, kFull - 2);
}

TEST_F(PlayerTest, ExperienceRaisesTheLevel) {
  for (const int lv : {2, 10, global::GameSet::MaxYueliLv.id}) {
    Player learner = player;
    // The exp of a row is the total needed from the start, so one gain can cross many levels: for
    // row 10 it leads from level 1 to 9, and a single point more to 10.
    learner.addYueliExp(settings::YueliLv[lv].exp - 1);
    EXPECT_EQ(learner.info().yueliLv, lv - 1);
    learner.addYueliExp(1);
    EXPECT_EQ(learner.info().yueliLv, lv);
    learner.addYueliExp(1e9);
    EXPECT_EQ(learner.info().yueliLv, global::GameSet::MaxYueliLv);
  }
  player.addYueliExp(settings::YueliLv[2].exp);
  EXPECT_EQ(attr(PlayerAttr::Hp), attrAt(2, PlayerAttr::Hp));
  EXPECT_EQ(player.takeNews().info.at("yueliLv"), Value(2));
}

TEST_F(PlayerTest, ItemBuffsRaiseRewards) {
  // Ratios are in thousandths and apply before fixed values: 100 * 1.5 + 7 = 157. The other order
  // would give more than 160.
  player.addItemBuff(code(ItemAddType::Money), 60, code(ItemBuffType::Ratio), 500);
  player.addItemBuff(code(ItemAddType::Money), 30, code(ItemBuffType::Value), 7);
  EXPECT_EQ(player.addPrice({.money = 100, .point = 100}, kWhy).money, 157);
  // The fixed bonus ends exactly at its 30 seconds, while the ratio runs until 60 and gives 150.
  layer.time = 30;
  player.passTime();
  EXPECT_EQ(player.addPrice({.money = 100}, kWhy).money, 150);
  EXPECT_THROW(player.addItemBuff(9, 60, 1, 500), Error);
}

TEST_F(PlayerTest, NothingIsSentWithoutChanges) {
  // Energy is full already, so even a long time changes nothing that the client would have to
  // hear.
  layer.time = 1e6;
  player.passTime();
  EXPECT_TRUE(player.takeNews().info.empty());
}

TEST_F(PlayerTest, HeroesLeaveAfterTheirTime) {
  player.addHero(12000, 60);
  player.addHero(12001, 90);
  EXPECT_EQ(player.takeNews().info.at("heroInfo").record()->count(), 2);
  layer.time = 60;
  player.passTime();
  EXPECT_EQ(player.getHeroCount(), 1);
  const Value left = player.takeNews().info.at("heroInfo");
  EXPECT_EQ(left.record()->count(), 1) << "the client is told";
  // The remaining hero keeps key 2 after the first has gone, so keys aren't closed up.
  EXPECT_EQ(left.record()->get(2).record()->get("heroId"), Value(12001));
}

TEST_F(PlayerTest, DurationsSurviveAClockThatWasAhead) {
  constexpr double kYears = 1e9;
  layer.time = kYears;
  player.openAcupoint(settings::Acupoint[201]);
  player.addItemBuff(code(ItemAddType::Money), 60, code(ItemBuffType::Ratio), 500);
  player.addHero(12000, global::HeroSet::PassTime);
  // The ends were set about 1e9 seconds ahead. passTime cuts each back to its full duration
  // counted from now, otherwise the buff of 60 seconds would run for decades.
  layer.time = 0;
  player.passTime();
  EXPECT_EQ(player.data().opening.time, settings::Acupoint[201].hotTime);
  EXPECT_EQ(player.data().itemBuffs.at(0).endTime, 60);
  EXPECT_EQ(player.takeNews().info.at("heroInfo").record()->get(1).record()->get("passTime"),
            Value(global::HeroSet::PassTime));
}

// A needle must exist in the given slot, its acupoint must be open, and the needle's effectType
// must equal the acupoint's type: kMisfit has 2 where 101 wants 1.
TEST_F(PlayerTest, ANeedleNeedsAnOpenAcupointOfItsKind) {
  TestRows<settings::AcupointRow> acupoints(settings::Acupoint, {{.id = 101, .meridianId = 1, .type = 1}});
  TestRows<settings::PlasterRow> effects(
      settings::Plaster, {{.id = 7, .bufferType = BufferPlasterType::Attr, .attrOne = code(PlayerAttr::Attk),
                           .valType = ValType::Value},
                          {.id = 8, .bufferType = BufferPlasterType::Attr, .attrOne = code(PlayerAttr::Attk),
                           .valType = ValType::Ratio}});
  PlayerData data = player.data();
  data.items = {{1, {kNeedle, 2}}, {2, {kOtherNeedle, 1}}, {3, {kMisfit, 1}}};
  EXPECT_EQ(Player(data).addAcupointPlaster(101, 1).result.name, "AcupointNotOpen");
  data.meridianInfo[1][101] = {};
  Player open(data);
  EXPECT_EQ(open.addAcupointPlaster(102, 1).result.name, "AcupointNotOpen");
  EXPECT_EQ(open.addAcupointPlaster(101, 3).result.name, "NeedleUnfit");
  EXPECT_EQ(open.addAcupointPlaster(101, 9).result.name, "UseItemLess");

  const double attk = open.info().attrs.at(PlayerAttr::Attk);
  EXPECT_EQ(open.addAcupointPlaster(101, 1).result, eopr::Ok);
  // Attributes are worked out anew here, so the needle's effect shows after this call.
  open.update();
  EXPECT_EQ(open.info().attrs.at(PlayerAttr::Attk), attk + 30);
  EXPECT_EQ(open.addAcupointPlaster(101, 2).result, eopr::Ok);
  open.update();
  // The second needle replaces the first: the bonus of 30 is gone, and 500 thousandths are added
  // to the bare attack.
  EXPECT_EQ(open.info().attrs.at(PlayerAttr::Attk), std::floor(attk * 1.5));
  EXPECT_EQ(open.getItemCountByTypeId(kNeedle), 2) << "the first needle is back in the bag";

  // The stack of kNeedle is full at 2, and taking one of two kOtherNeedle frees no slot. The
  // needle that sits in the acupoint would have nowhere to go.
  data.items = {{1, {kNeedle, 2}}, {2, {kOtherNeedle, 2}}};
  data.meridianInfo[1][101] = {.typeId = kNeedle, .value = {}};
  Player full(data);
  // More than fits, which leaves no slot free.
  full.addItem(kBundled, 99 * kSlots, elog::LogItem::UseItemGet);
  EXPECT_EQ(full.addAcupointPlaster(101, 2).result, eopr::UseItemNoSpace);
  EXPECT_EQ(full.getItemCountByTypeId(kOtherNeedle), 2);
}

}  // namespace
}  // namespace kx::host
