/*
 * Shows who holds each mine, starts battles for them and keeps their history. The client picks a
 * mine from the occupants of a grade, attacks it by mineClass and mineId, and can later fetch a
 * battle by its fightId.
 */
#pragma once

/// The mines and the battles for them.
namespace kx::msgdefine {

// class has three meanings here: the grade in CS_GetAllMineInfo, the sect of a player, and in the
// kill record the list of opponents.
constexpr char kMine[] = R"(
// mineClass: the mine's grade.
MineFight = {
  fightId, fightType, isWin: boolean, mineClass, time,
  attkInfo: {plrId, name: text, class}, defInfo: {plrId, name: text, class}
}

CS_GetMineInfo
SC_GetMineInfoRet ResultAnswer + {
  mineInfo: {mineClass, mineType: MineFightType, mineCount, time, changeTime}, fightInfo: [MineFight + {mineId, type}]
}
// class: the grade. mineInfo: the occupants by mine.
CS_GetAllMineInfo {class}
SC_GetAllMineInfoRet ResultAnswer + {mineInfo: [[{plrId, name: text, class, sex, fight, time}]]}

CS_FightMine {mineClass, mineId, mineType: MineFightType, plrId}
SC_FightMineRet ResultAnswer + {mineType: MineFightType}
SC_MineFightFailHint ResultAnswer
CS_MineSkipCost
SC_MineSkipCostRet ResultAnswer

CS_GetMineFightInfo
SC_GetMineFightInfoRet ResultAnswer + {fightInfo: [MineFight]}
CS_GetMineFight {fightId, type}
SC_GetMineFightRet ResultAnswer
// The totals, and by opponent.
CS_GetMineKillRecord
SC_GetMineKillRecordRet {result, info: {win, lose, class: [{plrId, name: text, count, win, lose}]}}
)";

}  // namespace kx::msgdefine
