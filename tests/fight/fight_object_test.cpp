/*
 * Checks a single fighter outside of a whole battle: how buffs, acupoint effects and started
 * skills change his attributes and kung fu, how often combos come, and what a start reports. The
 * fixture puts small plaster and kung fu tables in place and makes a record with 1000 HP and 500
 * attack, which the tests extend and move into a CFightObject. Tests that start skills put in
 * their own skill rows first, then call script_mgr::init, and make the fighters last.
 */
#include "fight/fight_object.hpp"

#include "fight/kongfu_obj.hpp"
#include "script/base/sc_skill.hpp"
#include "script/script_mgr.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::fight {
namespace {

using namespace egame;
using enum BufferPlasterType;
using settings::TestRows;

struct FightObject : testing::Test {
  // Declared first, so that it is made before the rows below and destroyed after them.
  test::TestLayer layer;
  static constexpr int kSword = code(KongfuAttrType::Sword), kBleed = code(SkillEffectState::Bleed);
  TestRows<settings::PlasterRow> plasters{
      settings::Plaster,
      {{.id = 104, .bufferType = Attr},
       {.id = 30030, .bufferType = KongfuAttk, .attrOne = kSword},
       {.id = 10030, .bufferType = WeaponKongfu, .attrOne = kSword},
       {.id = 40010, .bufferType = StateDef, .attrOne = kBleed},
       {.id = 50010, .bufferType = StateAttk, .attrOne = kBleed},
       {.id = 60201, .bufferType = ExMenpai, .attrOne = 2, .attrTwo = code(PlasterMenpaiAttr::Hit)},
       {.id = 60203, .bufferType = ExMenpai, .attrOne = 2, .attrTwo = code(PlasterMenpaiAttr::Damage)}}};
  TestRows<settings::KongfuRow> kongfuRows{settings::Kongfu,
                                           {{.id = 1,
                                             .attrType = KongfuAttrType::Sword,
                                             .quality = Quality::White,
                                             .lvList = {{.damage = 1000, .mp = 50}},
                                             .breakInfo = {{}}}}};
  const std::map<KongfuAttrType, int> practice{{KongfuAttrType::Sword, 30}};

  // Tests move their record into the fighter, so each fighter needs a new one.
  platform::FighterRecord record() const {
    platform::FighterRecord made{.practice = practice};
    made.attrs[PlayerFightAttr::Hp] = 1000;
    made.attrs[PlayerFightAttr::Attk] = 500;
    return made;
  }
};

TEST_F(FightObject, AppliesBuffs) {
  const auto ofKongfu = [](int amount) {
    return std::map<BufferAddType, std::array<int, 1>>{
        {BufferAddType::Damage, {amount}}, {BufferAddType::Crit, {50}}, {BufferAddType::Mp, {-100}}};
  };
  const TestRows<settings::BufferRow> buffs(
      settings::Buffer,
      {{.id = 1, .changeAttr = {{PlayerAttr::Hp, {150, ValType::Ratio}}, {PlayerAttr::Attk, {20, ValType::Value}}}},
       {.id = 2, .changeAttr = {{PlayerAttr::Attk, {100, ValType::Ratio}}},
        .elseInfo = {{BufferKongfuType::Sword, ofKongfu(200)}, {BufferKongfuType::Body, ofKongfu(100)},
                     {BufferKongfuType::Knife, ofKongfu(900)}},
        .touchInfo = {77}}});
  platform::FighterRecord made = record();
  made.kongfuUse.push_back(std::make_unique<CKongfuObj>(platform::KongfuRecord{.typeId = 1}, nullptr));
  const std::vector worn = {1, 2, 2, 9};
  made.buffList = worn;
  CFightObject fighter(std::move(made), ObjType::Attker);

  EXPECT_TRUE(layer.logged("找不到BuffId:9!请检查表格!"));
  EXPECT_EQ(fighter.getAttr(PlayerFightAttr::MaxHp), 1150);
  // 500 + 20 + 100 per thousand of the basic 500 makes 570. Taking the share of 520 would give
  // 572, and counting buff 2 twice 620.
  EXPECT_EQ(fighter.getBaseAttr(PlayerFightAttr::Attk), 570);
  // The kung fu costs 50 MP, less 100 per thousand from both the Sword and the Body entry, so 40
  // are just enough.
  fighter.setAttr(PlayerFightAttr::Mp, 40);
  const platform::FightKongfu* kongfu = fighter.getKongfu();
  ASSERT_NE(kongfu, nullptr);
  // 1000 grows by 200 and 100 per thousand to 1300, as the Knife entry doesn't concern a sword;
  // 37.5% of it is 487.5, cut to 487.
  EXPECT_EQ(kongfu->damage, 487) << "1300, of which a white one alone brings 37.5% into a hit";
  EXPECT_EQ(kongfu->mp, 40);
  EXPECT_EQ(fighter.getBaseRate(SkillRateType::Crit, *kongfu), 100);
  ASSERT_EQ(fighter.getBufferSkill().size(), 1) << "a buff counts once";
  EXPECT_EQ(fighter.getBufferSkill()[0].skillId, 77);
}

/// Also in battles with few hits, and if two kung fu with different chances alternate.
TEST_F(FightObject, CombosAreAsFrequentAsTheirChance) {
  constexpr int kBattles = 20'000, kHits = 3;
  // The fighter is new in each battle, so whatever he keeps between hits starts over after three.
  // With 60,000 hits for each chance, independent draws at 290 would stray by about 2 in 1000, far
  // less than the 15 allowed.
  for (const auto& [often, seldom] : {std::pair(290, 30), {450, 100}, {1000, 0}}) {
    int ofOften = 0, ofSeldom = 0;
    for (int battle = 0; battle < kBattles; ++battle) {
      CFightObject fighter(record(), ObjType::Attker);
      for (int hit = 0; hit < kHits; ++hit) {
        ofOften += fighter.getCaromResult(often);
        ofSeldom += fighter.getCaromResult(seldom);
      }
    }
    EXPECT_NEAR(ofOften * 1000 / (kBattles * kHits), often, 15);
    EXPECT_NEAR(ofSeldom * 1000 / (kBattles * kHits), seldom, 5);
  }
}

TEST_F(FightObject, SumsAcupointEffects) {
  platform::FighterRecord made = record();
  // 99 has no plaster row and must add nothing.
  made.acupointBuff = {{60201, 30}, {60203, 20}, {99, 1}};
  const CFightObject fighter(std::move(made), ObjType::Attker);
  const platform::Fighter& asked = fighter;
  // Without a third argument, both rows with 2 in attrOne are added: 30 + 20.
  EXPECT_EQ(asked.getAcupointBuff(ExMenpai, 2)->ratio, 50);
  EXPECT_EQ(asked.getAcupointBuff(ExMenpai, 2, code(PlasterMenpaiAttr::Damage))->ratio, 20);
  EXPECT_FALSE(asked.getAcupointBuff(ExMenpai, 2, code(PlasterMenpaiAttr::Dodge)));
  EXPECT_FALSE(asked.getAcupointBuff(ExMenpai, 3));
  EXPECT_FALSE(asked.getAcupointBuff(ExMenpai, 99));

  // The first two raise a sword kung fu whatever the weapon, 1000 by 100 and 50 per thousand to
  // 1150. The 25 of 10030 count only with a sword in hand, which makes 1175.
  const platform::AcupointBuffs ofSwords = {{104, 100}, {30030, 50}, {10030, 25}};
  const auto powerWith = [&](WeaponType weapon) {
    const platform::FightObjects::Wielder wielder{ofSwords, weapon};
    return CKongfuObj({.typeId = 1}, &wielder).damage;
  };
  EXPECT_EQ(powerWith(WeaponType::Sword), 1175);
  EXPECT_EQ(powerWith(WeaponType::Hand), 1150);
}

TEST_F(FightObject, UsesTheLastStartedRevival) {
  std::vector<settings::SkillRow> revivals;
  for (const int id : {1, 2})
    revivals.push_back({.id = id, .type = SkillType::ContinueOnce, .target = TargetType::Self, .scriptId = 7,
                        .duration = settings::Formula{"3"}});
  const TestRows<settings::SkillRow> skills(settings::Skill, revivals);
  script_mgr::init(true);

  CFightObject fighter(record(), ObjType::Attker), other(record(), ObjType::Defer);
  platform::SkillRecords records;
  // The third start meets skill 1 still running and has to put it ahead of 2 again.
  for (const int id : {1, 2, 1}) {
    fighter.startSkill(sc_skill::leveled(id, 1), other, {}, records);
    EXPECT_EQ(fighter.getDieInfo()->row().id, id);
  }
}

TEST_F(FightObject, ReportsOnlyTheChangeOfARestartedEffect) {
  const settings::SkillRow rage{.id = 1, .type = SkillType::ContinueOnce, .target = TargetType::Self, .scriptId = 1,
                                .scriptParam = {{{"3"}, {"2"}, {"lv*10"}}}, .duration = settings::Formula{"3"}};
  const TestRows<settings::SkillRow> skills(settings::Skill, {rage});
  script_mgr::init(true);

  CFightObject fighter(record(), ObjType::Attker), other(record(), ObjType::Defer);
  const struct {
    int lv;
    double change;
  } cases[] = {{5, 50}, {5, 0}, {7, 20}, {4, -30}};
  // The fighter stays the same throughout, so a case starts from the level before: 50 at level 5,
  // nothing on repeating it, 70 - 50 = 20 at level 7, and 40 - 70 = -30 at level 4.
  for (const auto& [lv, change] : cases) {
    platform::SkillRecords records;
    fighter.startSkill(sc_skill::leveled(1, lv), other, {}, records);
    ASSERT_EQ(records.size(), 1u);
    double told = 0;
    for (const auto& [attr, amount] : records[0].changeAttr) told += amount;
    EXPECT_EQ(told, change) << lv;
    EXPECT_EQ(fighter.getAttr(PlayerFightAttr::Attk), 500 + lv * 10);
  }
  // Stopping takes back what is in force, the 40 of level 4, not the 50 of the first start.
  fighter.stopSkill(*fighter.getAllSkill()[0]);
  EXPECT_EQ(fighter.getAttr(PlayerFightAttr::Attk), 500);
}

TEST_F(FightObject, SkipsKongfuWithoutEffect) {
  const TestRows<settings::KongfuRow> rows(
      settings::Kongfu,
      {{.id = 1, .attrType = KongfuAttrType::Power, .quality = Quality::White, .lvList = {{}}, .breakInfo = {{}}},
       {.id = 2, .attrType = KongfuAttrType::Hand, .quality = Quality::White, .lvList = {{}}, .breakInfo = {{}}}});
  platform::FighterRecord made = record();
  for (const int id : {1, 2})
    made.kongfuUse.push_back(std::make_unique<CKongfuObj>(platform::KongfuRecord{.typeId = id}, nullptr));
  CFightObject fighter(std::move(made), ObjType::Attker);
  // Neither kung fu has damage or moves. The Power one is passed over for that, while the Hand one
  // is still chosen each time.
  for (int time = 0; time < 3; ++time) EXPECT_EQ(fighter.getKongfu()->typeId, 2);
}

TEST_F(FightObject, AcupointEffectsChangeStatusEffects) {
  const settings::SkillRow bleed{.id = 1, .type = SkillType::AfterAttk, .target = TargetType::Enemy, .scriptId = 1,
                                 .scriptParam = {{{"1"}, {"2"}, {"-100"}}}, .state = SkillEffectState::Bleed};
  const TestRows<settings::SkillRow> skills(settings::Skill, {bleed});
  script_mgr::init(true);

  const struct {
    double stronger, weaker, loss;
  } cases[] = {{0, 0, 100}, {300, 100, 120}, {0, 250, 75}, {0, 3000, 0}};
  // The attacker's StateAttk adds to the loss of 100 and the target's StateDef takes from it, both
  // per thousand: 100 * (1000 + 300 - 100) / 1000 = 120. With 3000 the loss stops at 0 and doesn't
  // turn into a gain.
  for (const auto& [stronger, weaker, loss] : cases) {
    platform::FighterRecord ofA = record(), ofB = record();
    ofA.acupointBuff = {{50010, stronger}};
    ofB.acupointBuff = {{40010, weaker}};
    CFightObject a(std::move(ofA), ObjType::Attker), b(std::move(ofB), ObjType::Defer);
    platform::SkillRecords records;
    a.startSkill(sc_skill::leveled(1, 1), b, {}, records);
    EXPECT_EQ(b.getAttr(PlayerFightAttr::Hp), 1000 - loss);
  }
}

}  // namespace
}  // namespace kx::fight
