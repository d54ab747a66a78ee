/*
 * Writes an error to the log and then, if the host has a logger and a web address and the player
 * id is set, sends it to the web server with the call stack.
 */
#include "base/layer.hpp"
#include "base/log.hpp"
#include "http_fun.hpp"
#include "network/httpclient.hpp"

namespace kx::log {

void report(const Value& plrId, const Value& plrName, const std::string& text, Detail detail) {
  // Comes before the checks, so the error is logged even when nothing can be sent.
  write(Level::Error, text, detail);
  const Services& services = Layer::current().services();
  if (services.logger == nullptr || !services.webAddress || !plrId.isTrue()) return;
  const std::string message = text + "\n" + services.logger->callStack();
  const RecordRef form = record({{"plrId", plrId}, {"plrName", plrName}, {"wg_msg", message}});
  httpclient::sendHttpRequest(services.webAddress->ip, services.webAddress->port, "/addWGInfo", false,
                              http_fun::getUrlString(*form), false);
}

}  // namespace kx::log
