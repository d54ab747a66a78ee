#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

/// The bytes of a UTF-8 character, told by its first. A stray continuation byte is a character of its own.
constexpr std::size_t characterSize(char first) {
  const auto byte = static_cast<unsigned char>(first);
  if (byte < 192) return 1;
  if (byte < 224) return 2;
  if (byte < 240) return 3;
  if (byte < 248) return 4;
  return byte < 252 ? 5 : 6;
}

/// The number of characters; one that is cut short at the end counts.
constexpr std::size_t utf8Length(std::string_view text) {
  std::size_t count = 0;
  for (std::size_t at = 0; at < text.size(); at += characterSize(text[at])) ++count;
  return count;
}

/// The character that these bytes are, if they are one.
std::optional<char32_t> characterOf(std::string_view bytes);

/// Whether all of the text is well-formed UTF-8.
bool isUtf8(std::string_view text);

/// A text from outside as a part of one line: what would begin another line or steer a terminal is replaced. One of more
/// than `most` bytes is cut short behind a whole character.
std::string oneLine(std::string_view text, std::size_t most);

/// The number that a text holds, with white space around it or not: 12, -0.5, 1e3, 0x1f. One that is too large or too
/// small to be kept reads as 0.
std::optional<double> readNumber(std::string_view text);

}  // namespace kx
