#pragma once

#include "base/text.hpp"

#include <string>
#include <vector>

/// Operations on the characters of UTF-8 texts.
namespace kx::common_fun {

constexpr std::size_t getStringLength(std::string_view str) { return utf8Length(str); }

/// The characters of a text. A truncated one at the end counts.
std::vector<std::string> splitString(std::string_view str);

/// The text for vertical writing: one character per line.
std::string vertString(std::string_view str);

/// Splits a text at each match of the separator, which is a text pattern.
std::vector<std::string> subString(std::string_view szFullString, std::string_view szSeparator);

/// Replaces each character that isn't in the GBK code page with a "*".
std::string cheakString(std::string_view str);

}  // namespace kx::common_fun
