#pragma once

#include "network/msgtemplate.hpp"

/// The messages between client and server. msgdefine/ has a file per feature, in the format of msgtemplate.hpp.
///
/// Peers identify a message by its name, so names keep their misspellings. `CS_` goes to the server, `SC_` to the
/// client; `Ret` marks a response.
///
/// Some fields mean the same everywhere: `result` is a code of `OpResult`, `class` and `menpaiId` a sect, `fight` the
/// fighting power, `altarBuff` whether the player holds the buff of each altar. Times are in seconds since the epoch.
/// Other numbers have a type from msgdefine/shared.hpp, unless their name explains them. Kinds and states without a
/// type are defined by the host.
namespace kx::msgdefine {

const msgtemplate::Templates& templates();

/// Throws if no message has this name.
void requireMessage(std::string_view name);

}  // namespace kx::msgdefine
