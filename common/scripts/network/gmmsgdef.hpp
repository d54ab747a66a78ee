#pragma once

#include "network/msgtemplate.hpp"

/// The messages between the server and the operators' tool. `GM_CS_` goes to the server, `GM_SC_` to the tool; the
/// responses `GM_CS_BroadRet` and `GM_CS_GetGfitInfoByIdRet` go to the tool despite their names.
namespace kx::gmmsgdef {

const msgtemplate::Templates& templates();

}  // namespace kx::gmmsgdef
