/*
 * Runs the client's view of an altar and the player's part in its war. The client asks for the
 * altar's state, joins or leaves with the isJoin flag of one request, and follows the fighting
 * through SC_FactionFightInfoRet. Requests name their altar, except those for inspiration,
 * automatic fighting and reset.
 */
#pragma once

/// The war of the factions for the three altars.
namespace kx::msgdefine {

// altarBuff has a flag per altar, so [true, false, true] means the buffs of the first and third.
// With isRmb set, isPlr decides which counter a purchase of inspiration belongs to: rmbPlrCount if
// true, rmbCount if false. CS_SetFactionFightAuto doesn't say on or off; the state is shown by
// isRobot. A fighter with 300 of 1200 HP left has a rateHp of 0.25. The battle has fightInfo
// inside fightInfo, and the inner one is the list of fighters. factinoLv is the field's real name
// on both sides.
constexpr char kFactionFight[] = R"(
// altarType: the altar, 1 to 3; isInit: the view has just been opened. conKill: kills in a row; isRobot: the player
// fights automatically; nerveExp: inspiration, which is bought with silver (moneyCount times) and premium currency
// (rmbCount times, rmbPlrCount times for the player alone).
CS_GetFactionFightInfo {altarType, isInit: boolean}
SC_GetFactionFightInfoRet {
  result, altarType, factionId, fightState, teamRank, conKill, deathCount, deathBuyCount, deathTime,
  isRobot: boolean, nerveExp, moneyCount, rmbCount, rmbPlrCount,
  altarInfo: [{teamType: FactionFightTeamType, factionPoint, factionRank, plrPoint, plrRank}]
}

CS_GetFactionFightDefInfo {altarType}
SC_GetFactionFightDefInfoRet {result, defAltarInfo: [{factionId, factionName: text, altarBuff: [boolean]}]}
CS_GetFactionInfoFight {altarType, factionId}
SC_GetFactionInfoFightRet {
  result,
  factionInfo: {
    altarType, factionId, factionName: text, factinoLv, factionNum, factionPoint, factionRank,
    teamType: FactionFightTeamType, altarBuff: [boolean], leaderId: PlayerId, leaderName: text,
    deputy: [{plrId, name: text}], elite: [{plrId, name: text}]
  }
}
CS_GetFactionFightRank {altarType, rankType, isThree: boolean}
SC_GetFactionFightRankRet {
  result, isThree: boolean, rankInfo: [[[{id: PlayerId, name: text, menpaiId, point, teamType: FactionFightTeamType}]]]
}

CS_JoinFactionFight {altarType, isJoin: boolean}
SC_JoinFactionFightRet ResultAnswer + {altarType, isJoin: boolean, fightState}
CS_JoinTransfer {altarType, transferIdx}
SC_JoinTransferRet {result, teamRank}
// isPlr: for the player alone; isRmb: with premium currency instead of silver.
CS_FactionFightNerve {isPlr: boolean, isRmb: boolean}
SC_FactionFightNerveRet ResultAnswer + {isPlr: boolean, isRmb: boolean, nerveExp, factionPoint}
CS_SetFactionFightAuto
SC_SetFactionFightAutoRet ResultAnswer
CS_FactionFightReset
SC_FactionFightResetRet ResultAnswer

// The current battle at an altar. rateHp, rateMp: a fighter's remaining fractions.
SC_FactionFightInfoRet {
  result,
  fightInfo: {
    altarType,
    attkInfo: {
      factionId, factionName: text, factionPoint, factionRank, plrPoint, plrRank,
      teamType: FactionFightTeamType, altarBuff: [boolean]
    },
    defInfo: {
      factionId, factionName: text, factionPoint, factionRank, teamType: FactionFightTeamType, altarBuff: [boolean]
    },
    fightInfo: [[[{
      plrId, plrName: text, sex, factionId, factionName: text, state, time, isFight: boolean, conKill,
      rateHp, rateMp, isPlrBuff: boolean, isFactionBuff: boolean
    }]]]
  }
}
)";

}  // namespace kx::msgdefine
