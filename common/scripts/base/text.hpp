#pragma once

#include <charconv>
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

/// The size of a UTF-8 character in bytes, from its first byte. A stray continuation byte counts as a character.
constexpr std::size_t characterSize(char first) {
  const auto byte = static_cast<unsigned char>(first);
  if (byte < 192) return 1;
  if (byte < 224) return 2;
  if (byte < 240) return 3;
  if (byte < 248) return 4;
  return byte < 252 ? 5 : 6;
}

/// Removes and returns the first character of a text, which may be truncated at the end.
constexpr std::string_view takeCharacter(std::string_view& text) {
  const std::string_view taken = text.substr(0, characterSize(text.front()));
  text.remove_prefix(taken.size());
  return taken;
}

/// The number of characters. A truncated one at the end counts.
constexpr std::size_t utf8Length(std::string_view text) {
  std::size_t count = 0;
  for (; !text.empty(); takeCharacter(text)) ++count;
  return count;
}

/// Decodes a UTF-8 character; nothing if the bytes aren't exactly one.
std::optional<char32_t> characterOf(std::string_view bytes);

struct Character {
  std::string_view bytes;
  std::optional<char32_t> number;
};
/// Removes and returns the first character of a text that may be invalid. An invalid byte is returned alone, without a
/// number.
Character takeCharacterOrByte(std::string_view& text);

/// U+FE0F, which turns the symbol before it into an emoji.
inline constexpr std::string_view kEmojiForm = "\uFE0F";
/// What to compare texts by: emojis are the same as their symbols.
std::string withoutEmojiForms(std::string text);

/// Whether the text is well-formed UTF-8.
bool isUtf8(std::string_view text);

/// Makes untrusted text safe for a log line: replaces line breaks and control characters, and truncates it to `most`
/// bytes without splitting a character.
std::string oneLine(std::string_view text, std::size_t most);

/// Parses a number, such as 12, -0.5, 1e3 or 0x1f, with optional white space around it. Out-of-range numbers are read
/// as 0.
std::optional<double> readNumber(std::string_view text);

/// Parses an integer that consists of decimal digits only, with an optional minus sign.
template <class Number>
std::optional<Number> readWholeNumber(std::string_view text) {
  Number number{};
  const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
  return fault == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace kx
