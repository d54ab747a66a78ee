/*
 * Feeds single settings rows, written as JSON, to problemOf and compares the answer word for word
 * with an expected text, where "nothing" stands for an accepted row. Every test creates its
 * TestLayer first and then runs a table of cases. Five of the tests splice a fragment into a row
 * template whose remaining fields are acceptable, so a reported problem comes from the fragment;
 * the last test passes whole rows of several types. Some cases refer to rows of other tables, so
 * changes to the settings data can break them as well as changes to the checks or their wording.
 */
#include "settings/Activity/Title.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/Needle.hpp"
#include "settings/Item/TierBox.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Shop/SummonType.hpp"
#include "support/problem_of.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

// The scriptId decides how many params are read and what they may hold. Script 5 rejects -15,
// while script 4 accepts -6 as its second value. Script 3 looks up its first value in Price and
// its second in Item, and script 11 uses both values as one key, so 13, 3 is found but 13, 4 is
// not. Script 8 reads pairs of item and count, which is why three values fail.
TEST(ScriptParams, OfItemsAreCheckedAtTheStart) {
  const test::TestLayer layer;
  const struct {
    const char* fields;
    const char* problem;
  } cases[] = {
      {R"("scriptId":5,"params":["15"])", "nothing"},
      {R"("scriptId":5,"params":["十五"])", "params: expected a number, not 十五"},
      {R"("scriptId":5)", "params.Energy: the parameter is missing"},
      {R"("scriptId":5,"params":["-15"])", R"(params.Energy "-15": -15 is negative)"},
      {R"("scriptId":4,"params":["2","-6"])", "nothing"},
      {R"("scriptId":6,"params":["1.5"])", R"(params.Yueli "1.5": expected a whole number, not 1.5)"},
      {R"("scriptId":4,"params":["Damage","9"])", "params: expected a number, not Damage"},
      {R"("scriptId":4,"params":["3","9"])", R"(params.addType "3": unknown code 3)"},
      {R"("scriptId":3)", "nothing"},  // a box without content
      {R"("scriptId":3,"params":["7777777"])", "params: Price has no row 7777777"},
      {R"("scriptId":3,"params":["512","77777"])", "params: Item has no row 77777"},
      {R"("scriptId":8,"params":["9520661","1","9520264"])", "params: each item needs a count, and each count an item"},
      {R"("scriptId":7,"params":["11"])", "params: SpecialHero.list has no row 11"},
      {R"("scriptId":11,"params":["13","3"])", "nothing"},
      {R"("scriptId":11,"params":["13","4"])", "params: Title has no row 13, 4"},
      {R"("scriptId":99)", "scriptId: scripts.csv ITEM has no row 99"},
  };
  // Doubled braces become literal ones and the single pair takes the fragment, so the first case
  // loads {"id":1,"name":"甲","class":"Prop","scriptId":5,"params":["15"]}.
  for (const auto& [fields, problem] : cases)
    EXPECT_EQ(problemOf<Item>(fmt::format(R"({{"id":1,"name":"甲","class":"Prop",{}}})", fields)), problem);
}

// Script 1 reads its parameters in groups of three: AttrType, ValueType and Value. In 3,2,5,3,7,5
// the 7 is thus the second group's value type, reported with the suffix B. Which codes are valid
// depends on the script: 18 is refused here for script 9 but accepted for script 1 in a later
// test. Formulas are tried with actual levels, so 100/(20-lv)+5 fails at level 20, where it
// divides by zero. The index in scriptParam[1] counts from 1.
TEST(ScriptParams, OfSkillsAreCheckedAtTheStart) {
  const test::TestLayer layer;
  const struct {
    int scriptId;
    // Goes between the brackets of a JSON array, so text values and formulas bring their own
    // quotes, and an empty string gives an empty array.
    const char* params;
    const char* problem;
  } cases[] = {
      {1, R"(3,2,"lv*5")", "nothing"},
      {1, "99,2,5", R"(scriptParam.AttrType "99": unknown code 99)"},
      {1, "3,2", "scriptParam.Value: the parameter is missing"},
      {1, R"(3,"lv",5)", R"(scriptParam.ValueType "lv": unknown code lv (valid: Ratio, Value))"},
      {1, "3,2,5,3,7,5", R"(scriptParam.ValueTypeB "7": unknown code 7)"},
      {9, "18,50", R"(scriptParam.AttrType "18": unknown code 18)"},
      {20, "500,77777,2", "scriptParam: Skill has no row 77777"},
      {20, "500,8010003,3", R"(scriptParam.ADurationType "3": unknown code 3)"},
      {22, R"(12,14,"",3)", "nothing"},
      {22, "99", R"(scriptParam.StateA "99": unknown code 99)"},
      {2, R"("100/(20-lv)+5")", R"(scriptParam[1]: formula "100/(20-lv)+5": no finite value at level 20)"},
      {99, "", "scriptId: scripts.csv SKILL has no row 99"},
      {1000, "", "scriptId: scripts.csv SKILL has no row 1000"},  // a script of the client only
  };
  for (const auto& [scriptId, params, problem] : cases)
    EXPECT_EQ(problemOf<Skill>(fmt::format(R"({{"id":1,"type":"BeforeAttk","target":"Self","add":"Add",)"
                                           R"("name":"甲","desc":"乙","scriptId":{},"scriptParam":[{}]}})",
                                           scriptId, params)),
              problem);
}

// A description is split at semicolons into the text, its values and a last part that is not
// counted as a value. Thus "提高%s%d点;1;duration" has two placeholders but one value. Surplus values
// are accepted, and %% is not a placeholder. Plain numbers select from scriptParam, counting from
// 1; with the two parameters used here, 1 and 2 exist but 0 and 3 do not.
TEST(ScriptParams, FillTheDescriptionsOfSkills) {
  const test::TestLayer layer;
  const struct {
    const char* desc;
    const char* problem;
  } cases[] = {
      {"提高%s%%和%s点;0.1;2;duration", "nothing"},
      {"有7%几率封住对手穴道;duration", "nothing"},
      {"提高%s%%;0.1;2;", "nothing"},
      {"提高%s点", R"(desc: "提高%s点" has more placeholders (1) than values (0))"},
      {"提高%s%d点;1;duration", R"(desc: "提高%s%d点" has more placeholders (2) than values (1))"},
      {"提高%s点;Vale;duration", R"(desc: the skill has no parameter "Vale")"},
      {"提高%s点;;duration", R"(desc: the skill has no parameter "")"},
      {"提高%s点;3;duration", R"(desc: the skill has no parameter "3")"},
      {"提高%s点;9;duration", R"(desc: the skill has no parameter "9")"},
      {"提高%s点;0;duration", R"(desc: the skill has no parameter "0")"},
  };
  // The lasting type comes with a duration of 3, because without one the row would be rejected for
  // that reason instead.
  for (const auto& [desc, problem] : cases)
    EXPECT_EQ(problemOf<Skill>(fmt::format(R"({{"id":1,"type":"ContinueOnce","target":"Self","add":"Add",)"
                                           R"("scriptId":5,"scriptParam":[1,50],"duration":3,)"
                                           R"("name":"甲","desc":"{}"}})",
                                           desc)),
              problem);
}

// The duration may be a formula of the level: lv/10+1 gives 3 at level 20, which exceeds a
// durationEnd of 2 but not one of 20.
TEST(Skills, LastARoundOrMoreIfTheyAreLasting) {
  const test::TestLayer layer;
  constexpr const char* kOutOfOrder = "duration must be 1 or more, and durationEnd not below it";
  // Applies in both directions: ContinuePerRound without a duration fails, and so does AfterAttk
  // with one.
  constexpr const char* kNeeded = "a lasting skill needs a duration, and only a lasting one can have it";
  const struct {
    const char* fields;
    const char* problem;
  } cases[] = {{R"("type":"ContinueOnce","duration":3)", "nothing"},
               {R"("type":"ContinueOnce","duration":"lv/10+1","durationEnd":20)", "nothing"},
               {R"("type":"ContinueOnce","duration":"lv/10+1","durationEnd":2)", kOutOfOrder},
               {R"("type":"ContinueOnce","duration":0)", kOutOfOrder},
               {R"("type":"ContinuePerRound")", kNeeded},
               {R"("type":"AfterAttk","duration":3)", kNeeded},
               {R"("type":"AfterAttk")", "nothing"}};
  for (const auto& [fields, problem] : cases)
    EXPECT_EQ(problemOf<Skill>(fmt::format(R"({{"id":1,"target":"Self","add":"Add","scriptId":5,"name":"甲",)"
                                           R"("desc":"乙","scriptParam":[1,50],{}}})", fields)),
              problem)
        << fields;
}

// A change that would accumulate when applied again each round is refused for ContinuePerRound but
// accepted for ContinueOnce. For script 1 this depends on the attribute: 18 passes with both
// types, whereas 3 passes only with ContinueOnce.
TEST(Skills, ActInEveryTurnOnlyOnWhatMayAddUp) {
  const test::TestLayer layer;
  const struct {
    const char* fields;
    bool addsUp;
  } cases[] = {{R"("scriptId":1,"scriptParam":[18,2,50])", false},
               {R"("scriptId":1,"scriptParam":[3,2,50])", true},
               {R"("scriptId":1,"scriptParam":[1,2,50,4,2,50])", true},
               {R"("scriptId":4,"scriptParam":[1,50])", true},
               {R"("scriptId":5,"scriptParam":[1,50])", true},
               {R"("scriptId":11,"scriptParam":[1,50])", true},
               {R"("scriptId":13,"scriptParam":[50])", false}};
  // Every fragment runs with both types. The string_view makes the comparison below look at the
  // characters; two plain char pointers would be compared by address.
  for (const auto& [fields, addsUp] : cases)
    for (const char* type : {"ContinuePerRound", "ContinueOnce"})
      EXPECT_EQ(problemOf<Skill>(fmt::format(R"({{"id":1,"type":"{}","target":"Self","add":"Add","duration":2,)"
                                             R"("name":"甲","desc":"乙",{}}})", type, fields)),
                addsUp && type == std::string_view("ContinuePerRound")
                    ? "type: the change would add up, turn by turn: use ContinueOnce"
                    : "nothing")
          << fields;
}

// The number of values a text may use depends on its row type and field. An OpResult declares it
// in "values", and without that field it has none. An Event result of type 2 can fill two %s,
// while the desc of the Event itself can fill none. Unlike in skill descriptions, %d is refused
// here even where a value exists.
TEST(RowTexts, HaveNoMorePlaceholdersThanValues) {
  const test::TestLayer layer;
  const struct {
    // Points to the problemOf instance for the row's type, so that one table can hold rows of
    // different types.
    std::string (*load)(const std::string& row);
    const char* row;
    const char* problem;
  } cases[] = {
      {problemOf<OpResult>, R"({"code":1,"id":"a","values":2,"text":"%s不够，需要%s"})", "nothing"},
      {problemOf<OpResult>, R"({"code":1,"id":"a","text":"需要%s点"})",
       R"("需要%s点" has more placeholders (1) than values (0))"},
      {problemOf<OpResult>, R"({"code":1,"id":"a","values":1,"text":"需要%d点"})",
       R"("需要%d点": a % can only be part of %s)"},
      {problemOf<Event>, R"({"id":9001,"desc":"甲","results":[{"id":1,"rate":1,"type":2,"desc":"%s打%s"}]})",
       "nothing"},
      {problemOf<Event>, R"({"id":9001,"desc":"甲","results":[{"id":1,"rate":1,"type":2,"desc":"%d人"}]})",
       R"("%d人": a % can only be part of %s)"},
      {problemOf<Event>, R"({"id":9001,"desc":"%s来了"})", R"(desc: unfilled placeholder in "%s来了")"},
      {problemOf<Scenario>, R"({"id":9,"opening":"甲","endings":[{"type":"Won","text":"%S走了"}]})",
       R"("%S走了": a % can only be part of %s)"},
      {problemOf<Title>,
       R"({"titleId":1,"titleLv":1,"name":"甲","activateType":"Active","conditionId":"GoldBox",)"
       R"("needVal1":1,"buffId1":2000003,"conditionDesc":"%s门达到%s级"})",
       R"("%s门达到%s级" has more placeholders (2) than values (1))"},
      {problemOf<TierBox>, R"({"id":1,"name":"%s阶%s箱"})", R"("%s阶%s箱": argument not found)"},
      {problemOf<Needle>,
       R"({"id":1,"name":"甲","effect":101,"effectType":1,"descId":1,"icon":1,"values":[1,2,3,4,5,6],)"
       R"("desc":"%s提高%s"})",
       R"("%s提高%s": argument not found)"},
      {problemOf<SummonType>,
       R"({"id":1,"title":"甲","oneRmb":1,"tenRmb":9,"specialTimes":5,"kongfuId":[1160361],"desc":"《%s》和《%s》"})",
       R"(desc: unfilled placeholder in "《%s》和《%s》")"},
      {problemOf<Item>, R"({"id":9530515,"name":"甲","class":"Broken","needNum":5,"desc":"%s，%s，%s"})",
       R"(desc: unfilled placeholder in "%s，%s，%s")"},
      {problemOf<Buffer>, R"({"id":1,"name":"甲","target":"Self","desc":"气血提高5%，内力5%%"})",
       R"(desc: unfilled placeholder in "气血提高5%，内力5%%")"},
  };
  // These rows are passed on without fmt::format, so their braces are written singly.
  for (const auto& [load, row, problem] : cases) EXPECT_EQ(load(row), problem);
}

}  // namespace
}  // namespace kx::settings
