/*
 * Runs single skill scripts between two wounded fighters and compares what changed with what the
 * records tell. A test adds rows to a skill table, the table is built when the first skill is
 * looked up, and the skill is then either started on a fighter or passed straight to its script.
 * Scripts that wait for an event are fetched from their carrier and called by hand. Wounding
 * resets attributes but leaves running skills in place. Two tests at the end check the need for
 * loaded scripts and the parameters of the real skill table.
 */
#include "fight/fight_object.hpp"
#include "script/base/sc_skill.hpp"
#include "script/script_mgr.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::sc_skill {
namespace {

using namespace egame;
using enum PlayerFightAttr;
using settings::SkillRow, settings::TestRows;

using Changes = std::map<PlayerFightAttr, double>;

/// Runs single skills on a carrier. Both fighters have a maximum of 3333 HP and 1000 MP.
class SkillScripts : public testing::Test {
 protected:
  SkillScripts() {
    script_mgr::init(true);
    wound();
  }

  // Leaves room both ways: 1000 of 3333 HP and 500 of 1000 MP can rise or fall. Attk and Def are
  // not reset.
  void wound() {
    for (fight::CFightObject* fighter : {&self, &other})
      for (const auto& [attr, value] : kWounded) fighter->setAttr(attr, value);
  }
  // Sees just the attributes in kWounded and leaves out unchanged ones, so an empty map means that
  // none of these moved since wound().
  static Changes changesOf(const Fighter& fighter) {
    Changes made;
    for (const auto& [attr, value] : kWounded)
      if (fighter.getAttr(attr) != value) made[attr] = fighter.getAttr(attr) - value;
    return made;
  }

  /// Adds a row. All rows of a test must be added before the first skill starts.
  int row(int scriptId, std::initializer_list<const char*> params, SkillType type = SkillType::BeforeAttk) {
    SkillRow& added = mRows.emplace_back();
    // Ids count from 1 in the order of the calls, so a case's position gives the id of its skill,
    // and a parameter can name a skill by the place of its row.
    added.id = static_cast<int>(mRows.size());
    added.type = type;
    added.target = TargetType::Self;
    added.add = SkillEffactType::Add;
    added.scriptId = scriptId;
    for (std::size_t at = 0; const char* text : params) added.scriptParam[at++].text = text;
    if (type >= SkillType::ContinuePerRound) added.duration = added.durationEnd = {"2"};
    return added.id;
  }
  // Use the reference at once: the next row() may move the rows in memory.
  SkillRow& last() { return mRows.back(); }

  const LeveledSkill& skill(int id) {
    if (!mTable) mTable.emplace(settings::Skill, mRows);
    return leveled(id, kLv);
  }
  SkillRecords start(int id, Fighter& owner, Fighter::Start how = {}) {
    SkillRecords records;
    owner.startSkill(skill(id), &owner == &self ? other : self, how, records);
    return records;
  }
  SkillRecords start(int id) { return start(id, self); }

  /// A running skill, as passed to its script.
  fight::CSkill running(int id, double exRatio = 0, double exValue = 0) {
    // Built without startSkill, so that a script can be run with chosen acupoint effects. The id
    // 77 is unlike the row's id, so a record shows which of the two it carries.
    fight::CSkill made;
    made.of = &skill(id);
    made.id = 77;
    made.exRatio = exRatio;
    made.exValue = exValue;
    made.holder = &self;
    made.opponent = &other;
    return made;
  }

  static Changes changes(const platform::AttrChanges& told) {
    Changes made;
    for (const auto& [attr, amount] : told)
      if (amount != 0) made[attr] = amount;
    return made;
  }

  test::TestLayer layer;
  // Has to come before the fighters, whose construction calls record() and uses it.
  const std::map<KongfuAttrType, int> noPractice;
  fight::CFightObject self{record(), ObjType::Attker};
  fight::CFightObject other{record(), ObjType::Defer};

  static constexpr int kLv = 7;

 private:
  static constexpr std::pair<PlayerFightAttr, double> kWounded[] = {{Hp, 1000}, {Mp, 500}, {AttkValue, 4000}};

  platform::FighterRecord record() {
    platform::FighterRecord made{.practice = noPractice};
    made.attrs[Hp] = 3333;
    made.attrs[Mp] = 1000;
    made.attrs[Attk] = 200;
    made.attrs[Def] = 100;
    return made;
  }

  std::vector<SkillRow> mRows;
  std::optional<TestRows<SkillRow>> mTable;
};

TEST_F(SkillScripts, ChangeHpMpAndGaugeAtOnce) {
  // In script 9 the first pair is per mille of the maximum: 3333 * 30 / 1000 gives 99.99 and
  // counts as 99. Its second pair is a plain amount, as in 2300. Script 19 takes from what is
  // left: 100 of 1000 HP, then 90 of 900, together 190.
  const struct {
    int scriptId;
    // For script 1 the second of three values chooses the unit: 1 is per mille of the current
    // attribute, so -300 takes 300 of 1000 HP, and 2 is a plain amount. Script 10 moves at most
    // what the other fighter has, so 600 per mille of 3333 HP stops at 1000.
    std::initializer_list<const char*> params;
    // With -500 about half of the 499 remains. The 10 then works as healing in script 9, giving
    // -240, but as more damage in script 13, giving -259.
    double exRatio, exValue;     // acupoint effects
    std::optional<Changes> own;  // nothing if there is no record
    Changes others;
  } cases[] = {
      {9, {"1", "30"}, 0, 0, Changes{{Hp, 99}}, {}},
      {9, {"1", "-150"}, 0, 0, Changes{{Hp, -499}}, {}},
      {9, {"1", "-150"}, -500, 10, Changes{{Hp, -240}}, {}},
      {9, {"1", "-150"}, -1500, 0, Changes{}, {}},  // resistance can't turn damage into healing
      {9, {"1", "150"}, 0, 0, Changes{{Hp, 499}}, {}},
      {9, {"2", "100", "1", "2300"}, 0, 0, Changes{{Mp, 100}, {Hp, 2300}}, {}},
      {9, {"1", "-100", "1", "-500"}, -1200, 0, Changes{}, {}},
      {9, {"2", "900"}, 0, 0, Changes{{Mp, 500}}, {}},  // up to the maximum
      {9, {"3", "100"}, 0, 0, {}, {}},
      {13, {"150"}, 0, 0, Changes{{Hp, -499}}, {}},
      {13, {"150"}, -500, 10, Changes{{Hp, -259}}, {}},
      {13, {"150"}, -1500, 0, Changes{}, {}},
      {19, {"1", "-100", "1", "-100"}, 0, 0, Changes{{Hp, -190}}, {}},
      {19, {"2", "1"}, 0, 0, Changes{}, {}},
      {10, {"2", "1", "30"}, 0, 0, Changes{{Mp, 30}}, {{Mp, -30}}},
      {10, {"2", "1", "800"}, 0, 0, Changes{{Mp, 500}}, {{Mp, -500}}},
      {10, {"1", "1", "600"}, 0, 0, Changes{{Hp, 1000}}, {{Hp, -1000}}},  // limited by what the other has
      {10, {"18", "1", "250"}, 0, 0, Changes{{AttkValue, 1000}}, {{AttkValue, -1000}}},
      {10, {"1", "2", "0"}, 0, 0, Changes{}, {}},
      {10, {"1", "2", "-5"}, 0, 0, {}, {}},
      {1, {"18", "2", "12000"}, 0, 0, Changes{{AttkValue, 12000}}, {}},
      {1, {"1", "1", "-300"}, 0, 0, Changes{{Hp, -300}}, {}},
      {1, {"1", "2", "-10", "1", "2", "-20"}, 0, 0, Changes{{Hp, -30}}, {}},
      {1, {"1", "2", "-10", "2", "", "-20"}, 0, 0, Changes{{Hp, -10}}, {}},
      {1, {"1", "2", ""}, 0, 0, {}, {}},
  };
  for (const auto& [scriptId, params, exRatio, exValue, own, others] : cases) row(scriptId, params);
  for (int id = 1; const auto& [scriptId, params, exRatio, exValue, own, others] : cases) {
    SCOPED_TRACE("case " + std::to_string(id));
    wound();
    fight::CSkill acting = running(id++, exRatio, exValue);
    SkillRecords records;
    acting.of->script->execute(acting, self, other, records);

    ASSERT_EQ(records.size(), own ? 1 : 0);
    EXPECT_EQ(changesOf(self), own.value_or(Changes()));
    EXPECT_EQ(changesOf(other), others);
    if (!own) continue;
    EXPECT_EQ(changes(records[0].changeAttr), *own);
    EXPECT_EQ(changes(records[0].changeAttrElse), others);
    EXPECT_EQ(records[0].id, 77);
  }
}

TEST_F(SkillScripts, ModifyTheirCarrierWhileTheyRun) {
  const int attributes = row(1, {"3", "1", "200", "4", "2", "30"}, SkillType::ContinueOnce);
  const int chances = row(4, {"1", "250", "2", "-100"}, SkillType::ContinueOnce);
  const int power = row(5, {"1", "150"}, SkillType::ContinueOnce);
  const int speed = row(11, {"1", "-300"}, SkillType::ContinueOnce);
  const int seal = row(17, {"8"}, SkillType::ContinueOnce);

  const SkillRecords records = start(attributes);
  ASSERT_EQ(records.size(), 1);
  EXPECT_EQ(changes(records[0].changeAttr), (Changes{{Attk, 40}, {Def, 30}}));
  EXPECT_EQ(records[0].rounds, 2);
  for (const int id : {chances, power, speed, seal}) EXPECT_EQ(start(id).size(), 1);

  // Collects, in this order, Attk, Def, buff and debuff of Carom and of Crit, the Weili ratio,
  // speed and the seal. Where nothing applies, the Weili ratio counts as 1 and the speed as 0.
  const auto state = [&] {
    SkillRecords told;
    std::vector<double> figures = {self.getAttr(Attk), self.getAttr(Def)};
    for (const SkillRateType rate : {SkillRateType::Carom, SkillRateType::Crit}) {
      const Fighter::Rate found = self.getStateRate(rate, {}, told);
      figures.insert(figures.end(), {found.buff, found.debuff});
    }
    figures.push_back(self.getWeiliInfo(told).ratio.value_or(1));
    figures.push_back(self.getSpeedInfo(told).ratio.value_or(0));
    figures.push_back(self.getForbidInfo(BufferKongfuType::Body) != nullptr);
    EXPECT_FALSE(self.getForbidInfo(BufferKongfuType::Power));
    return figures;
  };
  // 150 per mille more makes the ratio 1.15. The 250 appears as a buff of Carom and the -100 as a
  // debuff of Crit, so the sign picks the side.
  EXPECT_EQ(state(), (std::vector<double>{240, 130, 250, 0, 0, -100, 1.15, -300, 1}));

  SkillRecords ended;
  // Two rounds take three calls, since the first call belongs to the round in which the skills
  // started. The check at the top proves that none ends early.
  for (int round = 0; round <= 2; ++round) {  // they start in the first
    EXPECT_TRUE(ended.empty());
    self.clearContinueSkill(ended);
  }
  EXPECT_EQ(ended.size(), 5);
  EXPECT_EQ(ended[0].actionType, SkillState::Stop);
  EXPECT_EQ(state(), (std::vector<double>{200, 100, 0, 0, 0, 0, 1, 0, 0}));
}

TEST_F(SkillScripts, ActWhenTheirCarrierDealsOrTakesDamage) {
  using enum DamageType;
  using enum DamageAttkType;
  // Script 6 has two triples of attribute, per mille and fighter, where 1 stands for the opponent
  // of whoever started the skill and 2 for the starter. From 500 damage, 200 per mille gives the
  // carrier 100 HP, and -200 takes 100 from the other, with a record for each of the two.
  const struct {
    int scriptId;
    std::initializer_list<const char*> params;
    DamageType when;
    DamageAttkType role;
    // Script 3 rounds away from zero: 100 * 0.07 becomes 8, and with -70 it becomes -8.
    double damage;
    Changes own, others;
    double change;
    std::size_t records;
  } cases[] = {
      {2, {"-250"}, Before, Def, 1000, {}, {}, -250, 1},
      {16, {"300"}, Before, Attk, 1000, {}, {}, 300, 1},
      {16, {""}, Before, Attk, 1000, {}, {}, 0, 0},
      {3, {"1", "70"}, After, Attk, 100, {{Hp, 8}}, {}, 0, 1},  // 100 * 0.07 is a little above 7
      {3, {"1", "-70"}, After, Attk, 100, {{Hp, -8}}, {}, 0, 1},
      {3, {"", "70"}, After, Attk, 100, {}, {}, 0, 0},
      {6, {"1", "200", "2", "1", "-200", "1"}, After, Def, 500, {{Hp, 100}}, {{Hp, -100}}, 0, 2},
      {6, {"2", "-200", "1"}, After, Def, 500, {}, {{Mp, -100}}, 0, 1},
      {6, {"", "", "", "18", "100", "2"}, After, Def, 500, {{AttkValue, 50}}, {}, 0, 1},
  };
  for (const auto& one : cases) row(one.scriptId, one.params);
  for (int id = 1; const auto& one : cases) {
    SCOPED_TRACE("case " + std::to_string(id));
    wound();
    start(id++);
    const platform::Skills waiting = self.getDamageInfo(one.when, one.role);
    // Just the skill of this case may be waiting, which is why the loop ends by clearing it.
    ASSERT_EQ(waiting.size(), 1);
    SkillRecords records;
    ChainedRecords chained;
    if (one.when == Before)
      EXPECT_EQ(waiting[0]->of->script->beforeDamage(*waiting[0], self, other, one.damage, records), one.change);
    else
      waiting[0]->of->script->afterDamage(*waiting[0], self, other, one.damage, records, chained);
    EXPECT_EQ(records.size(), one.records);
    EXPECT_EQ(changesOf(self), one.own);
    EXPECT_EQ(changesOf(other), one.others);
    self.clearOnceSkill(true);
  }
}

TEST_F(SkillScripts, DrainTheOpponentThatCarriesThem) {
  // The target Enemy puts the skill on the other fighter, but the 1 and 2 in the parameters still
  // count from the one who started it: 1000 per mille of the 100 damage is taken from the carrier
  // and, in the first row, given to the starter.
  const int seizure = row(6, {"18", "-1000", "1", "18", "1000", "2"});
  last().target = TargetType::Enemy;
  const int scattering = row(6, {"2", "-1000"});
  last().target = TargetType::Enemy;
  const struct {
    int id;
    Changes own, others;
  } cases[] = {{seizure, {{AttkValue, 100}}, {{AttkValue, -100}}}, {scattering, {}, {{Mp, -100}}}};
  for (const auto& [id, own, others] : cases) {
    wound();
    start(id);
    Skill& waiting = *other.getDamageInfo(DamageType::After, DamageAttkType::Def).at(0);
    SkillRecords records;
    ChainedRecords chained;
    waiting.of->script->afterDamage(waiting, other, self, 100, records, chained);
    EXPECT_EQ(changesOf(self), own);
    EXPECT_EQ(changesOf(other), others);
    other.clearOnceSkill(true);
  }
}

TEST_F(SkillScripts, StartFurtherSkillsByChance) {
  // This and the next have to be the first two rows, because the rows below name them as skills 1
  // and 2.
  const int heal = row(9, {"1", "100"});
  const int poison = row(13, {"20"}, SkillType::ContinuePerRound);
  last().target = TargetType::Enemy;
  // A chance of 1000 per mille, then two pairs of skill and duration type: heal with 2, and poison
  // with 1, which means the 5 rounds of this row instead of the 2 in poison's own.
  const int struck = row(15, {"1000", "1", "2", "2", "1"}, SkillType::ContinueOnce);
  last().duration = last().durationEnd = {"5"};
  const int striking = row(20, {"1000", "2", "2"});
  const int alone = row(20, {"1000"});
  const int never = row(20, {"0", "1", "2"});

  const auto act = [&](int id, DamageAttkType role) {
    start(id);
    Skill& waiting = *self.getDamageInfo(DamageType::After, role)[0];
    SkillRecords records;
    ChainedRecords chained;
    waiting.of->script->afterDamage(waiting, self, other, 100, records, chained);
    // Without this the next call with the same role could find the old skill at index 0.
    self.stopSkill(waiting);
    return std::tuple(records.size(), chained);
  };
  const auto [own, chained] = act(struck, DamageAttkType::Def);
  EXPECT_EQ(own, 1);
  ASSERT_EQ(chained.once.size(), 1);
  EXPECT_EQ(chained.once[0].typeId, heal);
  ASSERT_EQ(chained.lasting.size(), 1);
  EXPECT_EQ(chained.lasting[0].typeId, poison);
  EXPECT_EQ(chained.lasting[0].idx, ObjType::Defer);
  EXPECT_EQ(chained.lasting[0].lv, kLv);
  EXPECT_EQ(chained.lasting[0].rounds, 5) << "it lasts as long as the skill that started it";

  EXPECT_EQ(std::get<1>(act(striking, DamageAttkType::Attk)).lasting.at(0).rounds, 2) << "or as its own row says";
  EXPECT_EQ(std::get<0>(act(alone, DamageAttkType::Attk)), 1);
  EXPECT_EQ(std::get<0>(act(never, DamageAttkType::Attk)), 0);
}

TEST_F(SkillScripts, ReactToEvents) {
  const int revival = row(7, {"1000", "400", "300"});
  const int counter = row(8, {"1000"});
  const int noCounter = row(8, {"0"});
  const int innerWound = row(18, {"1", "-1875"});
  const int drained = row(18, {"2"});

  start(revival);
  self.setAttr(Hp, -30);
  Skill& risen = *self.getDieInfo();
  const auto record = risen.of->script->afterDie(risen, self, other);
  ASSERT_TRUE(record);
  // 400 per mille of 3333 HP is 1333, and 300 per mille of 1000 MP is 300. The HP are added to the
  // -30 and not set, which leaves 1303.
  EXPECT_EQ(changes(record->changeAttr), (Changes{{Hp, 1333}, {Mp, 300}}));
  EXPECT_EQ(self.getAttr(Hp), 1303);

  for (const auto& [id, strikesBack] : {std::pair(counter, true), {noCounter, false}}) {
    start(id);
    Skill& waiting = *self.getAttkBackInfo();
    EXPECT_EQ(waiting.of->script->attkBack(waiting), strikesBack);
  }

  // Using 100 MP at -1875 per mille costs 187.5 HP, counted as 187; with half of it resisted, 94
  // are lost. A resistance above 1000 ends at zero and does not heal. The row without a value
  // still makes a record.
  const struct {
    int id;
    double exRatio;
    Changes own;
  } payments[] = {
      {innerWound, 0, {{Hp, -187}}}, {innerWound, -500, {{Hp, -94}}}, {innerWound, -2000, {}}, {drained, 0, {}}};
  for (const auto& [id, exRatio, own] : payments) {
    wound();
    fight::CSkill acting = running(id, exRatio);
    SkillRecords records;
    acting.of->script->afterUseMp(acting, self, other, 100, records);
    EXPECT_EQ(records.size(), 1);
    EXPECT_EQ(changesOf(self), own) << exRatio;
  }
}

TEST_F(SkillScripts, EndOthers) {
  const auto harm = [&](int scriptId, std::initializer_list<const char*> params, SkillEffectState state) {
    const int id = row(scriptId, params, SkillType::ContinuePerRound);
    last().add = SkillEffactType::Sub;
    last().state = state;
    return id;
  };
  const int weakPoison = harm(13, {"20"}, SkillEffectState::Poison);
  const int strongPoison = harm(13, {"90"}, SkillEffectState::Poison);
  const int wounds = harm(1, {"1", "2", "-5"}, SkillEffectState::Bleed);
  const int guard = row(2, {"-100"}, SkillType::ContinueOnce);
  last().state = SkillEffectState::QiBoost;
  const int cure = row(14, {"90"});
  const int dispel = row(12, {});
  const int staunch = row(21, {"3"});

  // The cure of 90 stops poison of 20 but not of 90, so equal strength is not enough. The dispel
  // takes all three harmful skills and leaves the guard.
  const struct {
    int by;
    std::vector<int> stopped;
  } cases[] = {{cure, {weakPoison}}, {staunch, {wounds}}, {dispel, {weakPoison, strongPoison, wounds}}};
  for (const auto& [by, stopped] : cases) {
    // What survived the last pass is started again and must not double, or the count of 4 minus
    // the stopped ones would be too high.
    for (const int id : {weakPoison, strongPoison, wounds, guard}) start(id);
    std::vector<int> told;
    for (const SkillEffectRecord& record : start(by)) {
      EXPECT_EQ(record.actionType, SkillState::Stop);
      told.push_back(record.typeId);
    }
    EXPECT_EQ(told, stopped);
    EXPECT_EQ(self.getAllSkill().size(), 4 - stopped.size());
  }
}

TEST_F(SkillScripts, GiveImmunityToStatusEffects) {
  const auto seal = [&](const char* level) {
    const int id = row(11, {"2", "-999999", level}, SkillType::ContinueOnce);
    last().state = SkillEffectState::Stop;
    return id;
  };
  const int seal2 = seal("2"), seal5 = seal("5");
  const int immune3 = row(22, {"13", "", "", "3"}, SkillType::ContinueOnce);
  const int immune5 = row(22, {"13", "", "", "5"}, SkillType::ContinueOnce);
  const int alsoImmune5 = row(22, {"13", "", "", "5"}, SkillType::ContinueOnce);
  const int immuneToAll = row(22, {"12", "13"}, SkillType::ContinueOnce);
  const auto states = [&](int id) {
    std::vector<std::pair<int, SkillState>> told;
    for (const SkillEffectRecord& record : start(id)) told.emplace_back(record.typeId, *record.actionType);
    return told;
  };
  using States = std::vector<std::pair<int, SkillState>>;

  // The steps build on each other, so their order matters. Level 3 stops a seal of 2 but not of 5.
  // A new immunity ends a running one of lower or equal level and leaves a higher one.
  EXPECT_EQ(states(immune3), (States{{immune3, SkillState::Start}}));
  EXPECT_EQ(states(seal2), (States{{seal2, SkillState::Immuno}}));
  EXPECT_EQ(states(seal5), (States{{seal5, SkillState::Start}})) << "it is stronger";
  EXPECT_EQ(states(immune5), (States{{immune3, SkillState::Stop}, {immune5, SkillState::Start}}));
  EXPECT_EQ(states(alsoImmune5), (States{{immune5, SkillState::Stop}, {alsoImmune5, SkillState::Start}}));
  EXPECT_EQ(states(immune3), (States{{immune3, SkillState::Start}})) << "the stronger one stays";
  EXPECT_EQ(states(immuneToAll), (States{{immuneToAll, SkillState::Start}}));
  EXPECT_EQ(self.getAllSkill().size(), 4);
}

TEST_F(SkillScripts, ComputeTheirParametersOncePerLevel) {
  const int id = row(9, {"1", "math.floor(lv/10+1)*30", "0", ""});
  last().desc = Text("每回合恢复%d%%气血,%s点;");
  skill(id);
  CScSkill& script = *script_mgr::getSkillScServer(9);

  // At level 9, floor(0.9 + 1) * 30 is 30; at level 10, floor(1 + 1) * 30 is 60. The division
  // keeps its fraction until floor.
  EXPECT_EQ(script.getParam(id, "Value", 9), 30);
  EXPECT_EQ(script.getParam(id, "Value", 10), 60);
  EXPECT_EQ(script.getParam(id, "AttrTypeB", 1), 0) << "0 is a value";
  EXPECT_EQ(script.getParam(id, "ValueB", 1), std::nullopt);
  EXPECT_EQ(script.getSkillDesc(id, 10), "每回合恢复1%气血,60点;");

  EXPECT_EQ(script.getParam(id, "Value", {}), std::nullopt);
  EXPECT_TRUE(layer.logged("技能1的武学等级参数：0有误!"));
  EXPECT_EQ(script.getParam(id, "Values", 1), std::nullopt);
  EXPECT_TRUE(layer.logged("无效的(脚本ID:1)参数：Values，程序检查!"));
  // A wrong parameter name or level is logged and gives nothing, but an unknown skill throws.
  EXPECT_THROW(script.getParam(99, "Value", 1), Error);

  script_mgr::init(false);
  EXPECT_EQ(script_mgr::getSkillScClient()->getParam(id, "2", 10), 60) << "the client reads them by position";
}

TEST_F(SkillScripts, LogInvalidParameters) {
  const struct {
    int scriptId;
    std::initializer_list<const char*> params;
    const char* line;
  } cases[] = {
      {1, {"19", "2", "5"}, "技能1对应脚本1的参数AttrType(1)的值:19有误!"},
      {1, {"3", "7", "5"}, "技能2对应脚本1的参数ValueType(2)的值:7有误!"},
      {3, {"3", "5"}, "技能3对应脚本3的参数AttrType(1)的值:3有误!"},
      {4, {"1", "5", "8"}, "技能4对应的脚本4的参数AttrTypeB(3)值:8有误!"},
      {5, {"3", "5"}, "技能5对应的脚本5的参数ValueType(1)的值:3有误!"},
      {6, {"1", "5", "1", "4"}, "技能6对应的脚本6对应的参数ElseAttrType(4)的值4有误!"},
      {9, {"18", "5"}, "技能7对应脚本9的参数AttrType(1)的值:18有误!"},
      {10, {"1", "2", "-5"}, "技能8对应脚本10的参数Value(3)的值:-5必需要大于0!"},
      {11, {"0", "5"}, "技能9对应的脚本11的参数ValueType(1)的值:0有误!"},
      {13, {"0"}, "技能10对应脚本13的参数Value(1)的值:0必需大于0!"},
      {14, {"-1"}, "技能11对应脚本14的参数Value(1)的值:-1必需大于0!"},
      {15, {"1", "0", "3"}, "技能12对应的脚本15对应的参数ADurationType(3)的值3有误!"},
      {17, {"10"}, "技能13对应脚本17的参数KongfuType(1)的值:10有误!"},
      {18, {"3", "5"}, "技能14对应的脚本18对应的参数AttrType(1)的值3有误!"},
      {19, {"1", "5", "16"}, "技能15对应脚本19的参数AttrTypeB(3)的值:16有误!"},
      {20, {"1", "0", "1", "0", "2.5"}, "技能16对应的脚本20对应的参数BDurationType(5)的值2.5有误!"},
      {10, {"1", "2", "0"}, ""},
      {2, {"-9999999"}, ""},
  };
  for (const auto& [scriptId, params, line] : cases) row(scriptId, params);
  for (int id = 1; const auto& [scriptId, params, line] : cases) {
    // Two starts, one line: the parameters are not reported again at the second start. Clearing
    // the log before keeps out the lines of earlier cases.
    layer.lines.clear();
    start(id);
    start(id++);
    EXPECT_EQ(layer.count(line), *line == '\0' ? 0 : 1) << line;
  }
}

TEST(Skills, NeedAStartedLayer) {
  const test::TestLayer layer;
  EXPECT_THROW(leveled(settings::Skill.begin()->id, 1), Error);
}

TEST(Skills, HaveValidParameters) {
  test::TestLayer layer;
  script_mgr::init(true);
  // Lines from loading the scripts don't count, just those from checking the parameters.
  layer.lines.clear();
  // Parameters can be formulas in the level, so both ends of the range are tried.
  for (const SkillRow& skill : settings::Skill)
    for (const int lv : {1, settings::kHighestLv}) leveled(skill.id, lv);
  // The text after << is evaluated just when the check fails, so front() is not called on an empty
  // list.
  EXPECT_TRUE(layer.lines.empty()) << layer.lines.front().text;
}

}  // namespace
}  // namespace kx::sc_skill
