#include "base/log.hpp"

#include "base/layer.hpp"
#include "base/text.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <chrono>

namespace kx::log {

/// Peers can cause warnings and errors as they like. So many of a kind are written at once, and then one a second. The
/// same goes for the reports about a player.
constexpr int kMostAtOnce = 200;
constexpr std::size_t kMostPlayers = 10'000;  // whose reports are counted
constexpr std::size_t kLongestQuote = 1000;

struct Crowd {
  std::chrono::seconds second{};  // of the last one
  std::int64_t count = 0;         // one less each second
  int unheard = 0;

  /// Only the first of a second has a call stack.
  Room add() {
    using namespace std::chrono;
    const auto before = std::exchange(second, duration_cast<seconds>(steady_clock::now().time_since_epoch()));
    count = std::max<std::int64_t>(count - (second - before).count(), 0);
    if (count == kMostAtOnce) return Room::None;
    ++count;
    return second == before ? Room::Text : Room::CallStack;
  }
};

struct KindHash {
  std::size_t operator()(const Kind& kind) const { return std::hash<const char*>()(kind.text) + kind.line; }
};

struct Crowds {
  boost::unordered_flat_map<Kind, Crowd, KindHash> byKind;
  boost::unordered_flat_map<std::string, Crowd> byPlayer;
};

std::string quote(std::string_view text) { return oneLine(text, kLongestQuote); }

Room roomFor(Level level, const Kind& kind) {
  if (level != Level::Warning && level != Level::Error) return Room::Text;
  Crowd& crowd = state<Crowds>().byKind[kind];
  const Room room = crowd.add();
  if (room == Room::None) {
    ++crowd.unheard;
  } else if (const int unheard = std::exchange(crowd.unheard, 0); unheard > 0) {
    const std::string name = kind.line == 0 ? kind.text : formatText("%s:%d", kind.text, kind.line);
    write(Level::Warning, formatText("%d more lines came at once: %s", unheard, name));
  }
  return level == Level::Error ? room : std::min(room, Room::Text);
}

Room roomForReport(const Value& plrId, const Kind& kind) {
  if (!plrId.isTrue()) return roomFor(Level::Error, kind);
  auto& players = state<Crowds>().byPlayer;
  if (players.size() >= kMostPlayers) players.clear();
  if (players[textOf(plrId)].add() == Room::None) return Room::None;
  return std::max(state<Crowds>().byKind[kind].add(), Room::Text);
}

void line(Level level, const Formatted& formatted) {
  if (const Room room = roomFor(level, formatted.kind); room != Room::None) write(level, quote(formatted.text), room);
}

void write(Level level, std::string_view text, Room room) {
  platform::Logger* logger = Layer::current().services().logger;
  if (logger == nullptr) return;
  if (room == Room::CallStack)
    logger->log(level, "SCRIPT", std::string(text) + "\n" + logger->callStack());
  else
    logger->log(level, "SCRIPT", text);
}

}  // namespace kx::log
