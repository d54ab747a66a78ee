/*
 * Follows a team from its start through the markets to the final result.
 * SC_SyncFactionRunBusinessInfo holds the whole state of the player's own team, and the shop, sale
 * and fight messages report single steps of the run. To plunder, the client takes a teamId from a
 * teamList, can look at that team, and then attacks it by the same id.
 */
#pragma once

/// The faction's trade run: a team travels from market to market, and can plunder other teams.
namespace kx::msgdefine {

// The names mislead: teams holds the members of one team, while teamList holds the other teams.
// Another team's view is narrower than the player's own: its goods have a type and count but no
// prices, and its members lack the ready and leave flags, so code written for one view can't
// assume the fields of the other. A player is called playerId here, but id or plrId in other
// features. A stored fight needs both fightId and fightIndex to be found.
constexpr char kFactionBusiness[] = R"(
// Goods on sale, or carried by a player.
Goods = {typeId: ItemId, count, buyPrice, sellPrice}
// A team that can be attacked.
OtherTeam = {teamId, name: text, fight}

// count: the size of the team.
CS_StartFactionRunBusiness {count}
SC_StartFactionRunBusinessRet {result, count}
CS_StartFactionRunBusinessImmediately {}
CS_LeaveFactionRunBusiness {}
CS_LeaveFactionRunBusinessRet {}
CS_SweepRunBusiness {}
SC_SweepRunBusinessRet {result}

// The player's own team. pos: the current stop in `FactionRunBusiness::factionMarket`; decision: the pending decision
// of its members.
SC_SyncFactionRunBusinessInfo {
  teamInfo: {
    teamId, count, factionId, factionName: text, factionLv,
    started: boolean, finish: boolean, startTime, totalTime, pos, decision, teamTarget, token, tokenBase,
    fightCount, fightSuccessCount, plunderCount, record: any, teamList: [OtherTeam],
    teams: [{
      playerId, name: text, class, sex, lv, fight, ready: boolean, leave: boolean,
      money, moneyBase, moneyChange, moneyTarget, prize: any, items: [Goods], shopitems: [Goods]
    }]
  }
}
SC_SyncFactionRunBusinessRecord {record: any}

CS_RefreshFactionRunBusinessShopItem {}
SC_RefreshFactionRunBusinessShopItemRet {shopitems: [Goods]}
CS_BuyFactionRunBusinessShopItem {typeId: ItemId, count}
SC_BuyFactionRunBusinessShopItemRet {items: [Goods]}
SC_FactionRunBusinessSellItemResult {
  pos, teamTarget, teams: [{playerId, name: text, class, sex, fight, money, moneyTarget, sellMoney}]
}

CS_GetFactionRunBusinessTeamList {}
SC_GetFactionRunBusinessTeamListRet {teamList: [OtherTeam]}
CS_RefreshFactionRunBusinessTeamList {}
SC_RefreshFactionRunBusinessTeamListRet {teamList: [OtherTeam]}
CS_GetFactionRunBusinessTeamInfo {teamId}
SC_GetFactionRunBusinessTeamInfoRet {
  teamInfo: {
    teamId, count, factionId, factionName: text, pos, teamTarget, token,
    fightCount, fightSuccessCount, plunderCount, record: any,
    teams: [{playerId, name: text, class, sex, lv, fight, money, items: [{typeId: ItemId, count}]}]
  }
}
CS_FightFactionRunBusinessTeam {teamId}
SC_FightFactionRunBusinessTeamResult {result, fightResult: {isWin: boolean, name: text}}
CS_GetFactionRunBusinessTeamFight {fightId, fightIndex}
SC_GetFactionRunBusinessTeamFightResult ResultAnswer

// The end of the run.
SC_FactionRunBusinessResult {
  pos, teamTarget, totalTime,
  teams: [{playerId, name: text, class, sex, lv, fight, money, moneyTarget, sellMoney, prize: any}]
}
)";

}  // namespace kx::msgdefine
