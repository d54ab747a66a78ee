/*
 * Covers four separate contests, each with its own requests and responses. Lists come first in the
 * ranked ones: the client fetches opponents or pairings, then names one of them by its position
 * when it fights, bets or watches. In the tournament the client also reports which version of each
 * round it holds, and the update returns the new version to be sent next time. Contestant serves
 * the tournament alone.
 */
#pragma once

/// Player against player: the arena, the sects' ranking duel, the tournament and the point arena.
namespace kx::msgdefine {

// Positions carry meaning in the tournament's nested lists: the bets on a match are at
// stateInfo[round].info[match].wager, and its two fighters are in the pairings of roundInfo.
// CS_TopFightWager names the same place by round and idx, and its response repeats all four
// fields, so the client can update the right match without remembering its request.
// CS_ResetMenpaiFightCount is spelled with a small p, unlike its neighbours, and has to be sent
// exactly so; it has no response of its own here, which leaves OpResult.
constexpr char kArena[] = R"(
// The arena: the server finds an opponent. arenaType: 1 for silver, 2 for premium currency; matchType: whether the
// opponent is a player or an NPC.
CS_ArenaBegin {arenaType}
SC_ArenaRet ResultAnswer + {matchType, id, name: text, sex}
CS_CancelArena {arenaType}
SC_CancelArenaRet ResultAnswer


// The ranking duel of a sect.
CS_GetMenPaiFightInfo
CS_RefMenPaiFight
SC_RefMenPaiFightRet {result, info: [{id: PlayerId, name: text, class, sex, fight, rank}]}
CS_GetMenPaiFightRank
SC_GetMenPaiFightRankRet {result, info: [[{id: PlayerId, name: text, lv, fight, type}]]}

// Skip the waiting time before the next duel, and reset the daily number of duels.
CS_ResetMenPaiFightTime
SC_ResetMenPaiFightTimeRet ResultAnswer
CS_ResetMenpaiFightCount

// rmb: the reward for the new highest rank.
SC_MenPaiFightHighestRankRet {result, info: {highestRank, oldHighestRank, rmb}}
SC_MenPaiFightDrop {result}
SC_MenPaiFightPrice {result}
CS_GetMenPaiFightPrice
SC_GetMenPaiFightPriceRet {result, rank, price: PriceBlock(prestige, rmb)}


// The tournament of the sects' best players. topOne: the champion.
CS_GetTopFightStart
SC_GetTopFightStartRet {
  isStart: boolean, time, topOne: PlayerBrief(id, name, class, sex, fight, altarBuff) + {type}
}

// version: of the round's data that the client has. stateInfo: by round, its info by match; roundInfo: the pairings.
CS_GetTopFightInfo [{round, version}]
Contestant = {id: PlayerId, name: text, class, type}
SC_UpdateTopFightInfoRet ResultAnswer + {
  about: {
    time, stateInfo: [{state, version, info: [{isWin: boolean, wager: [number], selfWager: [number]}]}]
  },
  roundInfo: [[{attk: Contestant, def: Contestant}]]
}

// idx: the match; type: the side.
CS_TopFightWager {round, idx, type, num}
SC_TopFightWagerRet ResultAnswer + {round, idx, type, num}
CS_TopFightViewFight {round, idx, type}
SC_TopFightViewFightRet ResultAnswer
CS_TopFightViewPlr {plrId}
SC_TopFightViewPlrRet ResultAnswer


// The point arena. Counts are for today.
CS_GetArenaPointInfo
SC_GetArenaPointInfoRet ResultAnswer + {
  rank, lastRank, dayCount, buyCount, helpCount, refCount, time, fightInfo: any, fightRecord: any
}
CS_GetArenaPointRank
SC_GetArenaPointRankRet ResultAnswer + {rankInfo: [{id: PlayerId, name: text, lv, menpaiId, fight, type}]}
CS_AddArenaPointCount
SC_AddArenaPointCountRet ResultAnswer
CS_RefArenaPointPlr
SC_RefArenaPointPlrRet ResultAnswer

// plrIdx: the opponent's position on the list.
CS_ArenaPointFight {id: PlayerId, plrIdx, rank, priceType: ArenaPointPrizeType}
SC_ArenaPointFightRet ResultAnswer
CS_ArenaPointFriend {friendId: PlayerId, id: PlayerId, plrIdx, rank, priceType: ArenaPointPrizeType}
SC_ArenaPointFriendRet ResultAnswer
CS_GetArenaPointFight {fightId}
SC_GetArenaPointFightRet ResultAnswer
CS_GetArenaPointPrize {prizeId}
SC_GetArenaPointPrizeRet ResultAnswer + {price: PriceBlock(money, point, prestige, rmb, item, getItem)}
)";

}  // namespace kx::msgdefine
