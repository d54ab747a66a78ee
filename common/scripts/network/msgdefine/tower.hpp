/*
 * Defines, for `msgtemplate::parse`, the messages for the tower's state, ranking and challenges;
 * `ResultAnswer` has to be parsed earlier.
 */
#pragma once

/// The tower.
namespace kx::msgdefine {

// `SC_DengfengtowerFightEnd` can't be written as `ResultAnswer` plus a detailed `info`: that
// record already has an `info` of any form, and a second one would fail as a duplicate name.
constexpr char kTower[] = R"(
// towerList: the chambers of each floor, in `DengfengtowerCopies`; oldTowerList: those of the previous run.
CS_GetTowerInfo
SC_GetGetTowerInfoRet ResultAnswer + {
  plrInfo: {
    activityStartTime, activityCloseTime, startTime, fightCount, buyCount, totoalChallengeCount,
    isComplete: boolean, isEnd: boolean, lastMaxFloor, lastMaxRound, rank,
    towerList: [[number]], oldTowerList: [[number]]
  }
}
CS_GetTowerRankInfo
SC_GetTowerRankRet ResultAnswer + {rankInfo: [{plrId, name: text, lastMaxFloor, lastMaxRound}]}

CS_Challenge
SC_StartChanllengeRet ResultAnswer
SC_DengfengtowerFightEnd {result, info: {lastMaxFloor, lastMaxRound, lastMaxRank}}
CS_DengfengtowerQuickFight
SC_DengfengtowerQuickFightEnd ResultAnswer
CS_DengfengtowerFinish
// Buys one more challenge.
CS_AddDengfengtowerCount
SC_DengfengtowerRet ResultAnswer
)";

}  // namespace kx::msgdefine
