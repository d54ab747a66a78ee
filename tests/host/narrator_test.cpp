/*
 * Turns battle reports written as JSON into stories with narration() and compares them with the
 * expected Chinese text, whole or by fragments. Each test first creates a TestLayer and then fills
 * the settings tables it needs with TestRows, since the reports hold just ids: kongfuId, actionId
 * and typeId pick the rows of Kongfu, Action and Skill whose names the story shows. The expected
 * text thus depends on the rows and the report together. Longer reports are put together with
 * fmt::format, where doubled braces stand for the single ones of JSON.
 */
#include "host/commands/narrator.hpp"

#include "base/json.hpp"
#include "base/text.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <fmt/core.h>
#include <gtest/gtest.h>

namespace kx::host {

using namespace egame;
using settings::TestRows;

TEST(Narrator, TellsWhatHappened) {
  test::TestLayer layer;
  TestRows kongfu(settings::Kongfu, {{.id = 1, .name = Text("打铁拳"), .attrType = KongfuAttrType::Hand},
                                     {.id = 2, .name = Text("守岁功"), .attrType = KongfuAttrType::Power}});
  TestRows actions(settings::Action, {{.id = 10, .name = Text("停")}, {.id = 20, .name = Text("无")}});
  // Just the first skill has a description. The story gives it when 【中毒】 first starts, without 对手,
  // the spaces and the semicolon, and shows the bare name when the skill starts again at 3.0
  // seconds.
  TestRows skills(settings::Skill, {{.id = 1, .name = Text("中毒"), .desc = Text("对手每回合损失 4% 最大气血;"),
                                     .target = TargetType::Enemy, .scriptId = 13},
                                    {.id = 2, .name = Text("缴械"), .scriptId = 17},
                                    {.id = 3, .name = Text("斗转"), .scriptId = 8},
                                    {.id = 4, .name = Text("夺气"), .scriptId = 10},
                                    {.id = 5, .name = Text("明目"), .scriptId = 4}});
  // The opponent loses 150, 20, 60 and 20 again, so 500 becomes 250, and the final 400 stop at 0.
  // The hero's Mp goes from 200 to 170, then by -10 and +40 back to 200.
  const auto report = fromValue<fight::FightReport>(json::parse(R"({
    "attkInfo": {"maxHp": 1000, "maxMp": 200}, "defInfo": {"maxHp": 500, "maxMp": 100}, "fightInfo": [
    {"ready": {"time": 1500, "idx": "Attker"},
     "action": {"mp": -30, "kongfuId": 1, "actionId": 10, "attk": [
       {"damage": -150, "sign": {"Crit": true}, "doSkill": [
         {"idx": "Defer", "id": 5, "typeId": 2, "actionType": "Immuno"},
         {"idx": "Defer", "id": 7, "typeId": 1, "changeAttr": {"Hp": -20}, "actionType": "Start", "rounds": 2}]},
       {"damage": -60, "sign": {"Carom": true}, "onceSkill": [{"idx": "Attker", "id": 9, "typeId": 5}]}]},
     "attkBack": {"idx": "Defer", "typeId": 3, "kongfuId": 1, "attk": [{"damage": -620}]}},
    {"ready": {"time": 1600, "idx": "Defer"},
     "continueSkill": [{"idx": "Defer", "id": 7, "typeId": 1, "changeAttr": {"Hp": -20}}],
     "action": {"attk": [{"sign": {"Dodge": true}, "onceSkill": [{"idx": "Defer", "id": 11, "typeId": 2}], "doSkill": [
       {"idx": "Defer", "id": 7, "typeId": 1, "actionType": "Start", "rounds": 3}]}]}},
    {"ready": {"time": 3000, "idx": "Attker"},
     "action": {"mp": -10, "kongfuId": 2, "actionId": 20, "attk": [{"onceSkill": [
       {"idx": "Attker", "id": 13, "typeId": 4, "changeAttr": {"Mp": 40}, "changeAttrElse": {"Mp": -40}}], "doSkill": [
       {"idx": "Defer", "id": 15, "typeId": 2, "actionType": "Immuno"},
       {"idx": "Defer", "id": 17, "typeId": 1, "actionType": "Start", "rounds": 2}]}]},
     "clearSkill": [{"idx": "Defer", "id": 7, "typeId": 1, "actionType": "Stop"}]},
    {"ready": {"time": 3000, "idx": "Attker", "objs": [{"speed": 0}, {"speed": 0}]}},
    {"ready": {"time": 3000, "idx": "Defer"},
     "continueSkill": [{"idx": "Defer", "id": 17, "typeId": 1, "changeAttr": {"Hp": -400}}]}]})"));

  // The three losses by 【中毒】, 20 + 20 + 400, are summed up as -440 at the end, though just the
  // last is told on its own. Bars round up: 380 of 1000 fills 4 of 10 blocks, and 170 of 200 fills
  // all 5.
  EXPECT_EQ(narration(report, true, {"少侠", "街头泼皮"}, false),
            R"(少侠 对 街头泼皮  （长条是气血，短条是内力；运功不耽误出手）
         ██████████ 1000   █████ 200       ██████████ 500    █████ 100

  1.5秒  少侠使出打铁拳「停」，当胸击中街头泼皮，暴击！伤 150。  【中毒】每回合损失4%最大气血
         少侠连击，迎面打中街头泼皮，伤 60。
         街头泼皮以【斗转】反击，反手击中少侠，伤 620。
  1.6秒  街头泼皮欺身抢攻，少侠侧身避过。
         ████░░░░░░ 380    █████ 170       █████░░░░░ 250    █████ 100

  3.0秒  少侠运起守岁功。  【夺气】内力 +40，街头泼皮内力 -40  街头泼皮【缴械】免疫  【中毒】
         双方都动弹不得。
  3.0秒  街头泼皮【中毒】气血 -400
         ████░░░░░░ 380    █████ 200       ░░░░░░░░░░ 0      ███░░ 60
         街头泼皮【中毒】前后 3 回，气血 -440
         街头泼皮坐到地上，先喘口气。少侠胜！
)");
}

/// A battle in which both sides take turns, with the damage of each hit.
fight::FightReport blows(int opponent, const std::vector<int>& damages) {
  std::string rounds;
  // Even positions are the hero's blows and odd ones the opponent's, one second apart: {10, 1}
  // gives Attker -10 at 1000 and Defer -1 at 2000.
  for (std::size_t at = 0; at < damages.size(); ++at)
    rounds += fmt::format(R"({}{{"ready": {{"time": {}, "idx": "{}"}}, "action": {{"attk": [{{"damage": {}}}]}}}})",
                          at == 0 ? "" : ",", 1000 * (at + 1), at % 2 == 0 ? "Attker" : "Defer", -damages[at]);
  return fromValue<fight::FightReport>(json::parse(fmt::format(
      R"({{"attkInfo": {{"maxHp": 100}}, "defInfo": {{"type": "Npc", "id": {}, "maxHp": 100}}, "fightInfo": [{}]}})", opponent,
      rounds)));
}

// Of nine blows, the first two and the last are told, and the six between become one line. The
// final bars still count them all: the hero keeps 100 - 4 = 96, and the goose loses 40 + 60 and
// ends at 0.
TEST(Narrator, UsesTheOpponentsPhrasesAndSummarisesRepetition) {
  test::TestLayer layer;
  // The struck phrase is used when the hero hits the goose, and the loss then reads 气血 -10 instead
  // of 伤 10. The attacks and hits phrases serve the goose's own blows.
  TestRows npcs(settings::Npc, {{.id = 10, .name = Text("大白鹅"), .end = Text("转过身去。"),
                                 .manner = {.attacks = {Text("低头一冲")}, .hits = {Text("啄中")}, .struck = {Text("推开")}}}});
  EXPECT_EQ(narration(blows(10, {10, 1, 10, 1, 10, 1, 10, 1, 60}), true, {"少侠", "大白鹅"}, false),
            R"(少侠 对 大白鹅  （长条是气血，短条是内力；运功不耽误出手）
         ██████████ 100    ░░░░░ 0         ██████████ 100    ░░░░░ 0

  1.0秒  少侠欺身抢攻，推开大白鹅，气血 -10。
  2.0秒  大白鹅低头一冲，啄中少侠，伤 1。
         ██████████ 99     ░░░░░ 0         █████████░ 90     ░░░░░ 0

         这样又过了 6 招。

  9.0秒  少侠甩手就打，推开大白鹅，气血 -60。
         ██████████ 96     ░░░░░ 0         ░░░░░░░░░░ 0      ░░░░░ 0
         大白鹅转过身去。
)");
}

/// Although skills of buffs restart in every round, and others can start again later.
TEST(Narrator, ExplainsEachSkillOnce) {
  test::TestLayer layer;
  TestRows actions(settings::Action,
                   {{.id = 10, .name = Text("一")}, {.id = 20, .name = Text("二")}, {.id = 30, .name = Text("三")}});
  TestRows skills(
      settings::Skill,
      {{.id = 1, .name = Text("明目"), .desc = Text("命中提高;"), .target = TargetType::Self, .scriptId = 1},
       {.id = 2, .name = Text("集气"), .target = TargetType::Self, .scriptId = 1},
       {.id = 3, .name = Text("潮生"), .target = TargetType::Self, .scriptId = 1}});
  std::string rounds;
  // The first skill has id 5 in rounds 1 and 2 but id 7 in round 3, so it both restarts and starts
  // anew.
  for (int round = 1; round <= 3; ++round)
    rounds += fmt::format(R"({}{{"ready": {{"time": {}, "idx": "Attker"}}, "beforeSkill": [
      {{"idx": "Attker", "id": {}, "typeId": 1, "actionType": "Start", "rounds": 1}},
      {{"idx": "Attker", "id": 9, "typeId": 2, "changeAttr": {{"AttkValue": 3000}}}},
      {{"idx": "Attker", "id": 11, "typeId": 3, "changeAttr": {{"AttkValue": 43630}}}}],
      "action": {{"actionId": {}, "attk": [{{"damage": -1}}]}}}})",
                          round == 1 ? "" : ",", round * 1000, round == 3 ? 7 : 5, round * 10);
  const std::string story = narration(
      fromValue<fight::FightReport>(json::parse(fmt::format(
          R"({{"attkInfo": {{"maxHp": 100}}, "defInfo": {{"maxHp": 100}}, "fightInfo": [{}]}})", rounds))),
      true, {"少侠", "街头泼皮"}, false);
  // Finding 「三」 shows that round 3 is told, so the other texts aren't single just because later
  // rounds are left out. An AttkValue of 3000 reads as +30%, while 43630 reads as 全满.
  for (const std::string_view once : {"「三」", "命中提高", "【明目】", "聚气 +30%", "【集气】", "聚气全满"}) {
    const std::size_t at = story.find(once);
    EXPECT_NE(at, std::string::npos) << once << story;
    // If the text is missing, at + 1 wraps around to 0 and this search finds nothing either, so
    // only the expectation above fails.
    EXPECT_EQ(story.find(once, at + 1), std::string::npos) << once << story;
  }
}

/// What friends suffer isn't told, except the wound that ends the battle, and what keeps them from acting.
TEST(Narrator, TellsWhyAFriendGivesUp) {
  test::TestLayer layer;
  TestRows kongfu(settings::Kongfu, {{.id = 1, .name = Text("守岁功"), .attrType = KongfuAttrType::Power}});
  TestRows skills(settings::Skill, {{.id = 1, .name = Text("内伤"), .target = TargetType::Enemy, .scriptId = 18},
                                    {.id = 2, .name = Text("封穴"), .target = TargetType::Enemy, .scriptId = 11,
                                     .state = SkillEffectState::Stop}});
  TestRows npcs(settings::Npc, {{.id = 10, .manner = {.struck = {Text("推开")}}}});
  // The round stays open here: each case adds the rest of it, and the loop closes the round, the
  // list and the report.
  const std::string beginning = R"({"attkInfo": {"maxHp": 100}, "defInfo": {"type": "Npc", "id": 10, "maxHp": 100},
    "fightInfo": [{"ready": {"time": 1000, "idx": "Defer"}, )";
  const std::string wound = R"([{"idx": "Defer", "id": 7, "typeId": 1, "changeAttr": {"Hp": -100}}])";
  // The same deadly wound comes once within the friend's own action and once from a running skill.
  // The last case has no wound and no action, just the start of a skill whose state is Stop.
  const std::pair<std::string, const char*> cases[] = {
      {R"("action": {"kongfuId": 1, "attk": [{"beforeDie": true, "onceSkill": )" + wound + "}]}",
       "运起守岁功，气血 -100。\n"},
      {R"("continueSkill": )" + wound, "  1.0秒  羊晚来气血 -100\n"},
      {R"("beforeSkill": [{"idx": "Defer", "id": 9, "typeId": 2, "actionType": "Start"}])", "羊晚来【封穴】"}};
  for (const auto& [round, told] : cases) {
    const auto report = fromValue<fight::FightReport>(json::parse(beginning + round + "}]}"));
    const std::string story = narration(report, true, {"少侠", "羊晚来"}, false);
    EXPECT_NE(story.find(told), std::string::npos) << story;
  }
}

TEST(Narrator, TellsOfEachCastOnce) {
  test::TestLayer layer;
  TestRows kongfu(settings::Kongfu, {{.id = 1, .name = Text("打铁拳"), .attrType = KongfuAttrType::Hand},
                                     {.id = 2, .name = Text("守岁功"), .attrType = KongfuAttrType::Power},
                                     {.id = 3, .name = Text("踏雪"), .attrType = KongfuAttrType::Fly},
                                     {.id = 4, .name = Text("学鹅叫"), .attrType = KongfuAttrType::Else}});
  TestRows actions(settings::Action, {{.id = 1, .name = Text("一")}, {.id = 2, .name = Text("二")}});
  std::string rounds;
  int turn = 0;
  // Each kung fu is a round of its own, but those of a turn share their time and are expected in
  // one line. 踏雪 is used in both turns and told just in the first, while 打铁拳, which does the
  // damage, is told in both.
  for (const std::vector<int>& used : {std::vector{2, 3, 1}, {3, 4, 1}}) {
    ++turn;
    for (const int id : used)
      rounds += fmt::format(R"({}{{"ready": {{"time": {}, "idx": "Attker"}},
        "action": {{"kongfuId": {}, "actionId": {}, "attk": [{}]}}}})",
                            rounds.empty() ? "" : ",", turn * 1000, id, turn, id == 1 ? R"({"damage": -10})" : "{}");
  }
  const std::string story =
      narration(fromValue<fight::FightReport>(json::parse(fmt::format(
                    R"({{"attkInfo": {{"maxHp": 100}}, "defInfo": {{"maxHp": 100}}, "fightInfo": [{}]}})", rounds))),
                true, {"少侠", "街头泼皮"}, false);
  const std::size_t begin = story.find("  1.0秒");
  EXPECT_EQ(story.substr(begin, story.find("         █", begin) - begin),
            R"(  1.0秒  少侠运起守岁功「一」，施展踏雪「一」，再使出打铁拳「一」，当胸击中街头泼皮，伤 10。
  2.0秒  少侠施展学鹅叫「二」，再使出打铁拳「二」，迎面打中街头泼皮，伤 10。
)");
}

TEST(Narrator, FitsInAHundredColumns) {
  test::TestLayer layer;
  TestRows skills(settings::Skill, {{.id = 1, .name = Text("活血")}, {.id = 2, .name = Text("运功")}});
  const auto report = fromValue<fight::FightReport>(json::parse(R"({
    "attkInfo": {"maxHp": 900000, "maxMp": 90000}, "defInfo": {"maxHp": 900000, "maxMp": 90000}, "fightInfo": [
    {"ready": {"time": 120500, "idx": "Attker"}, "beforeSkill": [
     {"idx": "Attker", "typeId": 1, "changeAttr": {"Hp": -12345}},
     {"idx": "Defer", "typeId": 2, "changeAttr": {"Hp": -1}},
     {"idx": "Attker", "typeId": 1, "changeAttr": {"Hp": -1234}},
     {"idx": "Defer", "typeId": 2, "changeAttr": {"Hp": -2}},
     {"idx": "Attker", "typeId": 1, "changeAttr": {"Hp": -123}},
     {"idx": "Defer", "typeId": 2, "changeAttr": {"Hp": -3}}],
     "action": {"attk": [{"damage": -123456, "sign": {"Crit": true}}]}}]})"));
  const Names names = {"走江湖的把式", "黑店的老板娘"};
  const std::string story = narration(report, false, names, false);

  int widest = 0;
  // Counts columns by the first byte of each UTF-8 character. Chinese characters and full-width
  // punctuation start above 0xe2 and take two columns, while the blocks of the bars start with
  // 0xe2 and take one, as ASCII does. 伤 150 is thus 2 + 1 + 3 = 6 columns wide.
  for (std::size_t at = 0, columns = 0; at < story.size(); at += characterSize(story[at])) {
    columns = story[at] == '\n' ? 0 : columns + (static_cast<unsigned char>(story[at]) > 0xe2 ? 2 : 1);
    widest = std::max(widest, static_cast<int>(columns));
  }
  EXPECT_LE(widest, 100);
  // Without this lower bound, a story that became much shorter would pass without coming near the
  // limit.
  EXPECT_GT(widest, 90);

  std::string coloured = narration(report, false, names, true);
  EXPECT_NE(coloured, story);
  // Removes each escape sequence up to its final m. The position stays where it is after an
  // erasure, so a sequence that follows directly is found too.
  for (std::size_t at = 0; (at = coloured.find('\x1b', at)) != std::string::npos;)
    coloured.erase(at, coloured.find('m', at) + 1 - at);
  EXPECT_EQ(coloured, story);
}

}  // namespace kx::host
