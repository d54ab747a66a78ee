#pragma once

#include "network/msgtemplate.hpp"

/// The messages between client and server: msgdefine/ has a file for each feature, written as msgtemplate.hpp says.
///
/// A name is its message's only identifier, letter for letter, whatever its spelling. `CS_` goes to the server and
/// `SC_` to the client, and `Ret` marks an answer.
///
/// Some words mean the same everywhere: `result` is a code of `OpResult`, `typeId` the item, kung fu or skill that an
/// entry stands for, `class` and `menpaiId` a sect, `fight` the fighting power, `altarBuff` whether each altar's buff
/// is held. A time is in seconds since the epoch.
namespace kx::msgdefine {

const msgtemplate::Templates& templates();

}  // namespace kx::msgdefine
