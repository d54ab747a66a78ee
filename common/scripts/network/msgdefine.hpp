#pragma once

#include "network/msgtemplate.hpp"

/// The messages between client and server: msgdefine/ has a file for each feature, written as msgtemplate.hpp says.
///
/// A name is its message's only identifier, letter for letter, whatever its spelling. `CS_` goes to the server and
/// `SC_` to the client, and `Ret` marks an answer.
///
/// Some words mean the same everywhere: `result` is a code of `OpResult`, `class` and `menpaiId` a sect, `fight` the
/// fighting power, `altarBuff` whether each altar's buff is held. A time is in seconds since the epoch. What another
/// number stands for is its type, unless its name says it; the types are in msgdefine/shared.hpp. A kind or a state
/// without one is the host's own.
namespace kx::msgdefine {

const msgtemplate::Templates& templates();

}  // namespace kx::msgdefine
