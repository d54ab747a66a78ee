/*
 * Detects, counts and fills the "%s" placeholders in row texts. Counting is strict and throws at
 * any other "%", while filling tolerates too few or too many values. Mismatches therefore have to
 * be caught by the checks, not by the filling.
 */
#include "settings/placeholders.hpp"

#include "base/convert.hpp"

#include <fmt/core.h>

#include <cctype>

namespace kx::settings {

bool hasPlaceholders(std::string_view text) {
  // Stops before the last character, so text[at + 1] exists. For an empty text, size() - 1 wraps
  // round to npos, which find returned too, and the loop doesn't run.
  for (std::size_t at = text.find('%'); at < text.size() - 1; at = text.find('%', at + 1))
    if (text[at + 1] == '%' || std::isalnum(static_cast<unsigned char>(text[at + 1]))) return true;
  return false;
}

std::size_t countPlaceholders(std::string_view text) {
  std::size_t count = 0;
  for (std::size_t at = 0; (at = text.find('%', at)) != std::string_view::npos; ++at, ++count)
    if (!text.substr(at).starts_with("%s"))
      convert::wrongValue(fmt::format("\"{}\": a % can only be part of %s", text));
  return count;
}

void checkPlaceholders(std::string_view text, std::size_t values) {
  if (const std::size_t count = countPlaceholders(text); count > values)
    convert::wrongValue(fmt::format("\"{}\" has more placeholders ({}) than values ({})", text, count, values));
}

std::string fillPlaceholders(std::string text, std::span<const std::string> values) {
  std::size_t at = 0;
  for (const std::string& value : values) {
    at = text.find("%s", at);
    if (at == std::string::npos) break;
    text.replace(at, 2, value);
    // Skips the inserted value, so a "%s" inside it isn't filled with the next one.
    at += value.size();
  }
  return text;
}

void checkFormat(std::string_view format, std::initializer_list<Argument> examples) {
  try {
    fillIn(format, examples);
  } catch (const Error& error) {
    convert::wrongValue(error.what());
  }
}

}  // namespace kx::settings
