#pragma once

#include <fmt/printf.h>

#include <string>
#include <string_view>

namespace kx {

/// A printf-style format that stands in the code. Text from outside can't become one.
class Format {
 public:
  template <std::size_t N>
  consteval Format(const char (&literal)[N]) : mText(literal, N - 1) {}

  std::string_view text() const { return mText; }

 private:
  std::string_view mText;
};

/// Where the letter of a conversion stands that begins at a place: behind its flags, width and size.
constexpr std::size_t conversionAt(std::string_view format, std::size_t percent) {
  return format.find_first_not_of("0123456789.+-# lhjztL*$", percent + 1);
}

/// The format with other conversions in place of its %s, one for each argument.
inline std::string convertBy(std::initializer_list<std::string_view> conversions, std::string format) {
  const std::string_view* next = conversions.begin();
  for (std::size_t at = 0; next != conversions.end() && (at = format.find('%', at)) != std::string::npos; ++at) {
    at = conversionAt(format, at);
    if (at == std::string::npos) break;
    if (format[at] == '%') continue;
    if (format[at] == 's') format.replace(at, 1, *next);
    ++next;
  }
  return format;
}

/// Fills a format, in which %s stands for a text or a number.
template <class... Args>
std::string fillIn(std::string_view format, const Args&... args) {
  return fmt::sprintf(convertBy({std::is_integral_v<Args>         ? "d"
                                 : std::is_floating_point_v<Args> ? ".14g"
                                                                  : "s"...},
                                std::string(format)),
                      args...);
}

template <class... Args>
std::string formatText(Format format, const Args&... args) {
  return fillIn(format.text(), args...);
}

}  // namespace kx
