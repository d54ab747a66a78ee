/*
 * Takes UTF-8 text apart one character at a time and reads numbers from text. `characterOf` is the
 * strict decoder behind the UTF-8 functions: `takeCharacterOrByte` uses it to step over invalid
 * bytes one by one, `isUtf8` stops at its first failure, and `oneLine` replaces what it can't
 * decode. `readNumber` stands alone and accepts a text only if all of it, apart from outer white
 * space, is a number.
 */
#include "base/text.hpp"

#include <boost/algorithm/string/erase.hpp>
#include <boost/nowide/utf/utf.hpp>
#include <fast_float/fast_float.h>

#include <cmath>

namespace kx {

std::optional<char32_t> characterOf(std::string_view bytes) {
  const char *at = bytes.data(), *const end = at + bytes.size();
  const char32_t number = boost::nowide::utf::utf_traits<char>::decode(at, end);
  if (at != end || !boost::nowide::utf::is_valid_codepoint(number)) return {};
  return number;
}

Character takeCharacterOrByte(std::string_view& text) {
  std::string_view bytes = text.substr(0, characterSize(text.front()));
  const auto number = characterOf(bytes);
  // After a failure only one byte is taken, so that a valid character behind it isn't lost: in the
  // bytes E4 41, the first announces three bytes, but 41 is still read as `A`.
  if (!number) bytes = bytes.substr(0, 1);
  text.remove_prefix(bytes.size());
  return {bytes, number};
}

std::string withoutEmojiForms(std::string text) {
  boost::erase_all(text, kEmojiForm);
  return text;
}

bool isUtf8(std::string_view text) {
  while (!text.empty())
    if (!characterOf(takeCharacter(text))) return false;
  return true;
}

std::string oneLine(std::string_view text, std::size_t most) {
  const auto isPlain = [](char32_t character) {
    if (character < ' ' || (character >= 0x7f && character < 0xa0)) return false;
    return character != U'\u2028' && character != U'\u2029';  // line and paragraph separators
  };
  std::string line;
  while (!text.empty()) {
    const auto [bytes, character] = takeCharacterOrByte(text);
    if (line.size() + bytes.size() > most) return line + "…";
    line += character && isPlain(*character) ? bytes : "?";
  }
  return line;
}

std::optional<double> readNumber(std::string_view text) {
  constexpr std::string_view blanks = " \t\n\v\f\r";
  const std::size_t begin = text.find_first_not_of(blanks);
  if (begin == std::string_view::npos) return {};
  text = text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);

  // The sign is taken off first, so that it also works before `0x`: -0x1f becomes 1f, then 31 and
  // finally -31.
  const bool isNegative = text.front() == '-';
  if (isNegative || text.front() == '+') text.remove_prefix(1);
  const bool isHex = text.starts_with("0x") || text.starts_with("0X");
  if (isHex) text.remove_prefix(2);
  // from_chars would also read "inf", "nan" and another sign.
  if (text.find_first_not_of(isHex ? "0123456789abcdefABCDEF" : "0123456789.eE+-") != std::string_view::npos ||
      text.starts_with('-'))
    return {};

  const char *const first = text.data(), *const last = first + text.size();
  std::uint64_t whole = 0;
  double number = 0;
  const char* const end =
      isHex ? std::from_chars(first, last, whole, 16).ptr : fast_float::from_chars(first, last, number).ptr;
  // Refuses a lone `0x`, and an unread rest such as the `.3` of 1.2.3.
  if (first == last || end != last) return {};
  if (isHex) number = static_cast<double>(whole);
  if (!std::isfinite(number)) number = 0;
  return isNegative ? -number : number;
}

}  // namespace kx
