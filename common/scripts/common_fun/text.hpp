#pragma once

#include "base/text.hpp"

#include <string>
#include <vector>

/// Texts by their UTF-8 characters.
namespace kx::common_fun {

constexpr std::size_t getStringLength(std::string_view str) { return utf8Length(str); }

/// The characters; one that is cut short at the end is the last.
std::vector<std::string> splitString(std::string_view str);

/// The text written downwards: a line for each character.
std::string vertString(std::string_view str);

/// The stretches between the places where the separator, a text pattern, is found.
std::vector<std::string> subString(std::string_view szFullString, std::string_view szSeparator);

/// The text with a "*" for each character that the GBK code page doesn't have.
std::string cheakString(std::string_view str);

}  // namespace kx::common_fun
