/*
 * Runs whole battles between two sides and checks the rounds reported as well as the outcome. The
 * fixture puts small tables of skills, buffs, moves and kung fu in place and then starts the
 * scripts; fighter() makes the input for one side, and fight() sends two of them through CFight
 * and keeps both sides with the outcome. A test arms a side by listing skill ids as buffs, or by
 * kung fu whose moves bring skills. Tests that compare damage between battles set the random
 * generator to the same seed before each one.
 */
#include "fight/fight.hpp"

#include "base/json.hpp"
#include "script/script_mgr.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::fight {
namespace {

using namespace egame;
using enum PlayerFightAttr;
using settings::SkillRow, settings::TestRows;
using Attrs = std::map<PlayerFightAttr, double>;

// Skills. The buff with the same id gives the skill to its holder.
constexpr int kPlain = 1;  // neither combo nor critical hit
constexpr int kCombo = 2, kCritical = 3, kBlind = 4, kStronger = 5, kHarder = 6, kCounter = 7, kRevival = 8;
constexpr int kStop = 9, kSeal = 10, kResist = 11, kNoBlade = 12, kBurden = 13, kThorns = 14, kRush = 15, kBleed = 16;
constexpr int kStruck = 17, kKill = 18, kUndead = 19, kToll = 20, kDisarm = 21;
constexpr int kCleansing = 22, kWound = 23, kDrain = 24;

// Parameters go by position, and those not given stay empty.
SkillRow skill(int id, SkillType type, TargetType target, int scriptId, std::initializer_list<const char*> params) {
  SkillRow row{.id = id, .type = type, .target = target, .add = SkillEffactType::Add, .scriptId = scriptId};
  for (std::size_t at = 0; const char* text : params) row.scriptParam[at++].text = text;
  if (type == SkillType::ContinueOnce) row.duration = row.durationEnd = {"1"};
  if (type == SkillType::ContinuePerRound) row.duration = row.durationEnd = {"2"};
  if (scriptId == 11) row.state = SkillEffectState::Stop;
  if (id == kDisarm) row.state = SkillEffectState::Disarm;
  // Apart from its id, this is the one difference between kWound and kBleed.
  if (id == kWound) row.add = SkillEffactType::Sub;
  return row;
}

// The skill with id n stands at index n - 1, and tests that change a row rely on it, as with
// rows[kBleed - 1]. A new skill therefore goes to the end and gets the next number.
std::vector<SkillRow> skills() {
  using enum SkillType;
  using enum TargetType;
  // Two parameters name other skills by their id: the 11 in kSeal is kResist, and the 18 in
  // kStruck is kKill. They have to change along with those constants.
  return {skill(kPlain, BeforeAttk, Self, 4, {"1", "-1000", "2", "-1000"}),
          skill(kCombo, BeforeAttk, Self, 4, {"1", "3000"}),
          skill(kCritical, BeforeAttk, Self, 4, {"2", "3000"}),
          skill(kBlind, BeforeAttk, Self, 4, {"3", "-9999"}),
          skill(kStronger, BeforeAttk, Self, 16, {"200"}),
          skill(kHarder, BeforeAttk, Self, 2, {"-100"}),
          skill(kCounter, BeforeAttk, Self, 8, {"1000"}),
          skill(kRevival, BeforeAttk, Self, 7, {"1000", "400", "0"}),
          skill(kStop, ContinueOnce, Enemy, 11, {"2", "-999999", "1"}),
          skill(kSeal, ContinueOnce, Enemy, 11, {"2", "-999999", "2", "11"}),
          skill(kResist, ContinueOnce, Self, 22, {"13", "", "", "2"}),
          skill(kNoBlade, BeforeAttk, Enemy, 17, {"8"}),
          skill(kBurden, BeforeAttk, Enemy, 18, {"1", "-99000"}),
          skill(kThorns, BeforeAttk, Self, 6, {"1", "-9000000", "2", "1", "-9000000", "1"}),
          skill(kRush, BeforeAttk, Self, 1, {"18", "2", "43630"}),
          skill(kBleed, ContinuePerRound, Enemy, 1, {"1", "2", "-100"}),
          skill(kStruck, BeforeAttk, Self, 20, {"1000", "18", "2"}),
          skill(kKill, AfterAttk, Enemy, 1, {"1", "2", "-999999"}),
          skill(kUndead, ContinueOnce, Self, 7, {"1000", "0", "0"}),
          skill(kToll, BeforeAttk, Enemy, 18, {"2", "-100"}),
          skill(kDisarm, ContinueOnce, Enemy, 17, {"8"}),
          skill(kCleansing, ContinuePerRound, Enemy, 12, {}),
          skill(kWound, ContinuePerRound, Enemy, 1, {"1", "2", "-100"}),
          skill(kDrain, AfterAttk, Enemy, 1, {"18", "2", "-4300"})};
}

// Derived from skills(), so a new skill gets its buff without a change here.
std::vector<settings::BufferRow> buffs() {
  std::vector<settings::BufferRow> rows;
  for (const SkillRow& row : skills()) rows.push_back({.id = row.id, .touchInfo = {row.id}});
  return rows;
}

// needs lists the kung fu that must be worn as well before this one works, as 102 needs 101. The
// row has a single level; a test that wants a higher one has to add to lvList.
settings::KongfuRow kongfu(int id, KongfuAttrType kind, std::vector<Id<"Action">> moves, int mp,
                           std::vector<int> needs = {}) {
  return {.id = id, .attrType = kind, .quality = Quality::White, .action = std::move(moves),
          .activeId = std::move(needs), .lvList = {{.damage = 100, .mp = mp}}, .breakInfo = {{}}};
}

struct Events : platform::PlayerEvents {
  std::vector<std::int64_t> players;
  void insertPlr(std::int64_t playerId, const RecordRef&) override { players.push_back(playerId); }
};

/// Two players who always hit, with 1000 HP each and neither combos nor critical hits.
struct Battles : testing::Test {
  // Declared before the layer, which is given a pointer to it, so that it is destroyed after the
  // layer.
  Events events;
  test::TestLayer layer{1, nullptr, [this](Services& services) { services.playerEvents = &events; }};
  TestRows<SkillRow> skillRows{settings::Skill, skills()};
  TestRows<settings::BufferRow> buffRows{settings::Buffer, buffs()};
  TestRows<settings::ActionRow> moves{
      settings::Action, {{.id = 1010, .skills = {kStronger}},
                         {.id = 1011},
                         {.id = 1030, .skills = {kBleed}},
                         {.id = 1040, .skills = {kKill}},
                         {.id = 1050, .skills = {kRush}},
                         {.id = 1060, .skills = {kCleansing, kWound}},
                         {.id = 1070, .skills = {kDrain}},
                         {.id = 1080, .skills = {kStop}}}};
  TestRows<settings::KongfuRow> kongfuRows{settings::Kongfu,
                                           {kongfu(101, KongfuAttrType::Knife, {1010, 1011}, 30),
                                            kongfu(102, KongfuAttrType::Sword, {}, 30, {101}),
                                            kongfu(103, KongfuAttrType::Power, {1030}, 10),
                                            kongfu(104, KongfuAttrType::Knife, {1040}, 10),
                                            kongfu(105, KongfuAttrType::Fly, {1050}, 10),
                                            kongfu(106, KongfuAttrType::Power, {1060}, 10),
                                            kongfu(107, KongfuAttrType::Hand, {1070}, 10),
                                            kongfu(108, KongfuAttrType::Hand, {1080}, 10)}};
  TestRows<settings::NpcRow> npcs{
      settings::Npc, {{.id = 1, .attrs = {{Hp, 1001}, {Mp, 100}, {Attk, 1}},
                       .kongfu = {{101, 1, 1}, {999, 1, 1}, {103, 1, 1}}}}};
  // Members are initialised in the order of their declaration, so this one starts the scripts once
  // the rows above are in place. The comma drops the result of init(). A further table belongs
  // above this line.
  bool isReady = (script_mgr::init(true), true);

  // A buffList given by a test replaces the default one. Whoever still wants neither combos nor
  // critical hits has to list kPlain along with the other buffs.
  static PlayerFightInfo fighter(const Attrs& attrs = {}, std::vector<int> buffList = {kPlain},
                                 std::vector<int> kongfuIds = {}) {
    PlayerFightInfo made{.attrs = {{Hp, 1000}, {Mp, 100}, {Attk, 300}, {Def, 1}, {Hit, 1000}, {Dodge, 100}},
                         .buffList = std::move(buffList)};
    for (const auto& [attr, value] : attrs) made.attrs[attr] = value;
    // Slots count from 1 in the order given, so the same id may come twice, each time in a slot of
    // its own.
    for (const int id : kongfuIds)
      made.kongfuUse[static_cast<int>(made.kongfuUse.size()) + 1] = {.typeId = id, .skillLv = 2};
    return made;
  }

  struct Fought {
    ObjInfo a, b;
    FightOutcome outcome;
    const RoundReport& operator[](std::size_t round) const { return outcome.rounds[round]; }
    std::size_t size() const { return outcome.rounds.size(); }
    // For rounds with an action only: a round in which both sides are sealed has none, and reading
    // through it is undefined.
    const AttackEntry& hit(std::size_t round) const { return outcome.rounds[round].action->attk.front(); }
  };
  // The infos are taken by value, so the caller's stay as they were. CFight fills in the copies,
  // which is why they are returned after the battle.
  static Fought fight(const PlayerFightInfo& a, const PlayerFightInfo& b, ObjInfo infoA = {}, ObjInfo infoB = {}) {
    infoA.type = infoB.type = FightObjType::Plr;
    CFight battle(infoA, &a, infoB, &b);
    FightOutcome outcome = battle.start();
    return {infoA, infoB, std::move(outcome)};
  }
};

TEST_F(Battles, EqualSidesAlternateAndTheAttackerStarts) {
  const Fought fought = fight(fighter(), fighter());
  const ReadyEvent& first = fought[0].ready;
  // A gauge is full at 10,000, and with these attributes both fill by 6 per unit of time, so the
  // first turn comes at 1666.7. The other gauge is kept one point short, and that point takes the
  // further 1/6 checked below.
  EXPECT_DOUBLE_EQ(first.time, 10000.0 / 6);
  EXPECT_EQ(first.idx, ObjType::Attker);
  EXPECT_EQ((*first.objs)[1].value, 9999) << "only one gauge gets full at a time";
  EXPECT_NEAR(fought[1].ready.time - first.time, 1.0 / 6, 1e-9);
  for (std::size_t round = 0; round < fought.size(); ++round)
    EXPECT_EQ(fought[round].ready.idx, round % 2 == 0 ? ObjType::Attker : ObjType::Defer);
}

TEST_F(Battles, AGaugeFilledByRoundingUpActsAtOnce) {
  const Fought fought = fight(fighter(), fighter({{Fly, 1667}}));  // B is a little more than twice as fast
  EXPECT_EQ(fought[1].ready.idx, ObjType::Defer);
  // Index 0 is A and 1 is B, whoever's turn it is. B acts although A's gauge already reads 10,000,
  // and A's turn follows with no time in between.
  EXPECT_EQ((*fought[1].ready.objs)[0].value, 10000);
  EXPECT_EQ((*fought[1].ready.objs)[1].value, 9999);
  EXPECT_EQ(fought[2].ready.idx, ObjType::Attker);
  EXPECT_EQ(fought[2].ready.time, fought[1].ready.time);
}

TEST_F(Battles, ReturnTheRemainingHpForTheNextOne) {
  double rateHp = 1, rateMp = 1, hp = 1000;
  for (int battle = 0; battle < 3; ++battle) {
    const Fought fought = fight(fighter({{Attk, 2000}}), fighter({{Hp, 2000}, {Attk, 120}}),
                                {.rateHp = rateHp, .rateMp = rateMp});
    ASSERT_TRUE(fought.outcome.isWin);
    EXPECT_EQ(fought.a.maxHp, std::ceil(1000 * rateHp)) << "what he starts with is all that he has";
    // Damage is negative, so it is added. The hits in B's rounds are all that A loses.
    for (const RoundReport& round : fought.outcome.rounds)
      if (round.ready.idx == ObjType::Defer) hp += *round.action->attk.front().damage;
    // The tolerance leaves room for the HP being rounded up at the start of each battle.
    EXPECT_NEAR(fought.outcome.rateHp * 1000, hp, 2) << battle;
    EXPECT_LT(fought.outcome.rateHp, rateHp);
    // These inputs hold for one battle and are cleared by it, so the rates for the next one have
    // to come from the outcome.
    EXPECT_FALSE(fought.a.rateHp || fought.a.rateMp || fought.a.fight);
    rateHp = fought.outcome.rateHp;
    rateMp = fought.outcome.rateMp;
  }
}

TEST_F(Battles, AWinnerWithoutMpHasNoneLeft) {
  // The share of 0 MP out of 0 has to be 0; a plain division would give NaN, which is equal to
  // nothing.
  EXPECT_EQ(fight(fighter({{Mp, 0}, {Attk, 9000}}), fighter()).outcome.rateMp, 0);
}

TEST_F(Battles, RejectAnOpponentWithoutARow) {
  const PlayerFightInfo player = fighter({}, {}, {101});
  ObjInfo a{.type = FightObjType::Plr, .rateHp = 0.5}, b{.type = FightObjType::Npc};
  // A's side is valid and has a kung fu that could be listed. The checks below show that none of
  // it is written, and the rate not used up, when B's row is missing.
  EXPECT_THROW(CFight(a, &player, b, 77), Error);
  EXPECT_TRUE(layer.logged("找不到NPCId:77!请检查表格!"));
  EXPECT_TRUE(a.kongfuList.empty());
  EXPECT_EQ(a.rateHp, 0.5);
}

TEST_F(Battles, FillInTheirSides) {
  PlayerFightInfo player = fighter({}, {}, {102, 999, 103});
  player.kongfuUse[1].breakSlots = {true, false};
  player.meridianInfo = {};
  player.class_ = 1;
  ObjInfo a{.type = FightObjType::Plr, .class_ = 1};
  ObjInfo b{.type = FightObjType::Npc, .buffSign = true, .rateHp = 0.5, .rateMp = 0.25};
  CFight battle(a, &player, b, 1);
  // 1001 * 0.5 is 500.5, which is rounded up.
  EXPECT_EQ(b.maxHp, 501);
  EXPECT_EQ(b.maxMp, 25);
  // The keys are the slots: 102 keeps 1 and 103 keeps 3, with a gap where 999 was.
  ASSERT_EQ(a.kongfuList.size(), 2) << "one has no row";
  EXPECT_EQ(a.kongfuList[1].breakSlots, (std::vector<bool>{true, false}));
  EXPECT_FALSE(a.kongfuList[3].breakSlots);
  EXPECT_EQ(a.kongfuList[3].powerLv, 0);
  EXPECT_EQ(b.kongfuList.size(), 2);
  EXPECT_EQ(b.kongfuList[1].damage, 100);
  EXPECT_EQ(b.kongfuList[3].typeId, 103);
  EXPECT_FALSE(b.kongfuList[1].powerLv);
  EXPECT_FALSE(a.buffSign || b.buffSign) << "not even one from an earlier battle";

  // A braced list is evaluated from left to right, so a and b are copied before start() runs. The
  // constructor has filled them in by then.
  const Fought fought{a, b, battle.start()};
  EXPECT_EQ(fought[0].action->kongfuId, 103) << "102 works only beside 101";
}

TEST_F(Battles, EffectsOfBothSidesMultiplyTheDamage) {
  const auto damage = [&](std::vector<int> ofA, std::vector<int> ofB) {
    // The same seed before each battle gives the same random spread, so the results differ by the
    // effects alone.
    layer->random() = Random(5);
    ofA.push_back(kPlain);
    return -*fight(fighter({}, ofA), fighter({}, ofB)).hit(0).damage;
  };
  const double plain = damage({}, {});
  EXPECT_EQ(damage({kStronger}, {}), std::ceil(plain * 1.2));
  // 1.2 * 0.9 makes 1.08, whereas adding 200 and -100 per thousand would give 1.1.
  EXPECT_EQ(damage({kStronger}, {kHarder}), std::ceil(plain * 1.2 * 0.9));
}

TEST_F(Battles, AcupointEffectsOfBothSidesAddUp) {
  constexpr int kAgainstSect = 1, kGuardAgainstSect = 2, kForce = 3, kGuard = 4;
  const TestRows<settings::PlasterRow> plasters{
      settings::Plaster,
      {{.id = kAgainstSect, .bufferType = BufferPlasterType::ExMenpai, .attrOne = 7,
        .attrTwo = code(PlasterMenpaiAttr::Damage)},
       {.id = kGuardAgainstSect, .bufferType = BufferPlasterType::ExMenpai, .attrOne = 5,
        .attrTwo = code(PlasterMenpaiAttr::Dadef)},
       {.id = kForce, .bufferType = BufferPlasterType::Damage, .attrOne = code(PlasterDamage::Attk)},
       {.id = kGuard, .bufferType = BufferPlasterType::Damage, .attrOne = code(PlasterDamage::Def)}}};
  // Each item names the plaster of its own number in its parameter, so one constant serves for
  // both in meridianInfo.
  const TestRows<settings::ItemRow> needles{
      settings::Item, {{.id = 1, .params = {"1"}}, {.id = 2, .params = {"2"}}, {.id = 3, .params = {"3"}},
                       {.id = 4, .params = {"4"}}}};
  const auto battle = [&](int sectOfB) {
    layer->random() = Random(5);
    PlayerFightInfo a = fighter(), b = fighter();
    a.class_ = 5;
    b.class_ = sectOfB;
    a.meridianInfo = {{1, {{1, {kAgainstSect, 100}}, {2, {kForce, 400}}}}};
    b.meridianInfo = {{1, {{1, {kGuardAgainstSect, 50}}, {2, {kGuard, 150}}}}};
    return fight(a, b, {.class_ = 5}, {.class_ = sectOfB});
  };
  layer->random() = Random(5);
  const double plain = *fight(fighter(), fighter()).hit(0).damage;
  const Fought rivals = battle(7), strangers = battle(8);
  // The shares are added up before a single multiplication: 1000 + 100 - 50 + 400 - 150 = 1300, so
  // 1.3 times the plain damage. Against sect 8 A's 100 drop out and 1.2 remains; B's 50 stay,
  // since A is of sect 5 in both battles.
  EXPECT_EQ(-*rivals.hit(0).damage, std::ceil(-plain * (1000 + 100 - 50 + 400 - 150) / 1000));
  EXPECT_EQ(-*strangers.hit(0).damage, std::ceil(-plain * (1000 - 50 + 400 - 150) / 1000));
  EXPECT_TRUE(rivals.a.buffSign && rivals.b.buffSign);
  // A's kForce works in this battle too, so it is the effect against a sect that sets the flag.
  EXPECT_FALSE(strangers.a.buffSign);
}

TEST_F(Battles, MasteryOfTheKongfusKindCounts) {
  const auto damage = [&](const Attrs& ofA, const Attrs& ofB) {
    layer->random() = Random(5);
    return -*fight(fighter(ofA, {kPlain}, {101}), fighter(ofB)).hit(0).damage;
  };
  // Kung fu 101 is of the Knife kind. Knife therefore adds to the damage on the attacker's side
  // and lessens it on the defender's, and the other kinds change nothing.
  const double equal = damage({}, {});
  EXPECT_GT(damage({{Knife, 500}}, {}), equal);
  EXPECT_LT(damage({}, {{Knife, 500}}), equal);
  EXPECT_EQ(damage({{Sword, 500}}, {{Hand, 500}}), equal);
}

TEST_F(Battles, MpRegeneratesWhileGathering) {
  const Fought fought = fight(fighter({{MpRegeneracy, 100}}, {kPlain}, {101}), fighter());
  // A's second turn comes 10000 / 6 ms, about 1.67 s, after his first, in which 101 cost him 30
  // MP. At 7 a second he regains 11.67, of which the 11 whole points count.
  EXPECT_EQ((*fought[2].ready.objs)[0].mp, 100 - 30 + 11) << "7 a second";
}

TEST_F(Battles, ACriticalComboHasBothFlags) {
  // kPlain is left out, as its -1000 would work against both chances. The high HP keep the first
  // strike from ending the battle.
  const Fought fought = fight(fighter({{Carom, 100}, {Hp, 9000}}, {kCombo, kCritical}), fighter({{Hp, 9000}}));
  const AttackEntries& hits = fought[0].action->attk;
  ASSERT_EQ(hits.size(), 2) << "never more than one combo hit";
  EXPECT_TRUE(hits[0].sign.has(FightValType::Crit));
  EXPECT_FALSE(hits[0].sign.has(FightValType::Carom));
  for (const FightValType sign : {FightValType::Carom, FightValType::CaromBomb, FightValType::Crit})
    EXPECT_TRUE(hits[1].sign.has(sign));
  EXPECT_FALSE(hits[1].sign.has(FightValType::CritBomb));
  // A combo hit does about 0.7 of the damage of the first; the tolerance covers the random spread
  // of both hits.
  EXPECT_NEAR(*hits[1].damage / *hits[0].damage, 0.7, 0.08);
}

TEST_F(Battles, AMissEndsTheAttack) {
  // A misses often, but not every time. He has combos and B has counterattacks, so an attack that
  // went on after a miss would show in a second hit or in attkBack.
  const Fought fought = fight(fighter({{Hit, 1}}, {kBlind, kCombo}), fighter({}, {kPlain, kCounter}));
  std::size_t misses = 0;
  for (const RoundReport& round : fought.outcome.rounds) {
    if (round.ready.idx == ObjType::Defer || !round.action->attk.front().sign.has(FightValType::Dodge)) continue;
    ++misses;
    EXPECT_EQ(round.action->attk.size(), 1);
    EXPECT_FALSE(round.action->attk.front().damage);
    EXPECT_FALSE(round.attkBack);
  }
  // Without a single miss, the loop would have checked nothing.
  EXPECT_GT(misses, 0);
}

TEST_F(Battles, ACounterattackUsesTheKongfuOfTheAttack) {
  const Fought fought = fight(fighter({}, {kPlain}, {101}), fighter({}, {kPlain, kCounter}));
  ASSERT_TRUE(fought[0].attkBack);
  const AttkBackReport& back = *fought[0].attkBack;
  EXPECT_EQ(back.idx, ObjType::Defer);
  EXPECT_EQ(back.typeId, kCounter);
  // B wears no kung fu, so this 101 is the one of the attack that he answers.
  EXPECT_EQ(back.kongfuId, 101);
  EXPECT_EQ(back.actionId, fought[0].action->actionId);
  EXPECT_EQ(back.attk.size(), 1);
  EXPECT_FALSE(fought[1].attkBack);
}

TEST_F(Battles, KongfuAndMovesAlternate) {
  // Three pairs cost 3 * (30 + 10) = 120 MP, which is all that A has, so the last three entries
  // are plain attacks. Of the two moves of 101, the second comes first. Weak attacks and B's
  // 90,000 HP let the battle last for nine entries.
  const Fought fought = fight(fighter({{Mp, 120}, {Attk, 1}}, {kPlain}, {101, 103}), fighter({{Hp, 90000}, {Attk, 1}}));
  std::vector<std::pair<int, int>> turns;
  for (std::size_t round = 0; turns.size() < 9; ++round)
    if (fought[round].ready.idx == ObjType::Attker)
      turns.emplace_back(fought[round].action->kongfuId.value_or(0), fought[round].action->actionId.value_or(0));
  EXPECT_EQ(turns, (std::vector<std::pair<int, int>>{{101, 1011}, {103, 1030}, {101, 1010}, {103, 1030}, {101, 1011},
                                                     {103, 1030}, {0, 0}, {0, 0}, {0, 0}}))
      << "until the MP are used up";
  EXPECT_EQ(fought[0].action->mp, -30);
  // The move used here is 1011, which has no skills; kStronger belongs to 1010.
  EXPECT_EQ(fought.hit(0).onceSkill->at(1).typeId, kStronger) << "each move brings the skills of all";
  EXPECT_EQ(fought[2].action->mp, -10);
}

TEST_F(Battles, CastingTakesNoTime) {
  // Kung fu 103 is a Power one that starts kBleed without striking. The strike with 101 is a round
  // of its own, in the same turn and at the same moment, and B's turn follows.
  const Fought fought = fight(fighter({}, {kPlain}, {103, 101}), fighter());
  const AttackEntry& cast = fought.hit(0);
  EXPECT_FALSE(cast.damage || cast.onceSkill);
  EXPECT_EQ(cast.doSkill->at(0).rounds, 2);
  EXPECT_EQ(fought[1].ready.idx, ObjType::Attker);
  EXPECT_EQ(fought[1].ready.time, fought[0].ready.time);
  EXPECT_FALSE(fought[1].continueSkill) << "lasting skills work once a turn";
  EXPECT_TRUE(fought.hit(1).damage);
  EXPECT_EQ(fought[2].ready.idx, ObjType::Defer);
  EXPECT_EQ(fought[2].continueSkill->at(0).typeId, kBleed) << "the turn in which it started is the first";
  // The skill lasts two turns, A's with the cast and B's, so it ends in this round.
  EXPECT_EQ(fought[2].clearSkill->at(0).actionType, SkillState::Stop);
}

TEST_F(Battles, AFullGaugeActsAtOnce) {
  // Rounds 0 and 1 are A's cast of 105 and his strike, and B comes next although the cast fills
  // A's gauge. Rounds 3 and 4 are cast and strike again; by now B has acted, so the filled gauge
  // gives A round 5 as well, with no time in between.
  const Fought fought = fight(fighter({}, {kPlain}, {105, 101}), fighter());
  EXPECT_EQ(fought[2].ready.idx, ObjType::Defer) << "nothing fills a gauge before the other's first action";
  EXPECT_TRUE(fought.hit(4).damage);
  EXPECT_EQ(fought[5].ready.idx, ObjType::Attker) << "what a cast gives to the gauge is there after the strike";
  EXPECT_EQ(fought[5].ready.time, fought[3].ready.time);
}

TEST_F(Battles, ADrainedGaugeActsLaterButNotBeforeItsFirstAction) {
  const Fought fought = fight(fighter({}, {kPlain}, {107}), fighter());
  for (const std::size_t round : {1, 3}) EXPECT_EQ(fought[round].ready.idx, ObjType::Defer);
  EXPECT_NEAR(fought[1].ready.time, fought[0].ready.time, 1);
  // The first strike leaves B's gauge alone, as he hasn't acted yet. The second takes 4300 points
  // from it, and at 6 per unit of time these need 716.7 more. The tolerance covers the 1/6 by
  // which B comes after A anyway.
  EXPECT_NEAR(fought[3].ready.time, fought[2].ready.time + 4300.0 / 6, 1);
}

TEST_F(Battles, SkillsEndedByOthersDoNotRun) {
  // Move 1060 starts kCleansing and kWound together. In B's turn kCleansing ends kWound before it
  // can act, so the one record left is its end and not a loss of 100 HP.
  const Fought fought = fight(fighter({}, {kPlain}, {106, 101}), fighter());
  EXPECT_EQ(fought.hit(0).doSkill->size(), 2u);
  const SkillRecords& acted = fought[2].continueSkill.value();
  ASSERT_EQ(acted.size(), 1u);
  EXPECT_EQ(acted.front().typeId, kWound);
  EXPECT_EQ(acted.front().actionType, SkillState::Stop);
}

TEST_F(Battles, ARunningSkillThatStartsAgainDoesNotActTwiceInATurn) {
  std::vector<SkillRow> rows = skills();
  rows[kBleed - 1].scriptParam[2] = {"-100*lv"};
  rows[kBleed - 1].duration = rows[kBleed - 1].durationEnd = {"3"};
  const TestRows<SkillRow> bleedings(settings::Skill, rows);
  settings::KongfuRow cast = kongfu(103, KongfuAttrType::Power, {1030}, 10);
  // The second slot is cast at level 2, which the table lacks otherwise; a copy will do, as only
  // the skill depends on the level.
  cast.lvList.push_back(cast.lvList[0]);
  const TestRows<settings::KongfuRow> casts(settings::Kongfu, {cast});

  // Attack 0 leaves bleeding as the only loss, and 30 MP pay for three casts of 10.
  PlayerFightInfo caster = fighter({{Attk, 0}, {Mp, 30}}, {kPlain}, {103, 103});  // two casts, and later a third
  caster.kongfuUse[2].lv = 2;
  const Fought fought = fight(caster, fighter({{Attk, 0}}));
  std::vector<double> hp;  // before each turn
  for (std::size_t round = 0; round < fought.size() && hp.size() < 7; ++round)
    if (const auto& sides = fought[round].ready.objs) hp.push_back((*sides)[1].hp.value());
  // In the first turn the cast at level 1 takes 100, and the one at level 2 renews the skill
  // without acting. The next two turns take 200 each. In the third turn level 1 is cast once more,
  // again without acting, and counts three turns from there, so the fourth and fifth take 100 each
  // and the sixth nothing.
  EXPECT_EQ(hp, (std::vector<double>{1000, 900, 700, 500, 400, 300, 300}));
  const platform::SkillEffectRecord& again = fought.hit(1).doSkill->at(0);
  EXPECT_EQ(again.actionType, SkillState::Start);
  EXPECT_EQ(again.lv, 2);
  EXPECT_TRUE(again.changeAttr.empty());

  // Given by a buff, the same skill starts before the strike, once in a turn, and there even a
  // renewed start has to act.
  const Fought ofBuff = fight(fighter({}, {kPlain, kBleed}), fighter());
  for (const std::size_t round : {0, 1, 2}) EXPECT_FALSE(ofBuff[round].beforeSkill->at(0).changeAttr.empty()) << round;
}

TEST_F(Battles, SealsHaveAMinimumInterval) {
  const Fought fought = fight(fighter({{Attk, 1}}, {kPlain, kDisarm}), fighter({{Attk, 1}}, {kPlain}, {101}));
  std::vector<std::size_t> sealed;
  // Start marks the rounds in which the seal took hold; other attempts have a different state.
  for (std::size_t round = 0; round < fought.size(); ++round)
    if (fought[round].beforeSkill->front().actionType == SkillState::Start) sealed.push_back(round);
  ASSERT_GT(sealed.size(), 3);
  // The sides take turns, so 22 rounds are eleven turns of A. A battle of 99 rounds then has room
  // for five seals at most.
  for (std::size_t at = 1; at < sealed.size(); ++at) EXPECT_EQ(sealed[at] - sealed[at - 1], 22);
}

TEST_F(Battles, ASealedKongfuIsReplacedByAPlainAttack) {
  // B's skill runs within A's attack, before the kung fu is used. So A pays no MP, and the strike
  // goes on without kung fu and move.
  const Fought fought = fight(fighter({}, {kPlain}, {101}), fighter({}, {kPlain, kNoBlade}));
  EXPECT_FALSE(fought[0].action->mp || fought[0].action->kongfuId || fought[0].action->actionId);
  EXPECT_EQ(fought.hit(0).onceSkill->at(0).typeId, kNoBlade);
  EXPECT_TRUE(fought.hit(0).damage);
}

TEST_F(Battles, SkillsAreTriggeredByTheirChance) {
  std::vector<SkillRow> rows = skills();
  // Otherwise the sides are those of the test before, where the skill does act.
  rows[kNoBlade - 1].rate = 0;
  const TestRows<SkillRow> never(settings::Skill, rows);
  EXPECT_EQ(fight(fighter({}, {kPlain}, {101}), fighter({}, {kPlain, kNoBlade}))[0].action->kongfuId, 101);
}

TEST_F(Battles, TheFatalStepIsInTheReport) {
  const auto lastHit = [](const Fought& fought) -> const AttackEntry& {
    return fought[fought.size() - 1].action->attk.back();
  };

  // The burden falls on A before he strikes, so his own action kills him: the entry has the skill
  // and beforeDie, but no damage.
  const Fought burdened = fight(fighter({}, {kPlain}, {101}), fighter({}, {kPlain, kBurden}));
  EXPECT_FALSE(burdened.outcome.isWin);
  EXPECT_EQ(lastHit(burdened).beforeDie, true);
  EXPECT_EQ(lastHit(burdened).onceSkill->back().typeId, kBurden);
  EXPECT_FALSE(lastHit(burdened).damage);

  // kKill works after the strike, so it stands in an entry without damage at the end of the same
  // action.
  const Fought felled = fight(fighter({}, {kPlain}, {104}), fighter());
  EXPECT_TRUE(felled.outcome.isWin);
  EXPECT_EQ(lastHit(felled).onceSkill->back().typeId, kKill);
  EXPECT_FALSE(lastHit(felled).damage);

  const Fought pierced = fight(fighter(), fighter({}, {kPlain, kThorns}));
  EXPECT_FALSE(pierced.outcome.isWin) << "if both fall at once, the attacker loses";
  EXPECT_EQ(lastHit(pierced).onceSkill->back().typeId, kThorns);

  // kStruck doesn't kill by itself. It sets off kKill, and the battle has to end within the same
  // round, with the skill that was set off as the last record.
  const Fought chained = fight(fighter({}, {kPlain, kStruck}), fighter());
  EXPECT_TRUE(chained.outcome.isWin);
  EXPECT_EQ(chained.size(), 1);
  EXPECT_EQ(lastHit(chained).onceSkill->back().typeId, kKill);
}

TEST_F(Battles, FallenFightersCanBeRevived) {
  const PlayerFightInfo phoenix = fighter({}, {kPlain, kRevival});
  // The ids tell the players apart in the events: the first one reported has to be B, who was
  // revived.
  const Fought fought = fight(fighter({{Attk, 3000}}), phoenix, {.id = 1}, {.id = 2});
  const SkillRecords& once = *fought.hit(0).onceSkill;
  EXPECT_EQ(once.back().typeId, kRevival);
  EXPECT_EQ(once.back().changeAttr.begin()->amount, 400);
  ASSERT_FALSE(events.players.empty());
  EXPECT_EQ(events.players[0], 2);

  // Here A falls by the cost of his own attack and rises at once. kToll comes after kBurden among
  // B's buffs and would be the next to take something from him, but is passed over.
  const Fought burdened = fight(fighter({}, {kPlain, kRevival}, {101}), fighter({}, {kPlain, kBurden, kToll}));
  const SkillRecords& paid = *burdened.hit(0).onceSkill;
  EXPECT_EQ(paid.at(0).typeId, kBurden);
  EXPECT_EQ(paid.at(1).typeId, kRevival);
  EXPECT_NE(paid.at(2).typeId, kToll) << "whoever rises again has paid";
}

TEST_F(Battles, EndAfterTheLastRound) {
  const auto weak = [](double hp) { return fighter({{Attk, 1}, {Hp, hp}}); };
  // Both lose about the same few HP, which is a smaller share of A's 90,000 than of B's 80,000.
  const Fought wounded = fight(weak(90000), weak(80000));
  EXPECT_EQ(wounded.size(), 99);
  EXPECT_TRUE(wounded.outcome.isWin) << "by the greater share that is left";

  // Nobody loses any HP, so the shares are equal and the fight values decide. If these are equal
  // too, the attacker loses.
  const PlayerFightInfo harmless = fighter({{Attk, 0}, {Hp, 100}});
  EXPECT_TRUE(fight(harmless, harmless, {.fight = 2}, {.fight = 1}).outcome.isWin);
  EXPECT_FALSE(fight(harmless, harmless, {.fight = 1}, {.fight = 1}).outcome.isWin);

  // B is raised with 0 HP, so his falls don't end the battle. The limit of rounds does, and then A
  // has the greater share.
  const Fought endless = fight(fighter({{Attk, 3000}, {Hp, 90000}}), fighter({{Hp, 500}}, {kPlain, kUndead}));
  EXPECT_EQ(endless.size(), 99) << "whoever rises without any HP would rise for ever";
  ASSERT_TRUE(endless[0].clearSkill);
  EXPECT_EQ(endless[0].clearSkill->back().typeId, kUndead) << "it is told with the round in which he fell";
  EXPECT_TRUE(endless.outcome.isWin);

  // By shares A would win this one. Against an NPC that still stands at the end, he loses all the
  // same.
  const PlayerFightInfo patient = weak(90000);
  ObjInfo a{.type = FightObjType::Plr}, b{.type = FightObjType::Npc};
  TestRows<settings::NpcRow> npc{settings::Npc, {{.id = 1, .attrs = {{Hp, 50000}, {Attk, 1}}}}};
  EXPECT_FALSE(CFight(a, &patient, b, 1).start().isWin) << "nobody waits an opponent out";
}

TEST_F(Battles, ASealTriggersItsCounterSkill) {
  // In round 0 B hasn't acted yet, so the seal fails. After B's round 1 it takes hold in round 2
  // and sets off kResist, and B's speed of 0 gives A round 3 too. There a new seal fails, so that
  // B gets round 4.
  const Fought fought = fight(fighter({{Attk, 1}}, {kPlain, kSeal}), fighter({{Attk, 1}}));
  EXPECT_EQ(fought[0].beforeSkill->at(0).actionType, SkillState::Immuno) << "nobody is sealed before his first action";
  EXPECT_EQ(fought[2].beforeSkill->at(0).actionType, SkillState::Start);
  EXPECT_EQ(fought.hit(2).doSkill->at(0).typeId, kResist);
  EXPECT_EQ(fought[3].ready.idx, ObjType::Attker) << "the other is sealed";
  EXPECT_EQ((*fought[3].ready.objs)[1].speed, 0);
  EXPECT_EQ(fought[3].beforeSkill->at(0).actionType, SkillState::Immuno);
  EXPECT_EQ(fought[4].ready.idx, ObjType::Defer);
}

TEST_F(Battles, ASealThatStartsStopsTheGauge) {
  int started = 0;
  // Each pass puts one more strike with 101 ahead of the sealing 108, from none to four, so the
  // seals start at different states of the gauges.
  for (std::vector<int> used = {108}; used.size() < 6; used.insert(used.begin(), 101)) {  // at different times
    const Fought fought = fight(fighter({{Attk, 1}, {Fly, 90000}, {Mp, 9000}}, {kPlain}, used), fighter({{Attk, 1}}));
    for (std::size_t round = 0; round + 1 < fought.size(); ++round) {
      const auto& lasting = fought.hit(round).doSkill;
      // A strike without a lasting skill, or a seal that failed, says nothing about the gauge.
      if (!lasting || lasting->at(0).actionType != SkillState::Start) continue;
      ++started;
      EXPECT_EQ(fought[round + 1].ready.objs.value()[1].speed, 0) << used.size() << " kung fu, round " << round;
    }
  }
  EXPECT_GT(started, 5);
}

TEST_F(Battles, ARoundPassesWhileBothAreSealed) {
  // B's strike with 108 seals A. A's counterattack uses the same kung fu and so seals B in the
  // same round. With both speeds at 0 no gauge would ever fill, so a round without action has to
  // pass for both seals to end.
  const Fought fought = fight(fighter({{Attk, 1}}, {kPlain, kCounter}), fighter({{Attk, 1}}, {kPlain}, {108}));
  const RoundReport& sealed = fought[2];  // after a seal and a counterattack with it
  EXPECT_EQ(sealed.ready.time, fought[1].ready.time);
  EXPECT_EQ(sealed.ready.idx, ObjType::Defer) << "who acted last";
  EXPECT_FALSE(sealed.action);
  EXPECT_TRUE(sealed.continueSkill->empty());
  EXPECT_EQ(sealed.clearSkill->size(), 2);
  EXPECT_TRUE(fought[3].action);
}

TEST_F(Battles, NobodyIsDelayedForLong) {
  for (const int trick : {kStop, kRush}) {
    const Fought fought = fight(fighter({{Attk, 1}, {Fly, 90000}}, {kPlain, trick}), fighter({{Attk, 1}}));
    int waited = 0, longest = 0;
    // waited counts the rounds in a row that aren't B's and goes back to 0 with each one that is;
    // longest keeps the highest count.
    for (const RoundReport& round : fought.outcome.rounds)
      longest = std::max(longest, waited = round.ready.idx == ObjType::Defer ? 0 : waited + 1);
    EXPECT_LE(longest, 7) << trick;
  }
}

TEST_F(Battles, TheSameSeedGivesTheSameBattle) {
  const auto report = [&] {
    // Set anew for each of the two battles, or the second would go on where the first left the
    // generator. Both sides go without kPlain, so combos and critical hits are left to chance, and
    // the JSON text compares the rounds as a whole.
    layer->random() = Random(7);
    return json::write(fight(fighter({}, {}, {101, 103}), fighter({}, {kCombo}, {103})).outcome.rounds.toValue());
  };
  EXPECT_EQ(report(), report());
}

}  // namespace
}  // namespace kx::fight
