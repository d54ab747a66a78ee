/*
 * Plays a fight report step by step and compares HP, MP and gauge of both sides with sums worked
 * out by hand. The Replay starts from the report's attkInfo and defInfo, and each play call
 * applies one entry of fightInfo to what the earlier ones left, so the order of the calls matters.
 */
#include "host/client/replay.hpp"

#include "base/json.hpp"

#include <gtest/gtest.h>

namespace kx::host {

using namespace egame;

TEST(Replay, FollowsHpMpAndGauge) {
  // A hits twice and drains MP, its poison takes effect, and B counterattacks. Then both gauges are sealed. Then B
  // acts.
  const auto report = fromValue<fight::FightReport>(json::parse(R"({
    "attkInfo": {"maxHp": 1000, "maxMp": 200}, "defInfo": {"maxHp": 800, "maxMp": 100}, "fightInfo": [
    {"ready": {"time": 1500, "idx": "Attker", "objs": [{"speed": 6, "value": 10000, "hp": 1000, "mp": 200},
                                                       {"speed": 5, "value": 7500, "hp": 800, "mp": 100}]},
     "continueSkill": [{"idx": "Defer", "changeAttr": {"Hp": -40}}],
     "action": {"mp": -30, "attk": [
       {"damage": -300, "onceSkill": [{"idx": "Attker", "changeAttr": {"Mp": 10}, "changeAttrElse": {"Mp": -10}}]},
       {"damage": -100, "doSkill": [{"idx": "Defer", "changeAttr": {"AttkValue": 2500, "Attk": -9}}]}]},
     "attkBack": {"idx": "Defer", "attk": [{"damage": -250}]}},
    {"ready": {"time": 1500, "idx": "Attker", "objs": [{"speed": 0}, {"speed": 0}]},
     "clearSkill": [{"idx": "Attker", "changeAttr": {"Hp": 5}}]},
    {"ready": {"time": 1500, "idx": "Defer"}, "action": {"mp": -20, "attk": [{}]}}]})"));

  Replay replay(report);
  // Attker's HP, MP and gauge, then the same for Defer.
  const auto sides = [&] {
    std::vector<double> figures;
    for (const ObjType idx : {ObjType::Attker, ObjType::Defer})
      for (const double figure : {replay.side(idx).hp, replay.side(idx).mp, replay.side(idx).attkValue})
        figures.push_back(figure);
    return figures;
  };
  EXPECT_EQ(sides(), (std::vector<double>{1000, 200, 0, 800, 100, 0}));
  replay.play(report.fightInfo[0]);
  // Attker: 1000 - 250 HP, 200 - 30 + 10 MP, and a gauge of 0 after acting. Defer: 800 - 40 - 300
  // - 100 HP, 100 - 10 MP through changeAttrElse, and a gauge of 7500 + 2500.
  EXPECT_EQ(sides(), (std::vector<double>{750, 180, 0, 360, 90, 10000}));
  replay.play(report.fightInfo[1]);
  // The sealed entries carry no gauge value, so the old ones stay.
  EXPECT_EQ(sides(), (std::vector<double>{755, 180, 0, 360, 90, 10000}));
  replay.play(report.fightInfo[2]);
  // Acting costs Defer 20 MP and empties the full gauge.
  EXPECT_EQ(sides(), (std::vector<double>{755, 180, 0, 360, 70, 0}));
}

}  // namespace kx::host
