#pragma once

#include "base/format.hpp"
#include "base/value.hpp"
#include "platform/services.hpp"

#include <source_location>
#include <typeinfo>

/// The layer's log, on the host logger's channel "SCRIPT". Arguments are untrusted: line breaks are replaced and long
/// texts truncated, which prevents log forging. Warnings and errors are rate-limited by kind.
namespace kx::log {

using Level = platform::Logger::Level;

/// How much of a line the rate limit lets through.
enum class Detail { None, Text, CallStack };

/// Writes a trusted text unchanged; it can have several lines.
void write(Level level, std::string_view text, Detail detail = Detail::Text);

/// Makes an untrusted text safe to log: one line, truncated.
std::string sanitise(std::string_view text);
template <class T>
const T& asArgument(const T& argument) {
  return argument;
}
template <std::convertible_to<std::string_view> T>
std::string asArgument(const T& argument) {
  return sanitise(argument);
}

/// What a line is counted by for the rate limit: its format, or the source location if the caller has formatted it.
struct Kind {
  const char* text;              // the format, or the source file
  std::uint_least32_t line = 0;  // in the source file
  std::string about{};           // see `About`
  friend bool operator==(const Kind&, const Kind&) = default;
};
/// Counts a line and returns how much of it to write.
Detail limit(Level level, const Kind& kind);

/// What a line is about, where one format serves many: lines about something else are counted separately, so that a
/// frequent error can't hide a rare one. Never what a peer can choose, such as the name of an invalid message: with all
/// of them, he could fill the disk.
///
///   log::error(log::About(module), "kx_module of '%s' has failed: %s", module, error.what());
struct About {
  explicit About(std::string what = {}) : name(std::move(what)) {}
  explicit About(const std::type_info& type);
  std::string name;
};

template <class... Args>
void line(Level level, const About& about, Format format, const Args&... args) {
  if (const Detail detail = limit(level, {format.text().data(), 0, about.name}); detail != Detail::None)
    write(level, formatText(format, asArgument(args)...), detail);
}
template <class... Args>
void line(Level level, Format format, const Args&... args) {
  line(level, About(), format, args...);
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
void error(const About& about, Format format, const Args&... args) {
  line(Level::Error, about, format, args...);
}
template <class... Args>
void must(Format format, const Args&... args) {
  line(Level::Must, format, args...);
}

/// A text that the caller has formatted, with the caller's source location.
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

/// Logs an error and reports it to the game server's web service as a player's suspicious action. Reports are
/// rate-limited by player, so that one player can't suppress those about others. Defined in network/report.cpp.
void report(const Value& plrId, const Value& plrName, const std::string& text, Detail detail);
Detail limitReport(const Value& plrId, const Kind& kind);
inline void send(const Value& plrId, const Value& plrName, const Formatted& formatted) {
  if (const Detail detail = limitReport(plrId, formatted.kind); detail != Detail::None)
    report(plrId, plrName, sanitise(formatted.text), detail);
}
template <class... Args>
void send(const Value& plrId, const Value& plrName, Format format, const Args&... args) {
  if (const Detail detail = limitReport(plrId, {format.text().data()}); detail != Detail::None)
    report(plrId, plrName, formatText(format, asArgument(args)...), detail);
}

}  // namespace kx::log
