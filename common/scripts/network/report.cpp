#include "base/layer.hpp"
#include "base/log.hpp"
#include "http_fun.hpp"
#include "network/httpclient.hpp"

namespace kx::log {

void report(const Value& plrId, const Value& plrName, const std::string& text) {
  const Services& services = Layer::current().services();
  if (services.logger == nullptr) return;
  const std::string line = text + "\n" + services.logger->callStack();
  services.logger->log(Level::Error, "SCRIPT", line);
  if (!services.webAddress || !plrId.isTrue()) return;
  const RecordRef form = record({{"plrId", plrId}, {"plrName", plrName}, {"wg_msg", line}});
  httpclient::sendHttpRequest(services.webAddress->ip, services.webAddress->port, "/addWGInfo", false,
                              http_fun::getUrlString(*form), false);
}

}  // namespace kx::log
