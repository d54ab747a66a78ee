#include "base/log.hpp"

#include "base/layer.hpp"
#include "base/text.hpp"

#include <boost/core/demangle.hpp>
#include <boost/unordered/unordered_flat_map.hpp>

#include <chrono>

namespace kx::log {

/// Peers can cause any number of warnings and errors. Each kind, and the reports about each player, are limited to a
/// burst of `kMaxBurst` lines and then one line per second.
constexpr int kMaxBurst = 200;
constexpr std::size_t kMaxPlayers = 10'000;  // with a counter
constexpr std::size_t kMaxTextSize = 1000;

/// A leaky bucket.
struct RateCounter {
  std::chrono::seconds second{};  // of the last line
  std::int64_t count = 0;         // drops by one per second
  int suppressed = 0;
  int written = 0;  // since the last suppressed line

  /// Only the first line of a second gets a call stack.
  Detail add() {
    using namespace std::chrono;
    const auto before = std::exchange(second, duration_cast<seconds>(steady_clock::now().time_since_epoch()));
    count = std::max<std::int64_t>(count - (second - before).count(), 0);
    if (count == kMaxBurst) return Detail::None;
    ++count;
    return second == before ? Detail::Text : Detail::CallStack;
  }
};

struct KindHash {
  std::size_t operator()(const Kind& kind) const {
    return std::hash<const char*>()(kind.text) + kind.line + std::hash<std::string>()(kind.about);
  }
};

struct RateCounters {
  boost::unordered_flat_map<Kind, RateCounter, KindHash> byKind;
  boost::unordered_flat_map<std::string, RateCounter> byPlayer;
};

About::About(const std::type_info& type) : name(boost::core::demangle(type.name())) {}

std::string sanitise(std::string_view text) { return oneLine(text, kMaxTextSize); }

/// Counts a line. Says when suppression begins, and afterwards how many lines are missing. A lasting flood has a
/// few lines between the suppressed ones, after which suppression doesn't begin anew.
static Detail count(RateCounter& counter, const Kind& kind) {
  const auto tell = [&](const std::string& what) {
    const std::string name = kind.line == 0 ? kind.text : formatText("%s:%d", kind.text, kind.line);
    write(Level::Warning, what + ": " + name + (kind.about.empty() ? "" : " (" + kind.about + ")"));
  };
  const Detail detail = counter.add();
  if (detail == Detail::None) {
    constexpr int kFew = 10;
    if (counter.suppressed++ == 0 && counter.written > kFew) tell("from now on, only one line per second is written");
    counter.written = 0;
  } else {
    if (counter.suppressed > 0) tell(formatText("%d more lines were suppressed", counter.suppressed));
    counter.suppressed = 0;
    ++counter.written;
  }
  return detail;
}

Detail limit(Level level, const Kind& kind) {
  if (level != Level::Warning && level != Level::Error) return Detail::Text;
  const Detail detail = count(state<RateCounters>().byKind[kind], kind);
  return level == Level::Error ? detail : std::min(detail, Detail::Text);
}

Detail limitReport(const Value& plrId, const Kind& kind) {
  if (!plrId.isTrue()) return limit(Level::Error, kind);
  auto& players = state<RateCounters>().byPlayer;
  if (players.size() >= kMaxPlayers) players.clear();
  const std::string id = textOf(plrId);
  if (count(players[id], {"reports about player", 0, sanitise(id)}) == Detail::None) return Detail::None;
  return std::max(state<RateCounters>().byKind[kind].add(), Detail::Text);
}

void line(Level level, const Formatted& formatted) {
  if (const Detail detail = limit(level, formatted.kind); detail != Detail::None)
    write(level, sanitise(formatted.text), detail);
}

void write(Level level, std::string_view text, Detail detail) {
  platform::Logger* logger = Layer::current().services().logger;
  if (logger == nullptr) return;
  if (detail == Detail::CallStack)
    logger->log(level, "SCRIPT", std::string(text) + "\n" + logger->callStack());
  else
    logger->log(level, "SCRIPT", text);
}

}  // namespace kx::log
