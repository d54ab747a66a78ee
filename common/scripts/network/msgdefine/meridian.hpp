#pragma once

/// Meridians and acupoints, and the help of others in opening them.
namespace kx::msgdefine {

constexpr char kMeridian[] = R"(
// By meridian, then by acupoint: the needle and its value.
CS_SyncMeridian
SC_SyncMeridian [[{typeId, value}]]
CS_StartMeridian {id}
SC_StartMeridianRet ResultAnswer + {id}
// OpResult tells in its info which acupoint will be open, and when.
CS_OpenAcupoint {id}

// Others help to open an acupoint sooner. acuId: the acupoint; allTime: the whole time that it takes.
HelpRequest = {
  id, acuId, hType, time, allTime, endState, plrId, plrName: text, sex, lv,
  helpInfo: [{plrId, name: text, class, sex, lv, vip, isOnline: boolean, time, isThanks: boolean}]
}
CS_AskRequest
SC_RequestAcupointInfo [HelpRequest]
SC_UpdateAcupointInfo [HelpRequest]

// id: the acupoint; isEnd: the request ends.
CS_RequestAcupoint {id, isEnd: boolean}
SC_RequestAcupointRet ResultAnswer
CS_StopHelp
SC_StopHelpRet ResultAnswer
// id: the request.
CS_HelpAcupoint {id}
SC_HelpAcupointRet ResultAnswer
CS_AskSelfHelpInfo
SC_AnswerHelpInfo {id, oprTime, plrName: text}
CS_ThankSomebody {idx}
SC_ThankSomebodyRet ResultAnswer

// A help arrived; an opening ended; an acupoint changed; somebody else can be helped.
SC_AcuHelpSign
SC_AcuEndSign
SC_AcuStateSign
SC_AcuHelpElseSign
)";

}  // namespace kx::msgdefine
