#pragma once

#include "base/format.hpp"
#include "base/value.hpp"
#include "platform/services.hpp"

#include <source_location>

/// The layer's log lines, on the host logger's channel "SCRIPT". The texts that a line quotes may come from anybody:
/// they stay on the line and are cut short. Of warnings and errors that come in crowds, some of every kind are written.
namespace kx::log {

using Level = platform::Logger::Level;

/// What the log has room for. In a crowd of errors few have their call stacks.
enum class Room { None, Text, CallStack };

/// Writes a text of our own as it is, also one of many lines.
void write(Level level, std::string_view text, Room room = Room::Text);

/// A text as a line quotes it.
std::string quote(std::string_view text);
template <class T>
const T& asArgument(const T& argument) {
  return argument;
}
template <std::convertible_to<std::string_view> T>
std::string asArgument(const T& argument) {
  return quote(argument);
}

/// Lines of one format are of one kind, and so are those that one place in the code has formatted itself.
struct Kind {
  const char* text;
  std::uint_least32_t line = 0;  // the text is a file then
  friend bool operator==(const Kind&, const Kind&) = default;
};
/// For one more line of this kind.
Room roomFor(Level level, const Kind& kind);

template <class... Args>
void line(Level level, Format format, const Args&... args) {
  if (const Room room = roomFor(level, {format.text().data()}); room != Room::None)
    write(level, formatText(format, asArgument(args)...), room);
}

template <class... Args>
void info(Format format, const Args&... args) {
  line(Level::Info, format, args...);
}
template <class... Args>
void warn(Format format, const Args&... args) {
  line(Level::Warning, format, args...);
}
template <class... Args>
void error(Format format, const Args&... args) {
  line(Level::Error, format, args...);
}
template <class... Args>
void must(Format format, const Args&... args) {
  line(Level::Must, format, args...);
}

/// A text that is formatted already, and where.
struct Formatted {
  Formatted(const std::same_as<std::string> auto& line, std::source_location from = std::source_location::current())
      : text(line), kind{from.file_name(), from.line()} {}

  const std::string& text;
  Kind kind;
};
void line(Level level, const Formatted& formatted);
inline void info(const Formatted& formatted) { line(Level::Info, formatted); }
inline void warn(const Formatted& formatted) { line(Level::Warning, formatted); }
inline void error(const Formatted& formatted) { line(Level::Error, formatted); }
inline void must(const Formatted& formatted) { line(Level::Must, formatted); }

/// An error line that the game server also reports to its own web service as a player's suspicious action. One player's
/// crowd leaves the reports about all others their room.
void report(const Value& plrId, const Value& plrName, const std::string& text, Room room);
Room roomForReport(const Value& plrId, const Kind& kind);
inline void send(const Value& plrId, const Value& plrName, const Formatted& formatted) {
  if (const Room room = roomForReport(plrId, formatted.kind); room != Room::None)
    report(plrId, plrName, quote(formatted.text), room);
}
template <class... Args>
void send(const Value& plrId, const Value& plrName, Format format, const Args&... args) {
  if (const Room room = roomForReport(plrId, {format.text().data()}); room != Room::None)
    report(plrId, plrName, formatText(format, asArgument(args)...), room);
}

}  // namespace kx::log
