#include "base/log.hpp"

#include "base/layer.hpp"
#include "base/text.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <chrono>

namespace kx::log {

/// More of a kind in one second are counted instead of written. Peers can cause warnings and errors as they like.
constexpr int kMostASecond = 200;
constexpr std::size_t kLongestQuote = 1000;

struct Crowd {
  std::chrono::seconds second{};
  int lines = 0;
};

struct KindHash {
  std::size_t operator()(const Kind& kind) const { return std::hash<const char*>()(kind.text) + kind.line; }
};

struct Crowds {
  boost::unordered_flat_map<Kind, Crowd, KindHash> byKind;
};

std::string quote(std::string_view text) { return oneLine(text, kLongestQuote); }

bool isHeard(Level level, const Kind& kind) {
  if (level != Level::Warning && level != Level::Error) return true;
  using namespace std::chrono;
  const auto second = duration_cast<seconds>(steady_clock::now().time_since_epoch());
  Crowd& crowd = state<Crowds>().byKind[kind];
  if (crowd.second != second) {
    const int unheard = std::exchange(crowd, {second}).lines - kMostASecond;
    const std::string name = kind.line == 0 ? kind.text : formatText("%s:%d", kind.text, kind.line);
    if (unheard > 0) write(Level::Warning, formatText("%d more lines came at once: %s", unheard, name));
  }
  return ++crowd.lines <= kMostASecond;
}

void line(Level level, const Formatted& formatted) {
  if (isHeard(level, formatted.kind)) write(level, quote(formatted.text));
}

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

}  // namespace kx::log
