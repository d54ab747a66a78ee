#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

namespace kx {

/// A printf-style format. It must be a literal, so external text can't be used as a format.
class Format {
 public:
  template <std::size_t N>
  consteval Format(const char (&literal)[N]) : mText(literal, N - 1) {}

  std::string_view text() const { return mText; }

 private:
  std::string_view mText;
};

/// The position of a conversion's letter, after its flags, width and size. `percent` is the position of its "%".
constexpr std::size_t conversionAt(std::string_view format, std::size_t percent) {
  return format.find_first_not_of("0123456789.+-# lhjztL*$", percent + 1);
}

/// An argument of a format: a text or a number.
class Argument {
 public:
  template <std::integral T>
  Argument(T number) : mContent(static_cast<std::int64_t>(number)) {}
  template <std::floating_point T>
  Argument(T number) : mContent(static_cast<double>(number)) {}
  template <std::convertible_to<std::string_view> T>
  Argument(const T& text) : mContent(std::string_view(text)) {}

  const auto& content() const { return mContent; }

 private:
  std::variant<std::int64_t, double, std::string_view> mContent;
};

/// Fills in a format. %s accepts texts and numbers.
std::string fillIn(std::string_view format, std::initializer_list<Argument> arguments);

template <class... Args>
std::string fillIn(std::string_view format, const Args&... args) {
  return fillIn(format, {Argument(args)...});
}

template <class... Args>
std::string formatText(Format format, const Args&... args) {
  return fillIn(format.text(), {Argument(args)...});
}

}  // namespace kx
