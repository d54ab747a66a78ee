#pragma once

#include "base/format.hpp"
#include "base/value.hpp"
#include "platform/services.hpp"

/// The layer's log lines, on the host logger's channel "SCRIPT". The texts that a line quotes may come from anybody: they
/// stay on the line and are cut short. Of warnings and errors that come in crowds, each second has some of every kind.
namespace kx::log {

using Level = platform::Logger::Level;

/// Writes a text of our own as it is, also one of many lines. Errors carry the call stack.
void write(Level level, std::string_view text);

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

/// Whether a line of this kind may still be written.
bool isHeard(Level level, Format kind);

template <class... Args>
void line(Level level, Format format, const Args&... args) {
  if (isHeard(level, format)) write(level, formatText(format, asArgument(args)...));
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

// A text that is formatted already.
void info(const std::same_as<std::string> auto& text) { info("%s", text); }
void warn(const std::same_as<std::string> auto& text) { warn("%s", text); }
void error(const std::same_as<std::string> auto& text) { error("%s", text); }
void must(const std::same_as<std::string> auto& text) { must("%s", text); }

/// An error line that the game server also reports to its own web service as a player's suspicious action.
void report(const Value& plrId, const Value& plrName, const std::string& text);
void send(const Value& plrId, const Value& plrName, const std::same_as<std::string> auto& text) {
  report(plrId, plrName, quote(text));
}
template <class... Args>
void send(const Value& plrId, const Value& plrName, Format format, const Args&... args) {
  report(plrId, plrName, formatText(format, asArgument(args)...));
}

}  // namespace kx::log
