#include "base/log.hpp"

#include "base/layer.hpp"
#include "http_fun.hpp"
#include "network/httpclient.hpp"

namespace kx::log {

static std::string withCallStack(std::string_view text, platform::Logger& logger) {
  return std::string(text) + "\n" + logger.callStack();
}

void write(Level level, std::string_view text) {
  platform::Logger* logger = Layer::current().services().logger;
  if (logger == nullptr) return;
  if (level == Level::Error)
    logger->log(level, "SCRIPT", withCallStack(text, *logger));
  else
    logger->log(level, "SCRIPT", text);
}

void report(const Value& plrId, const Value& plrName, const std::string& text) {
  const Services& services = Layer::current().services();
  if (services.logger == nullptr) return;
  const std::string line = withCallStack(text, *services.logger);
  services.logger->log(Level::Error, "SCRIPT", line);
  if (!services.webAddress || !plrId.isTrue()) return;
  const RecordRef form = record({{"plrId", plrId}, {"plrName", plrName}, {"wg_msg", line}});
  httpclient::sendHttpRequest(services.webAddress->ip, services.webAddress->port, "/addWGInfo", false,
                              http_fun::getUrlString(*form), false);
}

}  // namespace kx::log
