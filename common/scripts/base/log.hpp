#pragma once

#include "base/format.hpp"
#include "base/value.hpp"
#include "platform/services.hpp"

/// The layer's log lines, on the host logger's channel "SCRIPT". A format is filled with its arguments; a text that is
/// formatted already, or comes from outside, is written as it is.
namespace kx::log {

using Level = platform::Logger::Level;

/// Errors carry the call stack.
void write(Level level, std::string_view text);

void info(const std::same_as<std::string> auto& text) { write(Level::Info, text); }
void warn(const std::same_as<std::string> auto& text) { write(Level::Warning, text); }
void error(const std::same_as<std::string> auto& text) { write(Level::Error, text); }
void must(const std::same_as<std::string> auto& text) { write(Level::Must, text); }

template <class... Args>
void info(Format format, const Args&... args) {
  info(formatText(format, args...));
}
template <class... Args>
void warn(Format format, const Args&... args) {
  warn(formatText(format, args...));
}
template <class... Args>
void error(Format format, const Args&... args) {
  error(formatText(format, args...));
}
template <class... Args>
void must(Format format, const Args&... args) {
  must(formatText(format, args...));
}

/// An error line that the game server also reports to its own web service as a player's suspicious action.
void report(const Value& plrId, const Value& plrName, const std::string& text);
void send(const Value& plrId, const Value& plrName, const std::same_as<std::string> auto& text) {
  report(plrId, plrName, text);
}
template <class... Args>
void send(const Value& plrId, const Value& plrName, Format format, const Args&... args) {
  report(plrId, plrName, formatText(format, args...));
}

}  // namespace kx::log
