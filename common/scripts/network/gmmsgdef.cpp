/*
 * Keeps the messages of the operators' tool as text in the template notation, grouped by subject,
 * and parses them on first use. The result goes to messagedef, which looks a message up by its id
 * and checks the payload against the template found. The names are the lookup keys, letter for
 * letter, so a change of spelling here, even of an irregular one, has to be made wherever the
 * message is sent or handled.
 */
#include "network/gmmsgdef.hpp"

#include "network/msgdefine/shared.hpp"

namespace kx::gmmsgdef {

// The // lines inside the literal belong to the string and reach the parser, unlike C++ comments.
// The literal ends at the first closing parenthesis followed by a double quote, so no line in it
// may contain that pair.
constexpr char kOperators[] = R"(
// limit: the operator's permissions.
GM_CS_Login {account: text, pw: text}
GM_SC_LoginRet {result, limit: [boolean]}

// pw: always empty, because stored passwords never leave the server.
GM_CS_GetGMList {}
GM_SC_GetGMListRet {result, data: [{_id: text, account: text, pw: text, limit: [boolean]}]}

GM_CS_AddGM {account: text, pw: text, limit: [boolean]}
GM_CS_SetGMLimit {_id: text, account: text, pw: text, limit: [boolean]}
GM_CS_ChangeGM_PW {account: text, pw: text}
GM_CS_DeleteGM {account: text}
// The response to the four requests above.
GM_SC_CommonRet {result}

// A message without a name has an empty record.
"" {}
)";

// Many payloads here are a bare value instead of a record. checkMsg compares such a payload by
// type alone: GM_CS_EnterIpSetOpen accepts true and false alike, and the content of an address or
// the range of a time isn't looked at.
constexpr char kServer[] = R"(
GM_CS_CloseServer
GM_SC_Heart [{count, num}]

// ipInfo, accountInfo: those who can log in while the server is closed.
GM_CS_EnterIpGet
GM_SC_EnterIpGetRet {isOpen: boolean, openServerTime, closeServerTime, ipInfo: any, accountInfo: any}
GM_CS_EnterIpSetOpen boolean
GM_CS_EnterSdkSetOpen boolean
GM_CS_EnterIpSetOpenTime number
GM_CS_EnterIpSetCloseTime number
GM_SC_EnterIpSetRet {result}
GM_CS_EnterIpAddIp text
GM_CS_EnterIpAddAccount text
GM_SC_EnterIpAddRet {result}
GM_CS_EnterIpDelIp text
GM_CS_EnterIpDelAccount text
GM_SC_EnterIDelRet {result}

// Whether accounts and characters can be created, and since when. isServerSdk: logins through the channels are open.
GM_CS_GeOpenConfig
GM_SC_GeOpenConfig {
  canCreateAccount: boolean, canAccountTime, canCreatePlayer: boolean, canPlayerTime, isServerSdk: boolean
}
GM_CS_OpenCreateAcc boolean
GM_CS_OpenCreatePlr boolean
GM_CS_SetOpenAccTimee number
GM_CS_SetOpenPlrTime number

// Creates test accounts.
GM_CS_ReadyAccount {num}
GM_SC_ReadyAccountRet [{account: text, pw: text}]

// An announcement: `times` times from startTime on, every `sec` seconds.
GM_CS_Broad {msg: text, startTime, times, sec}
GM_CS_BroadRet ResultAnswer
GM_CS_GetNoticeInfo
GM_CS_SetNoticeInfo {NoticeInfo: text}
GM_SC_SyncPlrNoticeInfo {result, NoticeInfo: text}
)";

// Nested lists are checked level by level, and checkTable falls back to element 1 of the template
// for an index that the template lacks. In GM_SC_GetPlrBagsInfoRet the field data[3][7].count is
// thus held against data[1][1].count.
constexpr char kPlayers[] = R"(
GM_CS_GetUser {plrId, plrName: text}
GM_SC_GetUserRet {
  result, data: {playerId, playerName: text, playerLv, cardId, vip, fight, loginTime, leaveTime}
}
// class: such as the blocked or the muted.
GM_CS_GetUserList {class}
GM_SC_UserListRet {
  class, result,
  data: [{
    playerId, playerName: text, playerLv, cardId, vip, fight, loginTime, leaveTime,
    blockedTime, blockedReason: text, shutupTime, shutupReason: text, result
  }]
}
// operationClass: such as blocking or muting; text: the reason; time: for how long.
GM_CS_SendUserOperation {plrId, plrName: text, operationClass, text: text, time}
GM_SC_CommonChangeUserRet {result}

GM_CS_GetPlrInfo {plrId, plrName: text}
GM_SC_GetOnlinePlrRet {result, data: {plrId, plrName: text, plrLv, accountId, vip, vipExp, money, rmb}}
GM_CS_GetPlrBagsInfo {plrId, plrName: text}
GM_SC_GetPlrBagsInfoRet {result, data: [[{id, typeId, name: text, count, lv, forgeLv}]]}

GM_CS_ChangeAttr {plrId, plrName: text, type, val}
GM_SC_ChangeAttrRet ResultAnswer
GM_CS_ChangeLv {plrId, plrName: text, changeType, itemId, newLv}
GM_CS_VipCharge {plrId, plrName: text, val}
GM_SC_ChangeUserRet {result}
GM_CS_AddItem {plrId, plrName: text, typeId: ItemId, num}
GM_SC_AddItemRet ResultAnswer
// To one player, or to all who match cond.
GM_CS_SendMail {plrId, plrName: text, msg: text, money, rmb, items: [number], cond: [[number]]}
GM_SC_SendMailRet ResultAnswer
)";

// GiftBag is a named part of both GM_CS_CreatGiftBag and GM_CS_GetGfitInfoByIdRet, so a change to
// it alters both messages. The request and the response of the charge log differ in types: account
// and payType are declared as text only in the response.
constexpr char kGiftsAndLogs[] = R"(
// limit: the conditions for the player; a field that ends in Cdt is the comparison operator for the value before it.
GiftBag = {
  giftBagName: text, giftBagType, startTime, endTime, xingYuan, yinBi, items: [number],
  limit: {
    playerLv, playerLvCdt, vipLv, vipLvCdt, registerTime, registerTimeCdt, lastLoginTime, lastLoginTimeCdt
  }
}
GM_CS_CreatGiftBag {giftBagId, keyNum, giftBagInfo: GiftBag}
GM_SC_CreatGiftBagRet {result, flag, giftId, cdKey: [text]}
GM_CS_GetGfitInfoById {id}
GM_CS_GetGfitInfoByIdRet {
  flag, allGift: [{_id, firstId: text, keyNum, giftInfo: GiftBag, useInfo: [[{cdKey: text, getGiftBagTime}]]}]
}

// val: the change; now: the new value.
GM_CS_GetGMLog {plrId, plrName: text, startTime, endTime, cond1, cond2}
GM_SC_GetGMLogRet {
  result, data: [{id, name: text, time, type, reason, val, now, changeId, changeName: text, itemName: text}]
}
GM_CS_GetChargeLog {
  plrId, plrName: text, account, orderId: text, customId: text, money: text, payType, logType, startTime, endTime
}
GM_SC_GetChargeLogRet {
  result,
  data: [{
    id, name: text, account: text, orderId: text, customId: text, money: text, payType: text, logType, time
  }]
}
)";

// A text takes effect only if it is listed here. kShared also goes into the catalogue of
// msgdefine, which templateOf searches before this one.
constexpr std::string_view kTexts[] = {msgdefine::kShared, kOperators, kServer, kPlayers, kGiftsAndLogs};

// The first call initialises the local static, even if several threads make it at once; later
// calls return the same object. If parse throws, the next call tries again.
const msgtemplate::Templates& templates() {
  static const msgtemplate::Templates kMade = msgtemplate::parse(kTexts);
  return kMade;
}

}  // namespace kx::gmmsgdef
