#pragma once

#include "network/msgtemplate.hpp"

/// The messages between client and server: msgdefine/ has a file for each feature, in the syntax of msgtemplate.hpp.
///
/// A message is identified by its name alone, so misspelt names stay as they are. `CS_` goes to the server, `SC_` to
/// the client, and `Ret` marks a response.
///
/// Some fields mean the same everywhere: `result` is a code of `OpResult`, `typeId` the row of an item, kung fu or
/// skill, `class` and `menpaiId` a sect, `fight` the fighting power, `altarBuff` whether each altar's buff is held.
/// Times are in seconds since the epoch.
namespace kx::msgdefine {

const msgtemplate::Templates& templates();

}  // namespace kx::msgdefine
