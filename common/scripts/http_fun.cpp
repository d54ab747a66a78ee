/*
 * Converts between records and the text forms of HTTP parameters. On the way out, pairs joins the
 * true values of a record and escapes each one, and the builders trim the end. On the way in,
 * decodeHttpRequest splits at & and = before it unescapes the values, so an encoded %26 or %3D
 * isn't taken for a delimiter. Keys are copied unchanged in both directions.
 */
#include "http_fun.hpp"

#include "base/log.hpp"

#include <charconv>

namespace kx::http_fun {

static bool isUnreserved(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
         std::string_view("._-*").find(c) != std::string_view::npos;
}

std::string escape(std::string_view text) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string escaped;
  escaped.reserve(text.size());
  for (const char c : text) {
    if (isUnreserved(c)) {
      escaped += c;
    } else if (c == ' ') {
      escaped += '+';
    } else {
      // Where char is signed, a byte from 0x80 up would give a negative index without this cast.
      // 0xE4 gives the digits 14 and 4, so %E4.
      const auto byte = static_cast<unsigned char>(c);
      escaped += {'%', kDigits[byte / 16], kDigits[byte % 16]};
    }
  }
  return escaped;
}

std::string unescape(std::string_view text) {
  std::string plain;
  plain.reserve(text.size());
  for (std::size_t at = 0; at < text.size(); ++at) {
    // At the last character at + 1 equals the size, which substr allows: digits is then empty, and
    // a final % is copied literally.
    const std::string_view digits = text.substr(at + 1, 2);
    unsigned char byte = 0;
    if (text[at] == '+') {
      plain += ' ';
    } else if (text[at] == '%' && digits.size() == 2 &&
               std::from_chars(digits.begin(), digits.end(), byte, 16).ptr == digits.end()) {
      plain += static_cast<char>(byte);
      at += 2;
    } else {
      plain += text[at];
    }
  }
  return plain;
}

/// The pairs, each followed by the separator.
static std::string pairs(const Record& form, std::string_view separator) {
  std::string text;
  for (const auto& [key, value] : form)
    if (value.isTrue()) text.append(textOf(key)).append("=").append(escape(textOf(value))).append(separator);
  return text;
}

std::string getUrlString(const Record& form) {
  std::string text = pairs(form, "&");
  if (!text.empty()) text.pop_back();
  return text;
}

std::string getCookieString(const Record& form) {
  std::string text = pairs(form, "; ");
  // Drops only the space, so the last pair keeps its semicolon.
  if (!text.empty()) text.pop_back();
  return text;
}

std::string getGetString(std::string_view url, const Record& form) {
  return std::string(url) + "?" + getUrlString(form);
}

RecordRef decodeHttpRequest(std::string_view text) {
  if (text.empty()) return {};
  const RecordRef values = record();
  for (;;) {
    const std::size_t end = text.find('&');
    const std::string_view pair = text.substr(0, end);
    // The first = splits, so a=b=c has the value b=c. A trailing & leaves an empty pair without a
    // sign, so a=1& gives null.
    const std::size_t sign = pair.find('=');
    if (sign == std::string_view::npos) {
      log::error("解析httpRequest的参数格式错误!");
      return {};
    }
    values->set(pair.substr(0, sign), unescape(pair.substr(sign + 1)));
    if (end == std::string_view::npos) return values;
    text.remove_prefix(end + 1);
  }
}

}  // namespace kx::http_fun
