/*
 * Handles membership, ranks, donations and the shop of factions. There are two ways in: a player
 * applies and the faction agrees or refuses, or the faction invites and the player decides. The
 * key shows who is acting: the joining player sends a factionId, the faction's side sends a
 * PlayerId. Most responses hold just a result, and the two info requests fetch the state.
 */
#pragma once

/// Factions.
namespace kx::msgdefine {

// deputy and elite are keyed by player id, not by position: a true under 1002 makes player 1002 a
// deputy, so their length is no head count. dayMoney and dayRmb count only for the day of dayTime;
// if that day is past, nothing has been donated today.
constexpr char kFaction[] = R"(
FactionBrief = {factionId, name: text, lv, num, leaderName: text, desc: text}

CS_CreateFaction {name: text}
SC_CreateFactionRet ResultAnswer
CS_SearchFaction {factionId: text}
SC_SearchFactionRet ResultAnswer + FactionBrief
CS_GetFactionList
SC_GetFactionListRet {result, info: [FactionBrief]}

CS_ApplyFaction {factionId}
SC_ApplyFactionRet ResultAnswer
CS_CancelApplyFaction {factionId}
SC_CancelApplyFactionRet ResultAnswer
CS_ConfirmApplyFaction {factionId}
SC_ConfirmApplyFactionRet ResultAnswer
CS_AgreeAddFaction {id: PlayerId}
SC_AgreeAddFactionRet ResultAnswer
CS_RefuseAddFaction {id: PlayerId}
SC_RefuseAddFactionRet ResultAnswer

CS_InvitedFaction {id: PlayerId}
SC_InvitedFactionRet ResultAnswer
CS_AgreeInvitedFaction {factionId}
SC_AgreeInvitedFactionRet ResultAnswer
CS_RefuseInvitedFaction {factionId}
SC_RefuseInvitedFactionRet ResultAnswer

// The player's own membership. typeId: his rank; dayMoney, dayRmb: donations on the day of dayTime.
CS_GetPlrFactionInfo
SC_GetPlrFactionInfoRet {
  result,
  info: {
    applyList: any,
    factionInfo: {factionId, typeId, time, point, lastPoint, dayMoney, dayRmb, dayTime, state: any}
  }
}

// deputy, elite: by player id. changeInfo: the change of the leader.
CS_GetFactionInfo
SC_GetFactionInfoRet {
  result,
  info: {
    id, name: text, desc: text, lv, exp, num, leaderId: PlayerId, deputy: [boolean], elite: [boolean], leaguer: [any],
    applyList: any, updateShopTime, shop: {},
    eventInfo: [{eventId, time, new: boolean, parameter: any}],
    changeInfo: {changeId: PlayerId, isChange: boolean, leaveTime, changeList: [{plrId, isOpen: boolean}]}
  }
}

CS_SetFactionDesc {desc: text}
SC_SetFactionDescRet ResultAnswer
CS_DonationFaction {money, rmb}
SC_DonationFactionRet ResultAnswer
CS_UpgradeFaction
SC_UpgradeFactionRet ResultAnswer
CS_UpdateFactionShop
SC_UpdateFactionShopRet ResultAnswer

// pos: a row of `Faction::Power`, 1 for the highest.
CS_SetFactionPos {id: PlayerId, pos}
SC_SetFactionPosRet ResultAnswer
CS_ExpelFaction {id: PlayerId}
SC_ExpelFactionRet ResultAnswer
CS_QuitFaction
SC_QuitFactionRet ResultAnswer
CS_FactionChange
SC_FactionChangeRet ResultAnswer
)";

}  // namespace kx::msgdefine
