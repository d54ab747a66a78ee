/*
 * Checks how scripts are loaded from a list, found by type and number, and replaced on reload. The
 * fixture stands in for the file service: a test fills the list, calls init or reload, which read
 * it through csv(), and then asks the getters and the log what came of it. The list must therefore
 * be set before the call that reads it. The small classes at the end serve as script files, their
 * namespaces matching the paths in the rows.
 */
#include "script/script_mgr.hpp"

#include "script/base/sc_skill.hpp"
#include "script/base/numbered.hpp"
#include "settings/Item/Item.hpp"
#include "support/problem_of.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::script_mgr {
namespace {

/// The test provides the list of scripts.
struct ScriptMgr : testing::Test, platform::Files {
  using Rows = std::vector<std::vector<std::string>>;

  std::optional<Attributes> attributes(const std::string&) override { return {}; }
  std::optional<Rows> csv(const std::string& fileName) override {
    EXPECT_EQ(fileName, "script/scripts.csv");
    if (!list) return {};
    Rows rows = *list;
    rows.insert(rows.begin(), columns);
    return rows;
  }

  std::vector<std::string> columns{"Type", "Id", "ClPath", "SvrPath"};
  std::optional<Rows> list;
  test::TestLayer layer{1, nullptr, [this](Services& services) { services.files = this; }};
};

TEST_F(ScriptMgr, ChangesNothingWithoutItsList) {
  init(true);
  EXPECT_TRUE(layer.logged("找不到scripts.csv，脚本系统将不可用！！！"));
  EXPECT_FALSE(getSkillScServer(5));
  EXPECT_TRUE(layer.logged("无效类型SKILL"));

  // A reload alone recovers from the failed init. Resetting the list afterwards makes the file
  // unreadable again, and script 5 from the reload in between has to survive that.
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"}};
  reload();
  list.reset();
  reload();
  EXPECT_TRUE(getSkillScServer(5));
}

TEST_F(ScriptMgr, LoadsTheFilesOfItsSide) {
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"},
          {"SKILL", "1000", "skill_c/shown.cpp", ""},
          {"ITEM", "3", "item_c/boxes.cpp", ""},
          {"SKILL", "7", "", "skill_s/modifiers.cpp"},
          {"SKILL", "8", "", "skill_s/gone.cpp"},
          {"SKILL", "5", "", "skill_s/gone.cpp"},
          {"SKILL", "5", "", "skill_s/modifiers.cpp"},
          {"PET", "1", "", "pet.cpp"}};
  // On the server just SKILL 5 loads: 1000 has a path for the client, 7 is not in the file it
  // names, and 8 has no file. Two more rows repeat id 5, but the log reports one duplicate.
  init(true);
  EXPECT_TRUE(getSkillScServer(5));
  EXPECT_FALSE(getSkillScClient());
  EXPECT_TRUE(layer.logged("类型SKILL，id 7的脚本里没有返回任何值！！！（缺少return？？？）"));
  EXPECT_TRUE(layer.logged("载入../common/scripts/script/skill_s/gone.cpp失败，错误信息：没有找到文件！"));
  EXPECT_EQ(layer.count("重复定义类型SKILL，id 5的脚本！"), 1);
  EXPECT_TRUE(layer.logged("总计载入1个SKILL脚本"));
  EXPECT_FALSE(layer.logged("PET脚本"));

  EXPECT_FALSE(isComplete());

  // The general lookup fails silently, while getItemSc logs the invalid type. The check that
  // nothing was logged therefore has to stand between the two calls.
  EXPECT_FALSE(get("PET", 1));
  EXPECT_FALSE(layer.logged("无效类型"));
  EXPECT_FALSE(getItemSc(3));
  EXPECT_TRUE(layer.logged("无效类型ITEM")) << "the server has none";
}

TEST_F(ScriptMgr, ColumnsCanBeInAnyOrder) {
  const auto problem = [] {
    return settings::problemOf<settings::Item>(R"({"id":1,"name":"甲","class":"Prop","scriptId":3})");
  };
  columns = {"Note", "SvrPath", "Id", "Type"};
  list = {{"boxes", "item_s/boxes.cpp", "3", "ITEM"}, {"needles", "item_s/character.cpp", "9", "ITEM"}};
  EXPECT_EQ(problem(), "nothing");
  init(true);
  EXPECT_TRUE(getItemSc(3));
  // Index 0 is Note, which the list can do without. Each pass hides one needed name and puts it
  // back, so that one column is missing at a time.
  for (const std::size_t needed : {1, 2, 3}) {
    const std::string name = std::exchange(columns[needed], "?");
    EXPECT_TRUE(problem().ends_with("are its columns Type, Id, ClPath and SvrPath?")) << name;
    columns[needed] = name;
  }
}

// PET 2 names a file that has classes for 1 and 1001 but none for 2. The number of SKILL 1 does
// exist there, but its class isn't derived from CScSkill.
TEST_F(ScriptMgr, FindsScriptsOfAnyTypeByTypeAndNumber) {
  list = {{"PET", "1", "", "pet_s/dogs.cpp"},
          {"PET", "1001", "", "pet_s/dogs.cpp"},
          {"PET", "2", "", "pet_s/dogs.cpp"},
          {"SKILL", "1", "", "pet_s/dogs.cpp"}};
  init(true);
  ASSERT_TRUE(get("PET", 1) && get("PET", 1001));
  EXPECT_EQ(get("PET", 1)->getClassName(), "CScPet001");
  EXPECT_EQ(get("PET", 1001)->getClassName(), "CScPet1001");
  EXPECT_FALSE(get("PET", 2));
  EXPECT_FALSE(getSkillScServer(1)) << "a pet would be called as a skill";
}

TEST_F(ScriptMgr, AHostDoesNotStartIfAScriptIsMissing) {
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"}, {"SKILL", "8", "", "skill_s/gone.cpp"}};
  EXPECT_THROW(host::startLayer(true), Error);
  list->pop_back();
  init(true);
  EXPECT_TRUE(isComplete());
}

TEST_F(ScriptMgr, AListWithAMistakeRemovesNothing) {
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"}, {"SKILL", "17", "", "skill_s/modifiers.cpp"}};
  init(true);
  const settings::TestRows rows(settings::Skill, {{.id = 1, .scriptId = 17}});
  // The second list also lacks SKILL 5, which a reload would remove if the list had no mistake. In
  // the third and fourth, a fifth value exceeds the four columns; in the last, the path lands in
  // ClPath because a value is missing before it.
  const std::pair<Rows, const char*> mistakes[] = {
      {{{"SKIL", "5", "", "skill_s/modifiers.cpp"}, {"SKILL", "17", "", "skill_s/modifiers.cpp"}}, "类型SKIL，id 5"},
      {{{"SKILL", "17", "", "skill_s/gone.cpp"}}, "skill_s/gone.cpp"},
      {{{"SKILL", "17", "", "skill_c/shown.cpp", "skill_s/modifiers.cpp"}}, "csv:2: there is a comma too many"},
      {{{"SKILL", "5", "", "skill_s/modifiers.cpp"}, {"SKILL", "17", "", "", "skill_s/modifiers.cpp"}},
       "csv:3: there is a comma too many"},
      {{{"SKILL", "17", "skill_s/modifiers.cpp"}}, "the file of SKILL 17 is missing"}};
  for (const auto& [wrong, reason] : mistakes) {
    list = wrong;
    reload();
    EXPECT_TRUE(getSkillScServer(5) && getSkillScServer(17)) << reason;
    EXPECT_TRUE(layer.logged(reason));
    EXPECT_TRUE(isComplete()) << "or a skill whose script had been removed before would refuse battles";
  }
}

TEST_F(ScriptMgr, HandlesReferToTheReloadedScript) {
  const auto skill = [](const char* value) {
    settings::SkillRow row{.id = 1, .scriptId = 5};
    row.scriptParam[1].text = value;
    return settings::TestRows(settings::Skill, {row});
  };
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"}, {"SKILL", "17", "", "skill_s/modifiers.cpp"}};
  init(true);
  const auto held = getSkillScServer(5), leaving = getSkillScServer(17);
  const auto valueOfHeld = [&] { return held->getParam(1, "Value", 1); };
  {
    const auto rows = skill("10");
    EXPECT_EQ(valueOfHeld(), 10);
  }
  const auto rows = skill("20");
  EXPECT_EQ(valueOfHeld(), 10) << "the value is cached";

  // The reload drops the cached value, and the old handle leads to the new object. SKILL 17 is
  // missing from this list, so it is removed, though a handle taken before can still be called.
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"}, {"SKILL", "5", "", "skill_s/modifiers.cpp"}};
  reload();
  EXPECT_EQ(valueOfHeld(), 20);
  EXPECT_EQ(&*held, &*getSkillScServer(5));
  EXPECT_FALSE(layer.logged("重复定义"));

  EXPECT_FALSE(getSkillScServer(17));
  EXPECT_EQ(leaving->getParam(1, "KongfuType", 1), std::nullopt);

  list = {{"SKILL", "5", "", "skill_s/gone.cpp"}};
  reload();
  EXPECT_TRUE(layer.logged("skill_s/gone.cpp失败"));
  EXPECT_EQ(&*held, &*getSkillScServer(5)) << "a script that can't be loaded keeps its old version";
}

TEST_F(ScriptMgr, AFailingScriptLeavesAllUnchanged) {
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"}};
  init(true);
  const settings::SkillRow row{.id = 1, .scriptId = 5};
  const settings::TestRows rows(settings::Skill, {row});
  const auto& skill = sc_skill::leveled(1, 1);
  const auto* before = skill.script;
  // Script 5 comes before the one that throws, so replacing scripts one by one would already have
  // changed it.
  list = {{"SKILL", "5", "", "skill_s/modifiers.cpp"}, {"SKILL", "23", "", "skill_s/unready.cpp"}};
  EXPECT_THROW(reload(), Error);
  EXPECT_EQ(&*getSkillScServer(5), before);
  EXPECT_EQ(skill.script->getClassName(), "CScSkill005");
  EXPECT_FALSE(getSkillScServer(23));
}

TEST_F(ScriptMgr, AScriptIsAnObjectOfItsOwnClass) {
  list = {{"SKILL", "2", "", "skill_s/damage.cpp"}};
  init(true);
  const ObjectRef copy = getSkillScServer(2)->clone();
  EXPECT_EQ(copy->getClassName(), "CScSkill002");
  EXPECT_TRUE(copy->isType("CScSkill"));
}

}  // namespace
}  // namespace kx::script_mgr

namespace kx::skill_s::unready {

struct CScSkill023 : Numbered<CScSkill023, sc_skill::CScSkill> {
  CScSkill023() { throw Error("it isn't ready"); }
};

}  // namespace kx::skill_s::unready

namespace kx::pet_s::dogs {

// They derive from Object and not from CScSkill, which is what makes the skill lookup refuse
// number 1.
struct CScPet001 : Numbered<CScPet001, Object> {};
struct CScPet1001 : Numbered<CScPet1001, Object> {};

}  // namespace kx::pet_s::dogs
