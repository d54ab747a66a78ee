#pragma once

#include "base/error.hpp"
#include "base/format.hpp"
#include "base/i18n.hpp"

#include <span>

/// Placeholders, "%s", in the texts of rows.
namespace kx::settings {

/// Whether a text contains anything like a placeholder, such as "%s", "%d" or "%%", which players mustn't see.
bool hasPlaceholders(std::string_view text);

/// The number of placeholders. Any other "%" throws, since clients fill in texts with their own code.
std::size_t countPlaceholders(std::string_view text);
/// Throws if there are more placeholders than values.
void checkPlaceholders(std::string_view text, std::size_t values);
/// Replaces the placeholders with values. A "%s" in a value, such as a player's name, is kept.
std::string fillPlaceholders(std::string text, std::span<const std::string> values);

/// Fills in a format, in which "%%" is a per-cent sign. If the values don't match, the format stays as it is, and the
/// check for unfilled placeholders reports it.
template <class... Values>
void fill(Text& format, const Values&... values) try {
  format.shown = fillIn(format.shown, values...);
} catch (const Error&) {}

/// Throws if the format can't be filled in with values like these.
void checkFormat(std::string_view format, std::initializer_list<Argument> examples);

}  // namespace kx::settings
