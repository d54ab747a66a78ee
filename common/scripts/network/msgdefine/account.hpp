/*
 * Carries a session from login to logout. After LoginRet the client sends CreatePlayer or
 * CS_RequestPlayer, and LoginPlayerRet answers either. The password of LoginRet has to be kept by
 * the client, since CS_ReConnect must present it after a lost connection.
 */
#pragma once

/// Login, creating a character, logout, and general messages.
namespace kx::msgdefine {

// The raw string ends at the first closing parenthesis that is followed directly by a double
// quote, so neither a template nor a remark may contain that pair. The remarks are part of the
// constant's text.
constexpr char kAccount[] = R"(
// password: the token of the distribution channel.
Login {
  userName: text, password: text, serverId, channel: ChannelType, platform: Platform,
  udid: text, manu: text, model: text, sys: text, ver: text
}
// password: a newly generated one for CS_ReConnect, never a stored one.
LoginRet ResultAnswer + {accountId, userName: text, password: text}

// After a lost connection.
CS_ReConnect {userName: text, password: text, serverId, channel: ChannelType, platform: Platform, udid: text}
SC_ReConnectRet {result}

CheckName text
CheckNameRet ResultAnswer

// isCreate: the step of creating a character that the player has reached, for statistics.
CS_RecordCreate {isCreate}

// Both are answered with LoginPlayerRet once the character is created or loaded.
CreatePlayer {playerName: text, class, sex, serverId, channel: ChannelType, platform: Platform, udid: text}
CS_RequestPlayer {serverId, channel: ChannelType, platform: Platform, udid: text}
LoginPlayerRet ResultAnswer

// Tells the client to reload its player.
SC_ReLoadPlayer

LeaveGame
LeaveGameRet ResultAnswer + {tip: [text]}

CS_GetServerTime
SC_RecvServerTime number

// The response to operations without their own. It can also refuse any other request, in place of its response.
OpResult ResultAnswer

// A reserved name.
Debug
)";

}  // namespace kx::msgdefine
