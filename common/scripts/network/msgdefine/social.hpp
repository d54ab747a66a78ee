/*
 * Defines, as text for `msgtemplate::parse`, what players send each other: a chat line or friend
 * request carries a `PlayerBrief` plus its own fields, and mail travels as `MailRecord`, in a list
 * or singly. `PlayerBrief`, `PlayerId` and `ResultAnswer` have to be parsed before this text.
 */
#pragma once

/// Chat, friends and mail.
namespace kx::msgdefine {

// Joined records can't share a field name. `PlayerBrief` already brings id, name, class, sex, lv,
// fight and altarBuff, so another `name` in the braces after it would fail as a duplicate.
// `[[any]]` nests numbered entries: position 1 holds a record whose own position 1 is "ALL".
constexpr char kSocial[] = R"(
// channel: the chat channel, not a `ChannelType`; toName: the recipient of a private message.
CS_ChatMsg {channel, msg: text, toName: text}
// The sender, the text, and an optional attachment: a battle report, or a request to share or to help. fightType: as in
// SC_ShareFightRet.
SC_ChatMsgRet PlayerBrief + {
  channel, msg: text, toName: text,
  isShareFight: boolean, fightIdx, fightType, isShare: boolean, isHelp: boolean, npcId, parameter: any
}
// A scrolling announcement.
SC_Marquee {msg: text}

// One list per kind.
SC_SyncFriends [[any]]
SC_FriendOnline {id: PlayerId}
SC_FriendOffline {id: PlayerId}

CS_SearchFriend {id: PlayerId, name: text}
SC_SearchFriendRet [PlayerBrief]
CS_RecommendFriend
SC_RecommendFriendRet [PlayerBrief]

// The other player confirms or declines a request, or all of them.
CS_AddFriend {id: PlayerId, name: text}
SC_AddFriendRet ResultAnswer
SC_AddFriendConfirm PlayerBrief + {factionName: text, isOnline: boolean, leaveTime}
CS_AddFriendConfirmRet {id: PlayerId, result}
CS_AddFriendAllConfirmRet {result}

CS_DelFriend {id: PlayerId}
SC_DelFriendRet {id: PlayerId, result}
CS_AddBlackFriend {id: PlayerId}
SC_AddBlackFriendRet ResultAnswer
CS_DelBlackFriend {id: PlayerId}
SC_DelBlackFriendRet {id: PlayerId, result}

// prize: the attachment.
MailRecord = {
  id, mailType, doType, title: text, msg: text, senderId: PlayerId, senderName: text, time, isRead: boolean, prize: any
}
SC_SyncMailInfo [MailRecord]
SC_AddMailRet {info: MailRecord}
CS_ReadMail {id}
SC_ReadMailRet {id}
CS_DelMail {id}
SC_DelMailRet {id}
CS_GetMailPrize {id}
SC_GetMailPrizeRet {id, result}
)";

}  // namespace kx::msgdefine
