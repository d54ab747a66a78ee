#pragma once

#include "network/msghandler.hpp"

namespace kx::host {

/// Calls the routine of a message. If it throws, the error is logged and the result is false.
bool handleMessage(const msghandler::CMsgHandler& handler, Object& connection, const Value& name, const Value& msg);

}  // namespace kx::host
