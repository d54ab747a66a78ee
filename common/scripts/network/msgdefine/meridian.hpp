/*
 * Opens acupoints and lets other players speed this up. A player publishes a HelpRequest with
 * CS_RequestAcupoint, others answer it by its id, and he thanks a helper by the position in
 * helpInfo. The notifications have no content, so the client has to ask for the new state.
 */
#pragma once

/// Meridians and acupoints, and the help of others in opening them.
namespace kx::msgdefine {

// id is a meridian, an acupoint or a help request, depending on the message. A request with time
// 1000 and allTime 600 ends at 1600.
constexpr char kMeridian[] = R"(
// By meridian, then by acupoint: the needle and its value. Without a value, it has that of its row.
CS_SyncMeridian
SC_SyncMeridian [[{typeId: ItemId, value}]]
CS_StartMeridian {id: MeridianId}
SC_StartMeridianRet ResultAnswer + {id: MeridianId}
// The response is OpResult; its info is the acupoint and the time when it will be open.
CS_OpenAcupoint {id: AcupointId}

// An acupoint that is being opened; others can help to open it sooner. time: the start; allTime: the total duration.
HelpRequest = {
  id, acuId: AcupointId, hType, time, allTime, endState, plrId, plrName: text, sex, lv,
  helpInfo: [{plrId, name: text, class, sex, lv, vip, isOnline: boolean, time, isThanks: boolean}]
}
CS_AskRequest
SC_RequestAcupointInfo [HelpRequest]
SC_UpdateAcupointInfo [HelpRequest]

// isEnd: ends the request instead of starting it.
CS_RequestAcupoint {id: AcupointId, isEnd: boolean}
SC_RequestAcupointRet ResultAnswer
CS_StopHelp
SC_StopHelpRet ResultAnswer
// id: the request; idx: the position in its helpInfo.
CS_HelpAcupoint {id}
SC_HelpAcupointRet ResultAnswer
CS_AskSelfHelpInfo
SC_AnswerHelpInfo {id, oprTime, plrName: text}
CS_ThankSomebody {idx}
SC_ThankSomebodyRet ResultAnswer

// Notifications: help has arrived; an acupoint is open; an acupoint has changed; another player needs help.
SC_AcuHelpSign
SC_AcuEndSign
SC_AcuStateSign
SC_AcuHelpElseSign
)";

}  // namespace kx::msgdefine
