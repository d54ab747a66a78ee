#pragma once

/// Logging in, creating a character, leaving; and what belongs to no feature.
namespace kx::msgdefine {

constexpr char kAccount[] = R"(
Login {
  userName: text, password: text, serverId, channel: ChannelType, platform: Platform,
  udid: text, manu: text, model: text, sys: text, ver: text
}
// password: only a credential that the server has just made, never one that it keeps.
LoginRet ResultAnswer + {accountId, userName: text, password: text}

// After a lost connection.
CS_ReConnect {userName: text, password: text, serverId, channel: ChannelType, platform: Platform, udid: text}
SC_ReConnectRet {result}

CheckName text
CheckNameRet ResultAnswer

// isCreate: a step of the character's creation, for the server's records.
CS_RecordCreate {isCreate}

// LoginPlayerRet answers both, when the character is created or loaded.
CreatePlayer {playerName: text, class, sex, serverId, channel: ChannelType, platform: Platform, udid: text}
CS_RequestPlayer {serverId, channel: ChannelType, platform: Platform, udid: text}
LoginPlayerRet ResultAnswer

// The client is to load its player again.
SC_ReLoadPlayer

LeaveGame
LeaveGameRet ResultAnswer + {tip: [text]}

CS_GetServerTime
SC_RecvServerTime number

// The result of an operation that has no answer of its own.
OpResult ResultAnswer

// A reserved name.
Debug
)";

}  // namespace kx::msgdefine
