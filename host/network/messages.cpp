/*
 * Confines a standard exception to the message that caused it: the caller sees the same false as
 * for a handler whose result isn't true.
 */
#include "host/network/messages.hpp"

#include "base/log.hpp"

namespace kx::host {

bool handleMessage(const msghandler::CMsgHandler& handler, Object& connection, const Value& name, const Value& msg) {
  try {
    return handler.processMessage(connection, name, msg).isTrue();
  } catch (const std::exception& error) {
    log::error(log::About(textOf(name)), "消息[%s]的处理函数出错：%s", textOf(name), error.what());
    return false;
  }
}

}  // namespace kx::host
