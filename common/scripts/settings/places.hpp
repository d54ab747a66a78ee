#pragma once

#include "base/error.hpp"
#include "base/format.hpp"
#include "base/i18n.hpp"

#include <span>

/// The places that rows leave in their texts for values: "%s".
namespace kx::settings {

/// Whether something is left in a text that a player would take for a mistake.
bool hasPlaces(std::string_view text);

/// How many a text has. Clients fill it in, each in its own way, so any other "%" is an error.
std::size_t countPlaces(std::string_view text);
/// An error for more places than values.
void checkPlaces(std::string_view text, std::size_t values);
/// Puts values into a text's places. They aren't looked at again: a name may hold a "%s".
std::string fillPlaces(std::string text, std::span<const std::string> values);

/// Fills in a format, which writes a per-cent sign as "%%". One that wants other values stays as it is, and stops the
/// start once all rows are made.
template <class... Values>
void fill(Text& format, const Values&... values) try {
  format.shown = fillIn(format.shown, values...);
} catch (const Error&) {
}

/// An error for a format that wants other values than such.
void checkFormat(std::string_view format, std::initializer_list<Argument> examples);

}  // namespace kx::settings
