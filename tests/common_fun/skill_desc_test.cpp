/*
 * Checks that a skill's description template is filled with the values of a level. A template is a
 * format followed by fields separated by ";", which name formulas of the same row. The first test
 * puts one row at a time in the table, and the second walks through the settings as they are.
 */
#include "common_fun/skill_desc.hpp"

#include "settings/Kongfu/Skill.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {

TEST(SkillDesc, FillsTheTemplateAtALevel) {
  using settings::Formula;
  const test::TestLayer layer;
  const Formula two{"2"}, three{"3"};
  const struct {
    const char* desc;
    std::array<Formula, 8> params;
    std::optional<Formula> duration, durationEnd;
    std::string text, rounds;
  } cases[] = {
      {"威力值提高 %s 点;2;duration", {{{}, {"math.floor(506/100000*lv*lv+4821/10000*lv+67)"}}}, three, three,
       "威力值提高 72 点", ",持续3回合"},
      {"攻击降低%s%%,防御降低%s%%;0.3;0.6;duration", {{{}, {}, {"-120"}, {}, {}, {"-155"}}}, three, three,
       "攻击降低12%,防御降低15.5%", ",持续3回合"},
      {"聚气速度降低%d%%;0.2;duration", {{{}, {"-255"}}}, two, three, "聚气速度降低25%", ",持续2~3回合"},
      {"有66%%几率封住对手穴道;duration", {}, two, two, "有66%几率封住对手穴道", ",持续2回合"},
      {"恢复%s%%最大气血和%s点气血;0.2;4;", {{{}, {"40"}, {}, {"lv*5"}}}, two, two, "恢复4%最大气血和50点气血", ""},
      {"该武学100%命中;", {}, {}, {}, "该武学100%命中", ""},
      {"该武学100%%命中;", {}, {}, {}, "该武学100%命中", ""},
      {"该武学100%%命中", {}, {}, {}, "该武学100%%命中", ""},  // not a format, as it has no ";"
      // A passive skill, which has no end
      {"攻击提高%s点;3;duration", {{{}, {}, {"5"}}}, {}, {}, "攻击提高5点", ""},
      {"值%s分;skillPoint", {}, {}, {}, "值30分", ""},
  };
  // A field n takes the n-th formula, counted from 1, and 0.n takes a tenth of it without its
  // sign: 0.6 with "-155" gives 15.5. %d cuts off the fraction, so "-255" becomes 25.
  for (const auto& [desc, params, duration, durationEnd, text, rounds] : cases) {
    const settings::TestRows<settings::SkillRow> rows(
        settings::Skill, {{.id = 1, .desc = Text(desc), .scriptParam = params, .duration = duration,
                           .durationEnd = durationEnd, .skillPoint = {"lv*3"}}});
    EXPECT_EQ(getSkillDesc(1, 10), text + rounds);
    // The third argument leaves out the rounds, which otherwise appear just when the template has
    // a duration field and the skill a duration.
    EXPECT_EQ(getSkillDesc(1, 10, true), text);
  }
}

TEST(SkillDesc, ExistsForEverySkill) {
  const test::TestLayer layer;
  // A skill added to the settings must give a text at level 1.
  for (const settings::SkillRow& skill : settings::Skill) EXPECT_NE(getSkillDesc(skill.id, 1), "") << skill.id;
}

}  // namespace kx::common_fun
