#pragma once

#include <charconv>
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

/// Takes the first character off a text. One that is cut short at the end is what is left of it.
constexpr std::string_view takeCharacter(std::string_view& text) {
  const std::string_view taken = text.substr(0, characterSize(text.front()));
  text.remove_prefix(taken.size());
  return taken;
}

/// The number of characters; one that is cut short at the end counts.
constexpr std::size_t utf8Length(std::string_view text) {
  std::size_t count = 0;
  for (; !text.empty(); takeCharacter(text)) ++count;
  return count;
}

/// The character that these bytes are, if they are one.
std::optional<char32_t> characterOf(std::string_view bytes);

struct Character {
  std::string_view bytes;
  std::optional<char32_t> number;
};
/// Takes the first character off a text of any bytes. A byte that belongs to none comes alone, without number.
Character takeCharacterOrByte(std::string_view& text);

/// Whether all of the text is well-formed UTF-8.
bool isUtf8(std::string_view text);

/// A text from outside as a part of one line: what would begin another line or steer a terminal is replaced. One of
/// more than `most` bytes is cut short behind a whole character.
std::string oneLine(std::string_view text, std::size_t most);

/// The number that a text holds, with white space around it or not: 12, -0.5, 1e3, 0x1f. One that is too large or too
/// small to be kept reads as 0.
std::optional<double> readNumber(std::string_view text);

/// The whole number that a text is, in decimal digits and nothing else.
template <class Number>
std::optional<Number> readWholeNumber(std::string_view text) {
  Number number{};
  const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
  return fault == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace kx
